import type { FieldDefinition } from 'platform/engine-protocol/data';
import type { FieldFormat } from 'qv/data/formatters/field-format';
import type { PkField } from 'qv/pelisk/pk-field';
import type { ById } from 'qv/veveravod/configuration/widget-metadata';

export type FieldsById = ById<FieldDefinition> | undefined;
export type FieldFormatsById = ById<FieldFormat> | undefined;

/** Base of the plain, view-ready forms of an engine record. */
export class DoData {
  fieldIDs: (string | null)[] = [];
  fieldFormats: (FieldFormat | null | undefined)[] = [];
  fieldLabels: (string | undefined)[] = [];
  isNull = false;

  /** Takes the fields' labels and formats, by position. The document's definition of a field wins over its own. */
  protected describeFields(fields: readonly PkField[], fieldsById: FieldsById, formatsById: FieldFormatsById): void {
    for (const [position, field] of fields.entries()) {
      const definition = field.id === null ? undefined : fieldsById?.[field.id];
      this.fieldLabels[position] = (definition ?? field).name;
      this.fieldFormats[position] = definition ? formatsById?.[definition.id] : field.fieldFormat;
    }
  }
}
