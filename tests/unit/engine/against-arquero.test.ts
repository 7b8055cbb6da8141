// Generated tables and view states, answered once by the engine and once by Arquero.
import { type ColumnTable, desc, escape, from, op } from 'arquero';
import { writeCsv } from 'engine/format/csv';
import type { DescriptionSource } from 'engine/format/description';
import { range, round } from 'es-toolkit';
import type { FieldValue, NodeRecord } from 'platform/engine-protocol/data';
import type { ConditionRecord, FilterLevelRecord, SortRecord } from 'platform/engine-protocol/state';
import { expect, test } from 'vitest';
import { Chance } from '../../../samples/business/chance';
import { open, type TestReport } from './harness';

type Row = Record<string, FieldValue>;

/** Each of these is a column of the document. */
const AGGREGATES = {
  amount: op.sum('amount'),
  mean: op.mean('amount'),
  least: op.min('score'),
  most: op.max('score'),
  scored: op.valid('score'),
};
/**
 * The order of these ids is the order of every totals array, which `children` relies on when it
 * finds a sort key by index.
 */
const MEASURES = Object.keys(AGGREGATES);

/**
 * `filters` and `sorts` run parallel to `levels`: entry 1 of each belongs to `levels[1]`. `hidden`
 * holds level names instead.
 */
interface Scenario {
  levels: string[];
  rows: Row[];
  filters: FilterLevelRecord[];
  sorts: SortRecord[];
  hidden: string[];
}

function generate(seed: number): Scenario {
  const chance = new Chance(seed * 7919);
  const whole = (below: number) => Math.floor(chance.between(0, below));
  // The value is an argument, so it is drawn even when a null then replaces it.
  const orNull = <T>(probability: number, value: T) => (chance.happens(probability) ? null : value);
  const levels = ['letter', 'size', 'word', 'last'].slice(0, 1 + whole(4));
  const members: Record<string, () => FieldValue> = {
    letter: () => chance.pick([...'qwertz']),
    // A draw of 0 gives -5 and a draw of 1 gives 0, so negative and falsy members occur, which
    // must not be taken for missing ones.
    size: () => 5 * whole(4) - 5,
    word: () => chance.pick(['oak', 'elm', 'ash']),
    last: () => chance.pick([...'yx']),
  };
  // Many rows on few members are broken down in another way than few rows.
  const rows = range(whole(chance.pick([3, 250, 250, 250, 250, 3000]))).map((id) => ({
    id,
    ...Object.fromEntries(Object.entries(members).map(([level, member]) => [level, orNull(0.06, member())])),
    period: orNull(0.1, whole(5)),
    // Quarters add up exactly in any order, so ties are ties for both.
    amount: orNull(0.25, (whole(400) - 100) / 4),
    score: orNull(0.5, whole(20)),
  }));

  const condition = (level: string): ConditionRecord => {
    // Four draws may repeat a member. `size` is left out because `holds` compares a number with
    // the first value only, not with a list.
    if (chance.happens(0.3) && level !== 'size')
      return { fieldId: level, type: 'EQUAL_TO', values: range(4).map(members[level]) };
    const type = chance.pick(['GREATER_THAN', 'GREATER_THAN', 'LESS_THAN', 'BETWEEN', 'BETWEEN', 'EQUAL_TO'] as const);
    // The first bound is at most 8 unless the type is LESS_THAN, and the second is at least 10, so
    // a BETWEEN is never the wrong way round.
    return { fieldId: chance.pick(MEASURES), type, values: [whole(type === 'LESS_THAN' ? 60 : 8), 10 + whole(300)] };
  };
  return {
    levels,
    rows,
    filters: levels.map((level) => ({
      enabled: chance.happens(0.4),
      operator: chance.pick(['AND', 'OR'] as const),
      filters: range(1 + whole(2)).map(() => condition(level)),
    })),
    sorts: levels.map((level) => ({
      order: chance.pick(['ASCENDING', 'DESCENDING'] as const),
      field: orNull(0.3, { id: chance.pick([level, ...MEASURES]) }),
    })),
    hidden: levels.filter(() => chance.happens(0.25)),
  };
}

/**
 * The ids of the measures must match the keys of `AGGREGATES`, and each aggregation its Arquero
 * counterpart. All levels are described as fields, even those that the hierarchy leaves out.
 */
function describeDocument(levels: string[]): DescriptionSource {
  return {
    title: 'Root',
    viewType: 'STRAVEL',
    fields: [
      ...['letter', 'word', 'last'].map((id) => ({ id, name: id })),
      ...['size', 'period', 'amount', 'score'].map((id) => ({ id, name: id, dataType: 'NUMBER' as const })),
      { id: 'mean', name: 'mean', of: 'amount', aggregation: 'average' },
      { id: 'least', name: 'least', of: 'score', aggregation: 'minimum' },
      { id: 'most', name: 'most', of: 'score', aggregation: 'maximum' },
      { id: 'scored', name: 'scored', of: 'score', aggregation: 'count' },
    ],
    hierarchy: levels,
    dataObjects: [
      { id: 'totals', type: 'HAMBURGER', measures: MEASURES },
      { id: 'chart', type: 'CHART', chartType: 'LINE_CHART', dimensions: ['period'], measures: MEASURES },
      { id: 'lines', type: 'CHART', chartType: 'LINE_CHART', dimensions: ['period', 'letter'], measures: ['amount'] },
    ],
  };
}

/** Arquero's running mean differs from sum / count in the last digits. */
const tidy = (value: FieldValue | undefined) => (typeof value === 'number' ? round(value, 7) + 0 : (value ?? null));

/**
 * Arquero counts rows here after filtering and in sorted order, so this also reads tables that
 * were not reified.
 */
const valuesOf = (table: ColumnTable, column: string): FieldValue[] =>
  range(table.numRows()).map((row) => table.get(column, row));

/**
 * `chart` holds columns, not points: first the labels, then one array for each measure.
 */
interface Expected {
  title: FieldValue;
  hiddenParents?: string[];
  totals: FieldValue[];
  chart: FieldValue[][];
  children: Expected[];
}

/** The answers, worked out with tables: nothing here knows about the engine's tree. */
class Oracle {
  private readonly all: ColumnTable;

  constructor(private readonly scenario: Scenario) {
    // The names are needed when a scenario has no rows, as the table would otherwise have no
    // columns to filter or group by.
    this.all = from(scenario.rows, ['id', 'letter', 'size', 'word', 'last', 'period', 'amount', 'score']);
  }

  root(): Expected {
    return this.node('Root', this.survivors(this.all, 0), 0);
  }

  private totals(rows: ColumnTable): Row {
    // Without rows there is nothing to roll up: `scored` is then 0, and the other measures become
    // null in `tidy`.
    const totals: Row = { scored: 0, ...(rows.numRows() > 0 ? rows.rollup(AGGREGATES).object(0) : {}) };
    return Object.fromEntries(MEASURES.map((id) => [id, tidy(totals[id])]));
  }

  /** The rows of each member of a level, in natural order. */
  private split(rows: ColumnTable, level: string): { member: FieldValue; rows: ColumnTable }[] {
    // Members come from the whole document, not from `rows`. Texts therefore keep the order of
    // their first appearance there, even if a group meets them in another order; numbers are
    // sorted by value.
    const members = this.all.filter(escape((row: Row) => row[level] !== null)).dedupe(level);
    return valuesOf(level === 'size' || level === 'period' ? members.orderby(level) : members, level)
      .map((member) => ({ member, rows: rows.filter(escape((row: Row) => row[level] === member)).reify() }))
      .filter((group) => group.rows.numRows() > 0);
  }

  /** The rows that the filters from a depth down leave. None if they leave the parent without children. */
  private survivors(rows: ColumnTable, depth: number): ColumnTable {
    const level = this.scenario.levels[depth];
    // Below the deepest level no filter is left, which ends the recursion.
    if (!level) return rows;
    const groups = this.split(rows, level);
    // Deeper levels are filtered first, so a member is judged by what is left of it. If its
    // children have the amounts 10 and 20 and the second is filtered out, "greater than 15" sees
    // 10 and drops the member too.
    const kept = groups
      .map((group) => ({ ...group, rows: this.survivors(group.rows, depth + 1) }))
      .filter(
        (group) =>
          group.rows.numRows() > 0 && this.passes({ ...this.totals(group.rows), [level]: group.member }, depth),
      );
    // A path ends at its first missing member, and does not pass if a level from there on is filtered.
    const endsAreFiltered = this.scenario.filters.slice(depth).some(({ enabled }) => enabled);
    const isBereft = groups.length > 0 && kept.length === 0 && depth > 0;
    const own = rows.filter(escape((row: Row) => row[level] === null && !endsAreFiltered && !isBereft));
    // Rows may be equal in all other columns, so the surviving ones are collected by `id`.
    const ids = new Set([own, ...kept.map((group) => group.rows)].flatMap((part) => valuesOf(part, 'id')));
    return rows.filter(escape((row: Row) => ids.has(row.id))).reify();
  }

  private passes(values: Row, depth: number): boolean {
    const { enabled, operator, filters } = this.scenario.filters[depth];
    const holds = ({ fieldId, type, values: bounds }: ConditionRecord) => {
      const value = values[fieldId];
      // This covers text members, which pass if they are listed, and measures without a value,
      // which fail every condition. Compared as numbers, a null would count as 0 and pass "less
      // than 5".
      if (typeof value !== 'number') return bounds.includes(value);
      // Only BETWEEN reads the second bound, and it includes both ends.
      const [low, high] = bounds.map(Number);
      return {
        EQUAL_TO: value === low,
        GREATER_THAN: value > low,
        LESS_THAN: value < low,
        BETWEEN: value >= low && value <= high,
      }[type];
    };
    return !enabled || (operator === 'AND' ? filters.every(holds) : filters.some(holds));
  }

  private node(title: FieldValue, rows: ColumnTable, depth: number): Expected {
    // Rows without a period are in the totals but in no point of the chart, since `split` leaves
    // out nulls.
    const periods = this.split(rows, 'period').map((group) => ({
      ...this.totals(group.rows),
      label: String(group.member),
    }));
    // Periods 0 and 2 with the amounts 5 and 7 give a chart that begins with ['0', '2'] and [5,
    // 7].
    return {
      title,
      totals: Object.values(this.totals(rows)),
      chart: ['label', ...MEASURES].map((id) => periods.map((period: Row) => period[id])),
      children: this.children(rows, depth),
    };
  }

  /** The levels from `depth` to the shown one are hidden. Their members tell apart those that occur below several. */
  private hiddenParents(rows: ColumnTable, depth: number, shown: number): string[] | undefined {
    const { levels } = this.scenario;
    const hidden = levels.slice(depth, shown);
    if (hidden.length === 0) return undefined;
    // One row is enough, because all rows of the group share their members down to the shown
    // level.
    const path: Row = { ...rows.object(0) };
    const isNamesake = (row: Row) =>
      [...levels.slice(0, depth), levels[shown]].every((level) => row[level] === path[level]) &&
      hidden.every((level) => row[level] !== null);
    // The search covers the unfiltered document, so a filter that removes the namesake does not
    // remove the distinction. With `letter` and `size` hidden, an "oak" below q and 5 gets ['5',
    // 'q'], nearest parent first, if another "oak" lies below w and 0. A lone one gets undefined.
    const hiddenPaths = this.all.filter(escape(isNamesake)).dedupe(...hidden);
    return hiddenPaths.numRows() > 1 ? hidden.toReversed().map((level) => String(path[level])) : undefined;
  }

  private children(rows: ColumnTable, depth: number): Expected[] {
    const { levels, hidden, sorts } = this.scenario;
    const shown = levels.findIndex((level, index) => index >= depth && !hidden.includes(level));
    // If all the remaining levels are hidden, the node is a leaf.
    if (shown < 0) return [];
    // Hidden levels are split as well, so equal members below different hidden parents stay
    // separate nodes. Rows that lack a member on the way count in the parent's totals only.
    let groups = this.split(rows, levels[depth]);
    for (const level of levels.slice(depth + 1, shown + 1))
      groups = groups.flatMap((group) => this.split(group.rows, level));
    const nodes = groups.map((group) => ({
      ...this.node(group.member, group.rows, shown + 1),
      hiddenParents: this.hiddenParents(group.rows, depth, shown),
    }));

    const { field, order } = sorts[shown];
    const keys = nodes.map(({ title, totals }, position) => {
      // Without a field the natural position is the key, so DESCENDING reverses the natural order.
      const key = !field ? position : field.id === levels[shown] ? title : totals[MEASURES.indexOf(field.id)];
      return { key, missing: key === null, position };
    });
    // Missing keys come last in both directions, and ties keep their natural order. The keys 5,
    // null, 5 give the positions 0, 2, 1, ascending or descending.
    const sorted = from(keys, ['key', 'missing', 'position']).orderby(
      'missing',
      order === 'ASCENDING' ? 'key' : desc('key'),
      'position',
    );
    return valuesOf(sorted, 'position').map((position) => nodes[Number(position)]);
  }
}

const below = (node: Expected): Expected[] => node.children.flatMap((child) => [child, ...below(child)]);

/** Every node in pre-order, the root first. */
function flatten(node: Expected, depth = 0, index = 0): object[] {
  // The nested children give way to counts. A node is not its own descendant, so a leaf has a
  // `leafCount` of 0.
  const { children, ...shown } = node;
  const descendants = below(node);
  const leafCount = descendants.filter((descendant) => descendant.children.length === 0).length;
  return [
    { ...shown, depth, index, count: children.length, leafCount, descendantCount: descendants.length },
    ...children.flatMap((child, position) => flatten(child, depth + 1, position)),
  ];
}

/** Pages through the report as the grid does. */
async function readAll(report: TestReport): Promise<object[]> {
  const dataObjects = ['totals', 'chart'];
  const properties = ['index', 'descendantIndex', 'descendantCount'] as const;
  const root = await report.ask('node', { dataObjects, properties });
  const nodes: NodeRecord[] = [root];
  // With 23 descendants the pages start at 0, 10 and 20.
  for (let location = 0; location < (root.descendantCount ?? 0); location += 10) {
    for (const node of (await report.ask('descendants', { range: { location, length: 10 }, dataObjects })).nodes) {
      const asked = await report.ask('node', { node: node.reference, properties });
      // The root is already in `nodes` but is no descendant, hence the 1: the first descendant has
      // index 0.
      expect(asked.descendantIndex).toBe(nodes.length - 1);
      nodes.push({ ...asked, ...node });
    }
  }
  return nodes.map(({ title, hiddenParents, data, depth, index, count, leafCount, descendantCount }) => ({
    title,
    hiddenParents,
    totals: data?.totals.fields.map(({ values }) => tidy(values[0])),
    chart: data?.chart.fields.map(({ values }) => values.map(tidy)),
    depth,
    index,
    count,
    leafCount,
    descendantCount,
  }));
}

/** The ranges of all children's charts are found without their records, and must agree with these. */
async function checkRanges(report: TestReport): Promise<void> {
  const { nodes, stats } = await report.ask('children', { dataObjects: ['chart', 'lines'] });
  for (const id of ['chart', 'lines']) {
    // The first field is the axis, not a series.
    const series = nodes.flatMap(({ data }) => data?.[id].fields.slice(1) ?? []);
    const numbers = series.flatMap(({ values }) => values).filter((value) => typeof value === 'number');
    // `Math.min` of nothing is Infinity, so charts without numbers are expected to range from 0 to
    // 0.
    const bounds = numbers.length > 0 ? { min: Math.min(...numbers), max: Math.max(...numbers) } : { min: 0, max: 0 };
    expect(stats?.[id]).toEqual(bounds);
  }
}

test.each(range(1, 61))(
  'values, counts and order equal Arquero’s, also from a restored state (seed %i)',
  async (seed) => {
    const scenario = generate(seed);
    const { levels, rows, filters, sorts, hidden } = scenario;
    // A scenario without rows yields an empty text, and the header alone still names the columns.
    const csv = writeCsv(rows).trim() || 'letter,size,word,last,period,amount,score';
    const fixture = { description: describeDocument(levels), csv };
    const report = await open(fixture);
    // Whatever this leaves in the caches must not show later.
    await readAll(report);

    const byLevel = Object.fromEntries(levels.map((level, index) => [level, filters[index]]));
    await report.ask('filter', { filters: { enabled: true, levels: byLevel } });
    // Each level keeps its own sort, also a hidden one, whose sort the expected order ignores.
    for (const [index, levelId] of levels.entries()) await report.ask('sort', { ...sorts[index], levelId });
    await report.ask('set_hidden_levels', { hiddenLevels: hidden });
    const expected = flatten(new Oracle(scenario).root());
    expect(await readAll(report)).toEqual(expected);
    await checkRanges(report);

    // The second report gets its filters, sorts and hidden levels from the saved state alone.
    const reopened = await open(fixture);
    await reopened.ask('set_state', await report.ask('state'));
    expect(await readAll(reopened)).toEqual(expected);
    // This compares the raw answers, without the rounding and selection of `readAll`.
    expect(await reopened.ask('descendants', {})).toEqual(await report.ask('descendants', {}));
  },
);
