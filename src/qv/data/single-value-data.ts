/*
 * Reads the first value of a record's first field, either raw or as text that is formatted on
 * first demand and then kept.
 */
import type { DataRecord, FieldValue } from 'platform/engine-protocol/data';
import { NumberFormatter2 } from 'qv/data/formatters/number-formatter';
import type { WidgetMetadata } from 'qv/veveravod/configuration/widget-metadata';

/** The one value of a single-value block. */
export class SingleValueData {
  widgetMetadata?: WidgetMetadata;
  private record?: DataRecord | null;
  private text?: string;

  get data(): DataRecord | null | undefined {
    return this.record;
  }

  set data(record: DataRecord | null | undefined) {
    this.record = record;
    this.text = undefined;
  }

  get value(): FieldValue {
    return this.record?.fields?.[0]?.values[0] ?? null;
  }

  get formattedValue(): string {
    const field = this.record?.fields?.[0];
    // Set `widgetMetadata` before the first read: the text stays as it is until `data` is assigned
    // again, even with the same record.
    this.text ??= NumberFormatter2.format(this.value, field && this.widgetMetadata?.fieldFormats[field.id]);
    return this.text;
  }
}
