import { separatorsOf } from 'platform/number-format';
import { Extrema } from 'qv/chartkit/view/dynamic/data/Extrema';
import type { ChartValue } from 'qv/chartkit/view/dynamic/data/IChartData';
import { SimpleChartData } from 'qv/chartkit/view/dynamic/data/simple-chart-data';
import { ArrayTable } from 'qv/collections/array-table';
import { DataTable } from 'qv/collections/data-table';
import type { FormatProps } from 'qv/data/formatters/number-formatter';

/** For fractions of a measure, with as many decimals as they need. */
export function percentFormat(measure?: FormatProps | null): FormatProps {
  return { formatString: '#,##0.##%', ...separatorsOf(measure) };
}

export interface KpiChartSettings {
  format?: FormatProps | null;
  labels?: readonly string[];
  /** The value axis, when it is not to follow the values. */
  range?: { min: number; max: number };
}

/** The series of an indicator's chart, or of one member's bar. */
export class KpiChartData extends SimpleChartData {
  constructor(
    series: ChartValue[][],
    private readonly settings: KpiChartSettings = {},
  ) {
    super(new DataTable(new ArrayTable(series)));
    const { range } = settings;
    if (range) this.explicitAxisExtrema = () => new Extrema(range.min, range.max);
  }

  override categoryLabel(index = 0): string {
    return this.settings.labels?.[index] ?? '';
  }

  protected override formatOf(): FormatProps | undefined {
    return this.settings.format ?? undefined;
  }
}
