import type { Field } from 'engine/model/fields';
import type { Column } from 'engine/table/column';
import type { Dimension } from 'engine/table/dimension';
import { memoize } from 'es-toolkit';
import type { FieldDataType } from 'platform/engine-protocol/data';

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
  /** A field's column as groups. Dates are grouped as its format writes them. */
  readonly dimensionOf = memoize((field: Field): Dimension => {
    const column = this.columnOf(field);
    return field.definition.dataType === 'DATE' ? column.groupDates(field.definition) : column.dimension;
  });

  /** Whether any row has a value below zero. */
  readonly hasNegatives = memoize((field: Field) => this.columnOf(field).numbers.some((number) => number < 0));

  constructor(
    readonly rowCount: number,
    private readonly columns: ReadonlyMap<string, Column>,
  ) {}

  /** The column from which a field takes its values. */
  columnOf({ columnId }: Field): Column {
    const column = this.columns.get(columnId);
    if (!column) throw new Error(`The table has no column "${columnId}"`);
    return column;
  }
}
