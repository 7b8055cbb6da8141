import type { Field, StoredField } from 'engine/model/fields';
import { type Column, NumberColumn, TextColumn } from 'engine/table/column';
import { DimensionBuilder } from 'engine/table/dimension';
import type { FieldDataType, FieldValue } from 'platform/engine-protocol/data';

/** Parsed values by field id, on their way into a file. */
export type RawColumns = Map<string, FieldValue[]>;

/** Whether values of the type are texts; all others are numbers. */
export function isText(dataType: FieldDataType): boolean {
  return dataType !== 'DATE' && !isQuantity(dataType);
}

/** Whether values of the type can be added up and drawn. */
export function isQuantity(dataType: FieldDataType): boolean {
  return dataType === 'NUMBER' || dataType === 'CURRENCY' || dataType === 'DOUBLE';
}

/** The facts of a document. */
export class Table {
  constructor(
    readonly rowCount: number,
    private readonly columns: ReadonlyMap<string, Column>,
  ) {}

  static empty(fields: readonly StoredField[]): Table {
    const emptyColumn = ({ definition }: Field) =>
      isText(definition.dataType)
        ? new TextColumn(new DimensionBuilder(0).build())
        : new NumberColumn(new Float64Array());
    return new Table(0, new Map(fields.map((field) => [field.id, emptyColumn(field)])));
  }

  /** The column from which a field takes its values. */
  columnOf({ columnId }: Field): Column {
    const column = this.columns.get(columnId);
    if (!column) throw new Error(`The table has no column "${columnId}"`);
    return column;
  }
}
