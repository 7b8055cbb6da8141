/*
 * Writes a comparison as one row per field and, from two fields on, adds the difference and the
 * percentage between the first two. compareFields joins the data with the document's description,
 * and rowsFor turns the result into rows. The inherited numberFormatter is shared by all the rows
 * and set anew for each field, so the order of formatting matters.
 */
import type { DataObjectRecord } from 'platform/engine-protocol/configuration';
import type { FieldRecord } from 'platform/engine-protocol/data';
import { separatorsOf } from 'platform/number-format';
import { setProperties } from 'platform/set-properties';
import { AlertType } from 'qv/data/alert-type';
import { firstNumber } from 'qv/data/first-number';
import { NumberFormatter2 } from 'qv/data/formatters/number-formatter';
import { ComparisonUtil } from 'qv/utils/comparison-util';
import { getString } from 'qv/utils/localization-string-handler';
import { LegendList, type LegendRow, LegendScreen } from 'qv/veveravod/client/legend/legend-screen';
import type { WidgetMetadata } from 'qv/veveravod/configuration/widget-metadata';

/**
 * By position: a third field would get no class.
 */
const FIELD_CLASSES = ['primary', 'secondary'];
const SIGNIFICANT_DIGITS = 3;

/** Explains a comparison: its two values, and how far apart they are. */
export class ComparisonLegendViewController extends LegendScreen {
  data?: { fields?: FieldRecord[] };
  /**
   * One section for rises and one for falls, so that a rise shows its plus sign. The separators
   * are set later, from the first field.
   */
  percentageFormatter = setProperties(new NumberFormatter2(), { formatString: '+#,##0.##%;-#,##0.##%' });

  private readonly widgetMetadata: WidgetMetadata;

  constructor({ widgetMetadata }: { widgetMetadata?: WidgetMetadata } = {}) {
    // Optional in the type but needed in fact, as compareFields reads its fields without a check.
    if (!widgetMetadata) throw 'Missing option: widgetMetadata';
    super('comparison-legend-view-controller');
    this.widgetMetadata = widgetMetadata;
  }

  /** The data's fields, with what the document says of them. */
  get compareFields(): FieldRecord[] {
    // The document's entry is spread last, so it wins: a field named "a" in the data and "b" in
    // the document comes out as "b". A field without an entry stays as the data has it, and no
    // data gives an empty list.
    return this.data?.fields?.map((field) => ({ ...field, ...this.widgetMetadata.fields[field.id] })) ?? [];
  }

  protected createSections(dataObject: DataObjectRecord): HTMLElement[] {
    const list = this.own(new LegendList('comparison-legend', this.rowsFor(dataObject)));
    return [this.heading('veveravod_client.Comparison'), list.el];
  }

  private rowsFor({ comparison }: DataObjectRecord): LegendRow[] {
    const { compareFields: fields, numberFormatter } = this;
    const rows = fields.map((field, index) => {
      // Has to come before the format call below, or the value would be written in the format of
      // the field before. Only a field's first value is shown.
      numberFormatter.applyFormat(field);
      return {
        title: field.name,
        detailLabel: numberFormatter.format(field.values[0]),
        className: FIELD_CLASSES[index],
      };
    });
    // With fewer than two fields there is nothing to compare, so the rows stand alone.
    if (fields.length < 2) return rows;

    // The order counts: the first field goes in ahead of the second, and any further ones are
    // ignored.
    const { figures, alert } = ComparisonUtil.compare(comparison, firstNumber(fields[0]), firstNumber(fields[1]));
    Object.assign(this.percentageFormatter, separatorsOf(fields[0]));
    const percent = this.percentageFormatter.formatAbbreviated(figures.PERCENT_DIFFERENCE, SIGNIFICANT_DIGITS);
    // Shared by both added rows, so they look alike. Without an alert the class reads "alertType
    // null".
    const verdict = { className: `alertType ${alert ?? null}`, color: AlertType.getVerdictColor(alert)?.toString() };
    const title = getString('Var');
    // The difference is written with numberFormatter as the last field left it.
    return [
      ...rows,
      { title, detailLabel: numberFormatter.format(figures.DIFFERENCE), ...verdict },
      { title: `${title} %`, detailLabel: percent, ...verdict },
    ];
  }
}
