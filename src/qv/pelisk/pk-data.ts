import type { FieldRecord } from 'platform/engine-protocol/data';
import { PkField } from 'qv/pelisk/pk-field';

/** A data record, whose fields may lie one level down, in `data`. */
export interface PkDataRecord {
  title?: string;
  fields?: Partial<FieldRecord>[];
  data?: { fields?: Partial<FieldRecord>[] };
  children?: PkDataRecord[];
}

/** An engine record as objects. */
export class PkData {
  readonly title?: string;
  readonly fields: PkField[];
  readonly children: PkData[];

  constructor({ title, fields, data, children }: PkDataRecord = {}) {
    this.title = title;
    this.fields = (fields ?? data?.fields ?? []).map((field) => new PkField(field));
    this.children = children?.map((child) => new PkData(child)) ?? [];
  }
}
