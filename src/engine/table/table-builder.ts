import type { StoredField } from 'engine/model/fields';
import { CodedColumn, type Column, NumberColumn } from 'engine/table/column';
import { createCodes, MemberCodes } from 'engine/table/dimension';
import { isText, Table } from 'engine/table/table';
import type { FieldValue } from 'platform/engine-protocol/data';

const INITIAL_ROWS = 1024;

/** Collects the values of one column, whose number is not known beforehand. */
export interface ColumnBuilder {
  readonly length: number;
  append(value: FieldValue): void;
  build(): Column;
}

class TextBuilder implements ColumnBuilder {
  private readonly members = new MemberCodes();
  private codes = new Uint32Array(INITIAL_ROWS);
  length = 0;

  append(value: FieldValue): void {
    if (this.length === this.codes.length) this.codes = copyInto(new Uint32Array(2 * this.length), this.codes);
    this.codes[this.length++] = this.members.codeOf(value);
  }

  build(): Column {
    const codes = createCodes(this.length, this.members.size);
    codes.set(this.codes.subarray(0, this.length));
    return new CodedColumn(this.members.toDimension(codes));
  }
}

class NumberBuilder implements ColumnBuilder {
  private numbers = new Float64Array(INITIAL_ROWS);
  length = 0;

  append(value: FieldValue): void {
    if (this.length === this.numbers.length) this.numbers = copyInto(new Float64Array(2 * this.length), this.numbers);
    this.numbers[this.length++] = value === null ? Number.NaN : Number(value);
  }

  build(): Column {
    return new NumberColumn(this.numbers.subarray(0, this.length));
  }
}

function copyInto<T extends Uint32Array | Float64Array>(target: T, source: T): T {
  target.set(source);
  return target;
}

/** A table that grows by rows, on its way into a file. Each row appends one value to every column. */
export class TableBuilder {
  private readonly columns: ReadonlyMap<string, ColumnBuilder>;

  constructor(readonly fields: readonly StoredField[]) {
    this.columns = new Map(
      fields.map(({ id, definition }) => [id, isText(definition.dataType) ? new TextBuilder() : new NumberBuilder()]),
    );
  }

  column(id: string): ColumnBuilder {
    const column = this.columns.get(id);
    if (!column) throw new Error(`The table has no column "${id}"`);
    return column;
  }

  build(): Table {
    const [first] = this.columns.values();
    return new Table(first.length, new Map([...this.columns].map(([id, column]) => [id, column.build()])));
  }
}
