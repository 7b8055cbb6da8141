/*
 * Checks how a chart for one node is cut down from the chart of the whole document: members
 * without a value there are left out together with their series settings, colours are kept apart,
 * and places are translated between the two numberings. The builders make 13 members with ten
 * palette colours, so m10 has the same colour index as m0. `shown` reads titles, colours and
 * values side by side, which reveals a slip between configuration and data.
 */
import { range } from 'es-toolkit';
import type { DataObjectRecord } from 'platform/engine-protocol/configuration';
import type { DataRecord, FieldRecord, FieldValue } from 'platform/engine-protocol/data';
import { NodeChart } from 'qv/chartkit/data/node-chart';
import { expect, test } from 'vitest';

const MEMBERS = 13;

function chart(chartType: DataObjectRecord['chartType']): DataObjectRecord {
  const series = range(MEMBERS).map((member) => ({ title: `m${member}`, paletteColorIndex: member % 10 }));
  return { id: 'chart', type: 'CHART', chartType, series };
}

const field = (id: string, dataType: 'STRING' | 'NUMBER', values: FieldValue[]): FieldRecord => ({
  id,
  name: id,
  dataType,
  type: dataType,
  values,
});

/** One category, in which only these members have a value: their own number. */
function seriesOf(members: readonly number[], idOf: (member: number) => string = () => 'sales'): DataRecord {
  const valueOf = (member: number) => (members.includes(member) ? member : null);
  const columns = range(MEMBERS).map((member) => field(idOf(member), 'NUMBER', [valueOf(member)]));
  return { fields: [field('month', 'STRING', ['May']), ...columns] };
}

const shown = ({ configuration, data }: NodeChart) => ({
  titles: configuration.series?.map(({ title }) => title).join(' '),
  colors: configuration.series?.map(({ paletteColorIndex }) => paletteColorIndex),
  values: data?.fields.slice(1).flatMap(({ values }) => values),
});

// m10 keeps its colour 0 unless m0 is shown too; then it takes 2, as 0 and 3 are in use and 1
// belongs to m11. Of eleven members the column chart shows ten and drops m12, while the stacked
// columns show all twelve.
test.each([
  { type: 'LINE_CHART', members: [10, 11], titles: 'm10 m11', colors: [0, 1] },
  { type: 'LINE_CHART', members: [0, 3, 10, 11], titles: 'm0 m3 m10 m11', colors: [0, 3, 2, 1] },
  { type: 'COLUMN_CHART', members: range(2, 13), titles: 'm2 m3 m4 m5 m6 m7 m8 m9 m10 m11', colors: undefined },
  {
    type: 'STACKED_COLUMN',
    members: range(1, 13),
    titles: 'm1 m2 m3 m4 m5 m6 m7 m8 m9 m10 m11 m12',
    colors: undefined,
  },
] as const)('a $type of the members $members shows $titles', ({ type, members, titles, colors }) => {
  const chartShown = shown(NodeChart.of(chart(type), seriesOf(members)));
  expect(chartShown).toMatchObject({ titles, values: members.slice(0, titles.split(' ').length) });
  if (colors) expect(chartShown.colors).toEqual(colors);
});

test('a pie has only the wedges of its node, and no two neighbours of one colour', () => {
  const valuesOf = (members: readonly number[]) => range(MEMBERS).map((member) => Number(members.includes(member)));
  const pieOf = (members: readonly number[]) =>
    NodeChart.of(chart('PIE_CHART'), {
      fields: [field('product', 'STRING', range(MEMBERS).map(String)), field('sales', 'NUMBER', valuesOf(members))],
    });
  expect(shown(pieOf([4, 12]))).toEqual({ titles: 'm4 m12', colors: [4, 2], values: [1, 1] });
  for (const members of [range(11), range(13), [0, 1, 2, 3, 4, 5, 6, 7, 8, 10, 11, 12]]) {
    const { colors = [] } = shown(pieOf(members));
    // For place 0, `at(-1)` reads the last colour, so the check closes the ring: with eleven
    // wedges m10 is also a neighbour of m0, and both would have colour 0.
    expect(colors.filter((color, place) => color === colors.at(place - 1))).toEqual([]);
  }
});

test('a selection follows its member from node to node', () => {
  const north = NodeChart.of(chart('LINE_CHART'), seriesOf([2, 11]));
  const south = NodeChart.of(chart('LINE_CHART'), seriesOf([11, 12]));
  // Series 1 at north is m11, number 11 in the document and series 0 at south. m2 has no value at
  // south, so it has no place there.
  const kept = north.documentPlaceOf({ series: 1, index: 5 });
  expect([kept, south.placeOf(kept)]).toEqual([
    { series: 11, index: 5 },
    { series: 0, index: 5 },
  ]);
  expect(south.placeOf({ series: 2, index: 0 })).toBeUndefined();
});

test('a category is found by its label, wherever it stands at a node', () => {
  const monthly = (...months: string[]) =>
    NodeChart.of(chart('WATERFALL_CHART'), {
      fields: [field('month', 'STRING', months), field('sales', 'NUMBER', months.map(Number))],
    });
  const whole = monthly('Jan', 'Feb', 'Mar', 'Mar');
  const next = monthly('Jan', 'Mar');
  const indexAt = (node: NodeChart, index: number) => node.placeOf(whole.documentPlaceOf({ series: 0, index }))?.index;
  // Both entries of Mar lead to the only one at index 1, and Feb is missing. Index 4, just past
  // the four months, becomes 2, just past the two; this is where a waterfall has its total.
  expect([0, 1, 2, 3, 4].map((index) => indexAt(next, index))).toEqual([0, undefined, 1, 1, 2]);
  expect(indexAt(whole, 3)).toBe(3);
});

// Columns with different ids are separate measures, so empty ones stay and just the limit of ten
// applies. Without any value, all 13 columns of the shared id remain. One more field holds the
// category.
test.each([
  { what: 'measures, though some are empty', data: seriesOf([3], (member) => `measure${member}`), count: 10 },
  { what: 'a node without any values', data: seriesOf([]), count: MEMBERS },
])('nothing else is left out of $what', ({ data, count }) => {
  expect(NodeChart.of(chart('COMBO_CHART'), data).data?.fields).toHaveLength(count + 1);
});

test('a pie of nothing but zeros names only the wedges of its node', () => {
  const values = range(MEMBERS).map((member) => (member < 2 ? 0 : null));
  expect(
    shown(NodeChart.of(chart('PIE_CHART'), { fields: [field('p', 'STRING', []), field('s', 'NUMBER', values)] })),
  ).toMatchObject({ titles: 'm0 m1', values: [0, 0] });
});
