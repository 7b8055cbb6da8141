import type { ComparisonRecord } from 'platform/engine-protocol/configuration';
import type { ChartValue } from 'qv/chartkit/view/dynamic/data/IChartData';
import type { DataRow } from 'qv/collections/data-object-list';
import { NO_VALUE, NumberFormatter2 } from 'qv/data/formatters/number-formatter';
import type { PkField } from 'qv/pelisk/pk-field';
import { isSet } from 'qv/ui/viewClasses/validating-view';
import { KirvoChartType } from 'qv/widgets/kirvo/data/kirvo-chart-type';
import { KirvoUtil } from 'qv/widgets/kirvo/data/kirvo-util';
import { KpiChartData, percentFormat } from 'qv/widgets/kirvo/data/kpi-chart-data';
import { judgesShare, KpiField, percentFieldOf } from 'qv/widgets/kirvo/data/kpi-field';
import { toFigure } from 'qv/widgets/kirvo/data/kpi-item';

/** One row of the member table, with all that is needed to show it. */
export interface Member {
  row: DataRow;
  type: KirvoChartType;
  /** With their ranges over all rows. */
  fields: readonly PkField[];
  comparison?: ComparisonRecord;
}

/** The fields that a chart type draws: the bar's, and then the target mark's. */
function fieldsFor(type: KirvoChartType, comparison?: ComparisonRecord): KpiField[] {
  if (type === KirvoChartType.VARIATION) return [KpiField.VARIATION];
  return type === KirvoChartType.PERCENT ? [percentFieldOf(comparison)] : [KpiField.BASE, KpiField.TARGET];
}

/** The field that a heading sorts by. Heading 0 is the key's; a tablet shows the target before the value. */
export function sortFieldOf(
  heading: number,
  type: KirvoChartType,
  isPhone: boolean,
  comparison?: ComparisonRecord,
): KpiField {
  if (heading === 0) return KpiField.KEY;
  const [value, target = value] = fieldsFor(type, comparison);
  return heading === 1 && !isPhone ? target : value;
}

/** The arguments for `KirvoUtil`'s alert colours. */
export function verdictOf({ comparison, row }: Member): [ComparisonRecord | undefined, ChartValue, ChartValue] {
  return [comparison, toFigure(row[KpiField.BASE]), toFigure(row[KpiField.TARGET])];
}

/** A member's bar, on the scale that all members share. */
export function barOf({ row, type, fields, comparison }: Member): KpiChartData {
  const drawn = fieldsFor(type, comparison);
  const format = fields[KpiField.BASE]?.fieldFormat;
  const ends = drawn.flatMap((field) => [fields[field]?.extrema?.min ?? 0, fields[field]?.extrema?.max ?? 0]);
  return new KpiChartData(
    drawn.map((field) => [toFigure(row[field])]),
    {
      range: { min: Math.min(...ends), max: Math.max(...ends) },
      format: type === KirvoChartType.PERCENT ? percentFormat(format) : format,
    },
  );
}

/** The texts beside a member's bar. Only a measure has its target written out. */
export function textsOf({ row, type, fields, comparison }: Member): { target?: string; value: string } {
  const [value, target] = fieldsFor(type, comparison).map((field) => toFigure(row[field]));
  const format = fields[KpiField.BASE]?.fieldFormat;
  if (type === KirvoChartType.VARIATION) return { value: KirvoUtil.formatVariation(value, format) };
  if (type === KirvoChartType.PERCENT) {
    return { value: isSet(value) ? KirvoUtil.formatPercentage(value, format, judgesShare(comparison)) : NO_VALUE };
  }
  return {
    target: NumberFormatter2.format(target, fields[KpiField.TARGET]?.fieldFormat ?? format),
    value: NumberFormatter2.format(value, format),
  };
}
