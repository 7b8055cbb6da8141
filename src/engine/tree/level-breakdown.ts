/*
 * Groups the table's rows once by node and member, then answers for one node at a time from those
 * shared cells. `at` settles which members to list and returns a `valuesOf` that reads measures on
 * demand. A measure is tallied for all nodes on its first request, so later nodes only look it up.
 */
import type { Field } from 'engine/model/fields';
import { type Dimension, MISSING } from 'engine/table/dimension';
import type { Grouping } from 'engine/table/grouping';
import { readerOf, Tally } from 'engine/table/tally';
import type { Axis, Breakdown, Slice } from 'engine/tree/cube';
import { MemberGrid } from 'engine/tree/member-grid';
import type { Span } from 'engine/tree/tree';
import { memoize, range } from 'es-toolkit';
import type { FieldValue } from 'platform/engine-protocol/data';

/** The breakdowns of all nodes of a level, for which each measure takes one pass over the table. */
export class LevelBreakdown {
  private readonly cells: Grouping;

  /**
   * Cached by the `Field` object itself, so an equal copy would be tallied again.
   */
  private readonly readerOf = memoize((measure: Field) => {
    const { table } = this.slice.cube;
    return readerOf(measure, (field) => Tally.of(table.columnOf(field), field.aggregation, this.cells));
  });

  constructor(
    private readonly slice: Slice,
    private readonly nodes: Span,
    private readonly dimensions: readonly Dimension[],
  ) {
    this.cells = new MemberGrid(slice, range(nodes.start, nodes.end), dimensions).cells;
  }

  at(node: number, axes: readonly Axis[]): Breakdown {
    const [first, second] = this.dimensions;
    const categorySize = second ? second.members.length + 1 : 1;
    // Charts count from 1, as 0 takes the rows outside these nodes. With 4 and 2 members, a chart
    // has 5 * 3 = 15 cells, so the third node starts at 45, and codes 2 and 1 give 45 + 2 * 3 + 1
    // = 52.
    const start = (node - this.nodes.start + 1) * (first.members.length + 1) * categorySize;
    const cellOf = (firstCode: number, secondCode: number) => start + firstCode * categorySize + secondCode;
    const { counts } = this.cells;
    const hasRows = (firstCode: number, secondCode: number) => counts[cellOf(firstCode, secondCode)] > 0;

    const allFirsts = first.allCodes();
    const allSeconds = second ? second.allCodes() : [MISSING];
    // A member stays if this node has a row for it under any code of the other dimension.
    const firsts = axes[0].allMembers
      ? allFirsts
      : allFirsts.filter((code) => allSeconds.some((other) => hasRows(code, other)));
    const seconds =
      !second || axes[1].allMembers
        ? allSeconds
        : allSeconds.filter((code) => allFirsts.some((other) => hasRows(other, code)));
    const valuesOf = (measure: Field): FieldValue[][] => {
      const read = this.readerOf(measure);
      // The outer lists follow the second dimension, the inner ones the first.
      return seconds.map((secondCode) => firsts.map((firstCode) => read(cellOf(firstCode, secondCode))));
    };
    // With one axis, this drops the placeholder list of seconds.
    const members = [firsts, seconds]
      .slice(0, axes.length)
      .map((codes, axis) => codes.map((code) => this.dimensions[axis].member(code)));
    return { members, valuesOf };
  }
}
