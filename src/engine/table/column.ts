import { type Dimension, DimensionBuilder } from 'engine/table/dimension';
import type { FieldValue } from 'platform/engine-protocol/data';

/** Numbers or unix seconds. A missing value is NaN. */
export class NumberColumn {
  private coded?: Dimension;

  constructor(readonly numbers: Float64Array) {}

  at(row: number): number | null {
    const value = this.numbers[row];
    return Number.isNaN(value) ? null : value;
  }

  /** Coded on first use, since most number columns are only ever summed. */
  get dimension(): Dimension {
    if (!this.coded) {
      const members = [...new Set(this.numbers)].filter((value) => !Number.isNaN(value)).sort((a, b) => a - b);
      const builder = new DimensionBuilder(this.numbers.length, members);
      for (let row = 0; row < this.numbers.length; row++) builder.append(builder.codeOf(this.at(row)));
      this.coded = builder.build();
    }
    return this.coded;
  }
}

/** Texts, which are always dictionary-coded. */
export class TextColumn {
  constructor(readonly dimension: Dimension) {}

  at(row: number): FieldValue {
    return this.dimension.member(this.dimension.codes[row]);
  }
}

export type Column = NumberColumn | TextColumn;
