import type { FieldDataType, FieldRecord, FieldValue } from 'platform/engine-protocol/data';
import { FieldFormat } from 'qv/data/formatters/field-format';
import type { Stats } from 'qv/data/stats';
import { PkFieldType } from 'qv/pelisk/pk-field-type';

/** One column of an engine record, or the description of one. */
export class PkField {
  readonly id: string | null;
  readonly name?: string;
  readonly dataType: FieldDataType | null;
  /** The data type, with DOUBLE written as NUMBER. */
  readonly type?: FieldDataType;
  readonly values: FieldValue[];
  readonly measureIds?: readonly string[];
  readonly children?: PkField[];
  /** Set by `DataObject.getFields`, when it is asked for ranges. */
  extrema?: Stats;

  constructor(
    record: Partial<FieldRecord> = {},
    readonly fieldFormat: FieldFormat | null = record.format ? new FieldFormat(record) : null,
  ) {
    this.id = record.id ?? null;
    this.name = record.name;
    this.dataType = record.dataType ?? null;
    this.type = record.dataType === PkFieldType.DOUBLE ? PkFieldType.NUMBER : (record.dataType ?? record.type);
    this.values = record.values ?? [];
    this.measureIds = record.measureIds;
    this.children = record.children?.map((child) => new PkField(child));
  }

  get hasChildren(): boolean {
    return Boolean(this.children?.length);
  }
}
