/*
 * Checks the small charts in table cells: which columns get one, and its shapes, colours, labels
 * and badges. A generator holds what the cells of a column share, such as configuration, scale and
 * formats; a cell adds the data of one row and draws on validation. Tests often use one generator
 * for several cells, because what a row shows must not depend on the row drawn before. Settings
 * assigned to a generator stay there for later drawings in the same test.
 */
import { difference, range } from 'es-toolkit';
import { Circle, type Rectangle } from 'pixi.js-legacy';
import type { ChartTypeName, DataObjectRecord } from 'platform/engine-protocol/configuration';
import { HOLLOW } from 'qv/chartkit/data/parts';
import { MicroChartCell } from 'qv/chartkit/view/layers/plot/micro-chart-cell';
import type { MicroChartGenerator } from 'qv/chartkit/view/layers/plot/micro-chart-generator';
import { memberPalette } from 'qv/chartkit/view/layers/plot/micro-chart-members';
import { pictureAddress } from 'qv/chartkit/view/layers/plot/micro-chart-pictures';
import { shadedPeriods } from 'qv/chartkit/view/layers/plot/plot-procedures';
import { AlertType } from 'qv/data/alert-type';
import { NumberFormatter2 } from 'qv/data/formatters/number-formatter';
import { MicroChartUtil } from 'qv/utils/micro-chart-util';
import { expect, onTestFinished, test } from 'vitest';

const SIZE = { width: 300, height: 36 };
const comparison: DataObjectRecord['comparison'] = {
  comparisonMethod: 'PERCENT_DIFFERENCE',
  selectedValueType: 'PERCENT_DIFFERENCE',
  valueEvaluationMethod: 'UP_IS_GOOD',
  thresholdValues: [0, -0.1],
};

/**
 * Builds a generator from a partial data object, a chart with the id 'a' unless told otherwise. A
 * missing generator throws here, which is easier to read than a failure in drawing.
 */
async function generatorOf(dataObject: Partial<DataObjectRecord>): Promise<MicroChartGenerator> {
  const generator = await MicroChartUtil.getMicroChartConfiguration(1, { id: 'a', type: 'CHART', ...dataObject });
  if (!generator) throw new Error('No generator');
  return Object.assign(generator, { comparison: dataObject.comparison });
}

/**
 * Draws synchronously and returns the cell. Given a used cell, it draws the new data into that
 * one, which shows whether old content is cleared. Cells are destroyed after the test, so their
 * shapes can be read until its end.
 */
function draw(generator: MicroChartGenerator, settings: Partial<MicroChartCell>, cell = new MicroChartCell(generator)) {
  Object.assign(cell, SIZE, settings).validate();
  onTestFinished(() => cell.destroy());
  return cell;
}

const shapesOf = (cell: MicroChartCell) => cell.graphics.geometry.graphicsData;
/**
 * A hidden label counts as empty, whatever text it still holds.
 */
const textsOf = (cell: MicroChartCell) =>
  [cell.leftLabel, cell.rightLabel, cell.trendLabel].map((label) => (label?.visible ? label.text : ''));

test('only columns that can be drawn get a generator', async () => {
  // TEXT has no small chart, and the id 'gone' belongs to no data object, so both are left out of
  // the result without an error.
  const dataObjects = (['CHART', 'TEXT', 'DATA_BARS', 'COMPARISON'] as const).map((type) => ({ id: type, type }));
  const columnDataObjects = [...dataObjects, { id: 'gone' }];
  const generators = await MicroChartUtil.getMicroChartConfigurations(1, { dataObjects, columnDataObjects });
  expect(Object.keys(generators)).toEqual(['CHART', 'DATA_BARS', 'COMPARISON']);
});

test('series take the colours that they name', async () => {
  // Returns the colour of the second series. Its position is the same in each call, so a
  // difference can come just from the indices that the series name.
  const secondColorOf = async (...indices: number[]) => {
    const series = indices.map((paletteColorIndex) => ({ paletteColorIndex }));
    const { chartContext } = await generatorOf({ chartType: 'LINE_CHART', paletteId: '2', series });
    return chartContext.getSeriesPaletteAtIndex(1).color;
  };
  const [magenta, teal] = [0xe000fc, 0x36b6bb];
  expect([await secondColorOf(0, 4), await secondColorOf(0, 1), await secondColorOf(1, 2)]).toEqual([
    teal,
    magenta,
    magenta,
  ]);
});

test('cells that share a generator show their own figures, and an empty row blanks a used cell', async () => {
  const indicators = [{ iconStyle: 'DIFFERENCE', comparisonMethod: 'PERCENT_DIFFERENCE' } as const];
  const generator = await generatorOf({ chartType: 'LINE_CHART', indicators, comparison });
  // Both cells are drawn before either is read. If figures were kept in the shared generator, the
  // first cell would show those of the second.
  const [rising, falling] = [
    [100, 90, 150],
    [2000, 1000],
  ].map((values) => draw(generator, { data: [values] }));
  // The change runs from the first value to the last: 100 to 150 is +50%, and the 90 between them
  // plays no part.
  expect([textsOf(rising), textsOf(falling)]).toEqual([
    ['100.00', '150.00', '+50%'],
    ['2.00K', '1.00K', '-50%'],
  ]);
  expect([rising.trendLabelBG?.tint, falling.trendLabelBG?.tint]).toEqual([AlertType.GOOD_COLOR, AlertType.BAD_COLOR]);

  // The used cell has to lose its labels, its badge and its shapes, since a recycled cell would
  // otherwise show another row's figures.
  draw(generator, { data: [[null, null]] }, rising);
  expect([textsOf(rising), rising.trendLabelBG?.visible, shapesOf(rising)]).toEqual([['', '', ''], false, []]);
});

test('a value between two gaps is a dot', async () => {
  // The 4 has a null on either side, so no line segment can reach it and a circle has to mark it.
  const cell = draw(await generatorOf({ chartType: 'LINE_CHART' }), { data: [[1, 2, null, 4, null, 6, 7]] });
  const radii = shapesOf(cell).flatMap(({ shape }) => (shape instanceof Circle ? shape.radius : []));
  expect(radii.toSorted()).toEqual([1, 2, 2]);
});

test('a line that never changes runs through the middle', async () => {
  const generator = await generatorOf({ chartType: 'LINE_CHART' });
  for (const value of [0, -7, 5_000]) {
    // A single value leaves a range of zero, which cannot be divided by. The precision of -1
    // allows the dot to be up to 5 pixels from the middle, 18.
    const [dot] = shapesOf(draw(generator, { data: [[value]] })).map(({ shape }) => shape as Circle);
    expect(dot.y).toBeCloseTo(SIZE.height / 2, -1);
  }
});

test.each<[ChartTypeName, radii: number[]]>([
  ['SCATTER_CHART', [1.5, 1.5]],
  ['BUBBLE_CHART', [1.5, expect.closeTo(1.7, 1)]],
])('a %s shows its points, whose ends say nothing', async (chartType, radii) => {
  // Each entry is one point of x, y and size. The second has no x and is not drawn, which leaves
  // two dots.
  const points = [
    [1, 20, 0],
    [null, 5, 1],
    [3, 10, 9],
  ];
  // The scale of a level spans x, y and size.
  const generator = Object.assign(await generatorOf({ chartType }), { minimum: 0, maximum: 1e9 });
  const cell = draw(generator, { data: [points] });
  const dots = shapesOf(cell).map(({ shape }) => shape as Circle);
  expect([dots.map(({ radius }) => radius), textsOf(cell)]).toEqual([radii, ['', '', '']]);
  // The points have the y values 20 and 10. On the scale up to 1e9 they would fall on the same
  // pixel, so the gap shows that the chart uses its own range.
  expect(dots[1].y - dots[0].y).toBeGreaterThan(5);
});

test.each<[ChartTypeName, drawn: number]>([
  ['COLUMN_CHART', 10],
  ['STACKED_COLUMN', 28],
])('of 28 series with values, a %s draws %i, the picked one among them', async (chartType, drawn) => {
  const generator = await generatorOf({ chartType, labelSeries: 29 });
  // The first two series are empty, which leaves 28. Columns stop at ten, and the picked series 29
  // would not be among the first ten, so it has to displace another. Stacks draw all 28.
  const cell = draw(generator, { data: range(30).map((series) => [series < 2 ? null : series]) });
  expect([shapesOf(cell).length, textsOf(cell)[0]]).toEqual([drawn, '29.00']);
});

test.each<ChartTypeName>(['LINE_CHART', 'COLUMN_CHART', 'PIE_CHART'])(
  'members that are ten apart differ in a %s, while there are free colours',
  async (chartType) => {
    // The indices repeat after ten, so 0 and 10 ask for one colour, and 3 and 13 for another. Four
    // different fills show that the clashes were resolved.
    const members = [0, 3, 10, 13];
    const series = range(30).map((member) => ({ paletteColorIndex: member % 10 }));
    const values = range(30).map((member) => (members.includes(member) ? 1 : null));
    // Members are the values of a single series in a pie, but series of their own in the other
    // types.
    const data = chartType === 'PIE_CHART' ? [values] : values.map((value) => [value]);
    const cell = draw(await generatorOf({ chartType, series, labelSeries: 13 }), { data });
    expect(new Set(shapesOf(cell).map(({ fillStyle }) => fillStyle.color)).size).toBe(members.length);
  },
);

test.each([1, 2, 3])('a palette of %i is enough for any number of members', (count) => {
  const palette = range(count);
  // There are thirteen members, with a gap at 2, so they outnumber each palette and colours must
  // repeat.
  const members = difference(range(14), [2]);
  // An empty difference means that no colour, and no undefined, comes from outside the palette.
  expect(difference(memberPalette(palette, members), palette)).toEqual([]);
});

test.each<ChartTypeName>(['PIE_CHART', 'STACKED_COLUMN'])(
  'a small total on a large scale is still seen in a %s',
  async (chartType) => {
    // On this scale a 5 takes far less than a thousandth of a pixel, and must still be drawn one
    // pixel thick.
    const generator = Object.assign(await generatorOf({ chartType }), { minimum: 0, maximum: 1e9 });
    const { width, height } = draw(generator, { data: [[5]] }).graphics.getLocalBounds();
    // The pie lies along the width of the cell and the stack along its height; the smaller side is
    // the one that shows the value in both.
    expect(Math.min(width, height)).toBe(1);
  },
);

test('a negative part of a pie has the room of its magnitude, and is hollow', async () => {
  const cell = draw(await generatorOf({ chartType: 'PIE_CHART' }), { data: [[30, -10]] });
  const [positive, negative] = shapesOf(cell);
  expect([positive, negative].map(({ fillStyle }) => fillStyle.alpha)).toEqual([1, HOLLOW.fillAlpha]);
  const [wide, narrow] = [positive, negative].map(({ shape }) => (shape as Rectangle).width);
  // Magnitudes of 30 and 10 ask for a ratio of 3. The hollow part is drawn narrower to make room
  // for its edge, so that is added back first.
  expect(wide / (narrow + HOLLOW.thinEdge)).toBeCloseTo(3);
});

test('the picked series gives the labels and the arrow', async () => {
  // Falling is good here, so the drop from 9 to 4 must show the down arrow in the good colour.
  const indicators = [{ iconStyle: 'UP_DOWN', valueEvaluationMethod: 'DOWN_IS_GOOD' } as const];
  const generator = await generatorOf({ chartType: 'LINE_CHART', indicators, labelSeries: 1 });
  const cell = draw(generator, {
    data: [
      [1, 2],
      [9, 4],
    ],
  });
  expect(textsOf(cell)).toEqual(['9.00', '4.00', '']);
  expect(cell.alertIconDown).toMatchObject({ visible: true, tint: AlertType.GOOD_COLOR });
  expect([cell.alertIconUp?.visible, cell.alertIconNeutral?.visible]).toEqual([false, false]);
});

test('a row without the first series is labelled by the first that it has; a picked one stays', async () => {
  const generator = await generatorOf({ chartType: 'LINE_CHART' });
  const data = [
    [null, null],
    [3, 4],
    [7, 8],
  ];
  // The first series is empty, so the labels come from the second, 3 and 4.
  expect(textsOf(draw(generator, { data }))).toEqual(['3.00', '4.00', '']);
  // The picked index is stored on the generator and still holds in the next line. There the row
  // has no series 2, and the labels are dashes instead of another series' figures.
  expect(textsOf(draw(Object.assign(generator, { selectedSeriesIndex: 2 }), { data }))).toEqual(['7.00', '8.00', '']);
  expect(textsOf(draw(generator, { data: data.slice(0, 2) }))).toEqual(['-', '-', '']);
});

test('a hidden comparison shows value and target, and takes no room from the bars drawn after it', async () => {
  const generator = await generatorOf({ type: 'COMPARISON', comparison });
  Object.assign(generator, { minimum: 0, maximum: 10 });
  const parent = draw(generator, { data: [[5, 8]], hideChart: true });
  // The badge compares with the target: (5 - 8) / 8 is -37.5%.
  expect([textsOf(parent), parent.graphics.visible]).toEqual([['5.00', '8.00', '-37.5%'], false]);
  // A percentage of a zero target has no meaning and reads as a dash.
  expect(draw(generator, { data: [[5, 0]] }).trendLabel?.text).toBe('-');

  // The hidden cell needed its whole width for text. The next cell of the same generator must get
  // the full track again: 10 is the maximum, so its bar is all 228 pixels long.
  const [bar] = shapesOf(draw(generator, { data: [[10, 8]] }));
  expect(bar.shape).toMatchObject({ x: 5, y: 13, width: 228, height: 10 });
  expect(bar.fillStyle.color).toBe(AlertType.GOOD_COLOR);
});

// The same long values are written out where 380 pixels are available and abbreviated in 180, or
// where a line needs room beside them.
test.each<[name: string, Partial<DataObjectRecord>, Partial<MicroChartCell>, texts: string[]]>([
  [
    'a wide total',
    { type: 'COMPARISON' },
    { hideChart: true, width: 380 },
    ['-11,030,000,000.00', '98,765,432,100.00'],
  ],
  ['a narrow total', { type: 'COMPARISON' }, { hideChart: true, width: 180 }, ['-11.03B', '98.77B']],
  ['a line', { chartType: 'LINE_CHART' }, {}, ['-11.03B', '98.77B']],
])('%s shows long values whole, and apart from what is beside them', async (_name, dataObject, settings, texts) => {
  const indicators = [{ iconStyle: 'DIFFERENCE' } as const];
  const generator = await generatorOf({ indicators, ...dataObject });
  generator.labelType = 'FULL_VALUE';
  // The formatter is told whether to abbreviate, and chooses a shorter format string for that
  // case.
  generator.labelFormatterCallback = (_series, _index, value, isAbbreviated) =>
    NumberFormatter2.format(value, { formatString: isAbbreviated ? '0.##' : '#,##0.00' }, { isAbbreviated });
  const cell = draw(generator, { data: [[-11_030_000_000, 98_765_432_100]], ...settings });
  expect(textsOf(cell).slice(0, 2)).toEqual(texts);
  const { leftLabel, rightLabel, trendLabelBG, graphics } = cell;
  // The parts from left to right. A hidden chart is left out, as it takes no room.
  const inOrder = [leftLabel, settings.hideChart ? undefined : graphics, rightLabel, trendLabelBG];
  const edges = inOrder.flatMap((part) => {
    const bounds = part?.getBounds();
    return bounds ? [bounds.left, bounds.right] : [];
  });
  // Sorting the edges between 0 and the width of the cell must leave their order unchanged. Parts
  // that overlap, or that stick out of the cell, would change it.
  expect(edges).toEqual([0, ...edges, cell.width].toSorted((a, b) => a - b).slice(1, -1));
});

test('words beside a line leave it a third of a narrow cell', async () => {
  const generator = await generatorOf({ chartType: 'LINE_CHART', labelType: 'FULL_VALUE' });
  // The quoted word in the format makes both labels long enough to crowd out the line.
  generator.fields = [{ id: 'a', dataType: 'NUMBER', format: '#,##0 "visitors"' }];
  const { graphics } = draw(generator, { data: [[3_000_000, 4_050_000]], width: 240 });
  // A third of the cell is 80 pixels; the limit of 60 leaves some room for spacing.
  expect(graphics.getBounds().width).toBeGreaterThan(60);
});

test('next to a negative target, a value of nearly nothing still lies on the scale', async () => {
  const generator = await generatorOf({ type: 'COMPARISON', comparison });
  for (const value of [-0.01, 0, 0.01]) {
    // The target of -8 lies at the left end and the values around zero at the right. The bar is
    // one pixel wide, and 228 is the length of the track, whichever side of zero the value is on.
    const [bar, target] = shapesOf(draw(generator, { data: [[value, -8]] })).map(({ shape }) => shape as Rectangle);
    expect([bar.width, bar.right - target.left]).toEqual([1, 228]);
  }
});

test('segments are scaled by their own row’s target, not by the one drawn before', async () => {
  const generator = await generatorOf({ chartType: 'PIE_COMPARE' });
  // This drawing is there to leave a target of 1000 behind, if the generator were to keep it.
  draw(generator, { data: [[1, 1]], targetValue: 1000 });
  const shapes = shapesOf(draw(generator, { data: [[30, 50]], targetValue: 100 }));
  // A target of 100 gives 2.9 pixels per unit, hence 87 and 145, and the mark of the target is 1
  // wide. Scaled by 1000, the 30 would be just 9 wide.
  expect(shapes.map(({ shape }) => Math.round((shape as Rectangle).width))).toEqual([87, 145, 1]);
});

test.each<Partial<DataObjectRecord>>([
  { type: 'COMPARISON', comparison: { ...comparison, selectedValueType: 'DIFFERENCE' } },
  { chartType: 'LINE_CHART', indicators: [{ iconStyle: 'DIFFERENCE', comparisonMethod: 'DIFFERENCE' }] },
])('a difference keeps three digits and the currency, whatever the decimals of its field: %#', async (dataObject) => {
  const generator = await generatorOf(dataObject);
  generator.fields = [{ id: 'a', dataType: 'CURRENCY', format: '¤#,##0', currencySymbol: '$' }];
  const difference = (value: number, target: number) => {
    // A comparison takes the value first and its target second, while a line runs from the earlier
    // value to the later one.
    const data = dataObject.type ? [value, target] : [target, value];
    return draw(generator, { data: [data] }).trendLabel?.text;
  };
  // The differences are 1,762,678 and 0.0042. The field's format has no decimals and would turn
  // the second into $0.
  expect([difference(4_214_062, 2_451_384), difference(0.0071, 0.0029)]).toEqual(['$1.76M', '$0.0042']);
  // Sums of decimals that should be equal may differ in their last binary digits.
  expect([difference(0.1 + 0.2, 0.3), difference(1e6 + 1e-9, 1e6)]).toEqual(['$0', '$0']);
});

test('a percentage has the decimal mark of its field', async () => {
  const generator = await generatorOf({ type: 'COMPARISON', comparison: { selectedValueType: 'PERCENT_DIFFERENCE' } });
  generator.fields = [{ id: 'a', dataType: 'NUMBER', decimalSeparator: ',' }];
  // The change is 821 / 1000, or 82.1%, written with the comma of the field.
  expect(draw(generator, { data: [[1821, 1000]] }).trendLabel?.text).toBe('+82,1%');
});

test('a difference of percentages is given in points', async () => {
  const sides = { base: { id: 'a', title: '' }, target: { id: 'b', title: '' } };
  const generator = await generatorOf({ type: 'COMPARISON', comparison: sides });
  // Both sides are percentages, so 0.35 - 0.3 reads as 5 points, without a percent sign that could
  // be taken for a relative change.
  generator.fields = ['a', 'b'].map((id) => ({ id, format: '0.0%' }));
  expect(draw(generator, { data: [[0.35, 0.3]] }).trendLabel?.text).toBe('5');
});

test.each<ChartTypeName>([
  'LINE_CHART',
  'AREA_CHART',
  'COLUMN_CHART',
  'STACKED_COLUMN',
  'COMBO_CHART',
  'WATERFALL_CHART',
  'PIE_CHART',
  'PIE_COMPARE',
])('a %s of totals beyond the shared range stays inside its cell', async (chartType) => {
  // The scale ends at 10, while single values reach 90 and the first stack 150, and -30 lies below
  // its start.
  const generator = Object.assign(await generatorOf({ chartType }), { minimum: 0, maximum: 10 });
  const cell = draw(generator, {
    data: [
      [80, -30, null, 90],
      [70, 60, 50, 40],
    ],
    targetValue: 50,
  });
  const { left, top, right, bottom } = cell.graphics.getLocalBounds();
  // Guards against a cell that stays inside its limits because it draws next to nothing.
  expect(shapesOf(cell).length).toBeGreaterThan(1);
  // The smallest distance to the four sides of the cell must not be negative.
  expect(Math.min(left, top, SIZE.width - right, SIZE.height - bottom)).toBeGreaterThanOrEqual(0);
});

// Every second period is shaded, with edges halfway between values: values 6 to 8 give 5.5 to 8.5.
// The first band starts at value 0, not at -0.5. With an offset of 1, value 0 belongs to an
// earlier, unshaded period and shading starts at 0.5. A single value has no width to shade.
test.each([
  {
    count: 12,
    offset: 0,
    bands: [
      [0, 2.5],
      [5.5, 8.5],
    ],
  },
  {
    count: 12,
    offset: 1,
    bands: [
      [0.5, 3.5],
      [6.5, 9.5],
    ],
  },
  { count: 1, offset: 0, bands: [] },
])('$count values in periods of 3 from $offset are shaded at $bands', ({ count, offset, bands }) => {
  expect(shadedPeriods(count, 3, offset)).toEqual(bands);
});

// The picture is 52 wide at scale 1. A scale of 1.5 takes the double size, and one of 4 gets three
// times the width, the largest here.
test.each([
  { scale: 1, width: 52 },
  { scale: 1.5, width: 104 },
  { scale: 4, width: 156 },
])('at a scale of $scale the badge is a picture $width wide', async ({ scale, width }) => {
  const response = await fetch(pictureAddress('MicrochartTrendBG', scale));
  // The width is read from the decoded picture, so a wrong file behind a plausible address is
  // noticed.
  expect((await createImageBitmap(await response.blob())).width).toBe(width);
});
