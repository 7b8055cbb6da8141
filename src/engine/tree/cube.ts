import type { Field } from 'engine/model/fields';
import { type Codes, type Dimension, MISSING } from 'engine/table/dimension';
import { Grouping, pick } from 'engine/table/grouping';
import { isText, type Table } from 'engine/table/table';
import { readerOf, Tally } from 'engine/table/tally';
import { LevelBreakdown } from 'engine/tree/level-breakdown';
import { MemberGrid } from 'engine/tree/member-grid';
import { ROOT, type Span, Tree } from 'engine/tree/tree';
import { memoize } from 'es-toolkit';
import type { FieldValue } from 'platform/engine-protocol/data';

/** A level is broken down as a whole where the table has so many rows for each combination of its nodes and members. */
const LEAST_ROWS_PER_CELL = 16;

/** A dimension to break values down by. */
export interface Axis {
  field: Field;
  /** Also list the members that have no rows at the node. */
  allMembers: boolean;
}

/** The rows of one node, grouped by up to two dimensions. */
export interface Breakdown {
  /** Per axis, in natural order. */
  members: FieldValue[][];
  /** A measure's values: one list per member of the second axis, each with one value per member of the first. */
  valuesOf(measure: Field): FieldValue[][];
}

/** A table with its hierarchy. Each measure's pass over the rows is made once, and serves every filter. */
export class Cube {
  readonly tree: Tree;

  /** Per node, over only those rows whose path ends there. */
  readonly ownTally = memoize((field: Field) =>
    Tally.of(this.table.columnOf(field), field.aggregation, this.tree.ownRows),
  );

  constructor(
    readonly table: Table,
    readonly levels: readonly Field[],
  ) {
    this.tree = new Tree(
      levels.map((level) => this.dimensionOf(level)),
      table.rowCount,
    );
  }

  dimensionOf(field: Field): Dimension {
    return this.table.dimensionOf(field);
  }

  /** The slice that keeps every node. */
  whole(): Slice {
    return new Slice(this, new Uint8Array(this.tree.size).fill(1));
  }
}

/** The values of a cube with some nodes filtered out. They are computed on first need, and live as long as the slice. */
export class Slice {
  private readonly keepsAll: boolean;
  private readonly levelBreakdowns = new Map<string, LevelBreakdown>();

  private readonly tallyOf = memoize((field: Field) =>
    this.cube.ownTally(field).rolledUp(this.cube.tree.parents, this.kept, this.firstCounted),
  );

  /** Reads a field's total by node. */
  readonly totalsOf = memoize((field: Field) => readerOf(field, this.tallyOf));

  constructor(
    readonly cube: Cube,
    /** By node, 1 for those that pass the filters. */
    readonly kept: Uint8Array,
    /** Rows whose path ends at a lower node have no member on a filtered level, so they don't pass. */
    private readonly firstCounted = ROOT,
  ) {
    this.keepsAll = firstCounted === ROOT && !kept.includes(0);
  }

  /** The nodes of a level that pass the filters. */
  nodesOn(level: number): number[] {
    const { start, end } = this.cube.tree.nodesOf(level);
    const nodes: number[] = [];
    for (let node = start; node < end; node++) if (this.kept[node]) nodes.push(node);
    return nodes;
  }

  /** What filters compare on a level: the members themselves, or the totals of any other field. */
  valuesOn(level: number, field: Field): (node: number) => FieldValue {
    const { levels, tree } = this.cube;
    return field === levels[level] ? (node) => tree.memberOf(node) : this.totalsOf(field);
  }

  /**
   * What sorts compare: the same, but members that are no texts have their natural order, as weekdays do. A childless node
   * of a level above has no place in it.
   */
  sortKeysOn(level: number, field: Field): (node: number) => FieldValue {
    const { levels, tree } = this.cube;
    const isOrdered = field === levels[level] && !isText(field.definition.dataType);
    if (!isOrdered) return this.valuesOn(level, field);
    const { start } = tree.nodesOf(level);
    return (node) => (node < start ? null : tree.codes[node]);
  }

  /** By node, 1 for those at or below which a passing row has one of the wanted codes. */
  nodesWith(codes: Codes, isWanted: Uint8Array): Uint8Array {
    const { parents, nodeOfRow } = this.cube.tree;
    const found = new Uint8Array(parents.length);
    for (let row = 0; row < codes.length; row++) found[nodeOfRow[row]] |= isWanted[codes[row]];
    found.fill(0, 0, this.firstCounted);
    for (let node = found.length - 1; node > ROOT; node--) found[parents[node]] |= found[node] & this.kept[node];
    return found;
  }

  /**
   * A row with a missing member belongs to no group. Takes time in proportion to the node's rows, or, where many rows
   * share few combinations, one pass over the table for all nodes of the level.
   */
  breakDown(node: number, axes: readonly Axis[]): Breakdown {
    const { table, tree } = this.cube;
    const dimensions = axes.map(({ field }) => this.cube.dimensionOf(field));
    const siblings = tree.nodesOf(tree.levelOf(node));
    if (MemberGrid.sizeFor(siblings.end - siblings.start, dimensions) * LEAST_ROWS_PER_CELL <= table.rowCount) {
      return this.levelBreakdown(siblings, axes).at(node, axes);
    }
    const rows = this.rowsOf(node, dimensions);
    const groups = new Uint32Array(rows.length);
    let size = 1;
    const members = dimensions.map((dimension, axis) => {
      const codes = pick(dimension.codes, rows);
      const listed = axes[axis].allMembers ? dimension.allCodes() : distinct(codes, dimension);
      const offsets = new Uint32Array(dimension.members.length + 1);
      listed.forEach((code, index) => {
        offsets[code] = index * size;
      });
      for (let index = 0; index < groups.length; index++) groups[index] += offsets[codes[index]];
      size *= listed.length;
      return listed.map((code) => dimension.member(code));
    });
    const grouping = Grouping.of(groups, size, rows);

    const [firsts, seconds = [null]] = members;
    const tallyOf = memoize((field: Field) => Tally.of(table.columnOf(field), field.aggregation, grouping));
    const valuesOf = (measure: Field) => {
      const read = readerOf(measure, tallyOf);
      return seconds.map((_, second) => firsts.map((_, first) => read(second * firsts.length + first)));
    };
    return { members, valuesOf };
  }

  private levelBreakdown(nodes: Span, axes: readonly Axis[]): LevelBreakdown {
    const key = [nodes.start, ...axes.map(({ field }) => field.id)].join(' ');
    const dimensions = axes.map(({ field }) => this.cube.dimensionOf(field));
    const breakdown = this.levelBreakdowns.get(key) ?? new LevelBreakdown(this, nodes, dimensions);
    this.levelBreakdowns.set(key, breakdown);
    return breakdown;
  }

  /** Whether the rows whose path ends at a node pass the filters. */
  counts(node: number): boolean {
    return node >= this.firstCounted && this.kept[node] === 1;
  }

  /** The rows at and below a node that pass the filters and have a member of each dimension. */
  private rowsOf(node: number, dimensions: readonly Dimension[]): Uint32Array {
    const { kept, firstCounted } = this;
    const { tree } = this.cube;
    const { nodeOfRow } = tree;
    let rows = tree.rowsOf(node);
    if (!this.keepsAll) rows = rows.filter((row) => nodeOfRow[row] >= firstCounted && kept[nodeOfRow[row]]);
    for (const { codes, hasGaps } of dimensions) {
      if (hasGaps) rows = rows.filter((row) => codes[row] !== MISSING);
    }
    return rows;
  }
}

/** The distinct ones of some codes, in order. */
function distinct(codes: Codes, { members }: Dimension): number[] {
  const present = new Uint8Array(members.length + 1);
  for (let index = 0; index < codes.length; index++) present[codes[index]] = 1;
  const found: number[] = [];
  for (let code = present.indexOf(1); code >= 0; code = present.indexOf(1, code + 1)) found.push(code);
  return found;
}
