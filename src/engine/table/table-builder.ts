/*
 * Gathers a table in memory, value by value. Texts are kept as member codes and everything else as
 * numbers, but both go into the same chunked list, which packs each full chunk as it grows and
 * joins them all at the end. Callers append to each field's column once per row, then build.
 */
import type { StoredField } from 'engine/model/fields';
import { CodedColumn, type Column, NumberColumn } from 'engine/table/column';
import { createCodes, MemberCodes, MemberCount } from 'engine/table/dimension';
import { join, type Numbers, shrink } from 'engine/table/numbers';
import { isText, Table } from 'engine/table/table';
import type { FieldValue } from 'platform/engine-protocol/data';

const CHUNK_LENGTH = 2 ** 16;

/** Collects the values of one column, whose number is not known beforehand. */
export interface ColumnBuilder {
  readonly length: number;
  append(value: FieldValue): void;
  build(): Column;
}

/** A growing list of numbers. Growing one array would copy it again and again. */
class NumberList {
  length = 0;
  private readonly chunks: Numbers[] = [];
  private current = new Float64Array(CHUNK_LENGTH);

  push(value: number): void {
    // The 65,536th value lands at index 65,535 and makes the remainder below 0, which closes the
    // chunk.
    this.current[this.length++ % CHUNK_LENGTH] = value;
    if (this.length % CHUNK_LENGTH > 0) return;
    this.chunks.push(shrink(this.current));
    // Must be a fresh array, because `shrink` returns the very one it was given if that holds a
    // fraction or NaN.
    this.current = new Float64Array(CHUNK_LENGTH);
  }

  toArray(): Numbers {
    // After 70,000 values, one stored chunk and the first 4,464 numbers of the current one; the
    // unused zeros behind them stay out.
    return join([...this.chunks, shrink(this.current.subarray(0, this.length % CHUNK_LENGTH))]);
  }
}

class TextBuilder implements ColumnBuilder {
  private readonly members: MemberCodes;
  private readonly codes = new NumberList();

  constructor(count: MemberCount) {
    this.members = new MemberCodes(count);
  }

  get length(): number {
    return this.codes.length;
  }

  append(value: FieldValue): void {
    this.codes.push(this.members.codeOf(value));
  }

  build(): Column {
    const codes = createCodes(this.length, this.members.size);
    codes.set(this.codes.toArray());
    return new CodedColumn(this.members.toDimension(codes));
  }
}

class NumberBuilder implements ColumnBuilder {
  private readonly numbers = new NumberList();

  get length(): number {
    return this.numbers.length;
  }

  append(value: FieldValue): void {
    // Null needs its own case, as `Number(null)` is 0. A single NaN makes the whole joined column
    // a `Float64Array`.
    this.numbers.push(value === null ? Number.NaN : Number(value));
  }

  build(): Column {
    return new NumberColumn(this.numbers.toArray());
  }
}

/** A table that grows by rows, on its way into a file. Each row appends one value to every column. */
export class TableBuilder {
  private readonly columns: ReadonlyMap<string, ColumnBuilder>;

  constructor(readonly fields: readonly StoredField[]) {
    const count = new MemberCount();
    this.columns = new Map(
      fields.map(({ id, definition }) => [
        id,
        isText(definition.dataType) ? new TextBuilder(count) : new NumberBuilder(),
      ]),
    );
  }

  column(id: string): ColumnBuilder {
    const column = this.columns.get(id);
    if (!column) throw new Error(`The table has no column "${id}"`);
    return column;
  }

  build(): Table {
    // The first column's length becomes the row count, so all columns need equally many appends by
    // now.
    const [first] = this.columns.values();
    return new Table(first.length, new Map([...this.columns].map(([id, column]) => [id, column.build()])));
  }
}
