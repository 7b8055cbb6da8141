/*
 * Tests the calculations behind the drawings as plain functions, with no picture taken: line
 * segments, matching of old and new records, label placing, period bands and the motion of a pie.
 * Chart data go through the same plot helper that turns values into positions between 0 and 1, and
 * an area of 100 by 100 turns these into coordinates that can be read as percentages. Since y
 * grows downwards, a value of 10 lies at y 90.
 */
import { TQChartType as Type } from 'qv/chartkit/data/tq-chart-type';
import { flingSpeed, spinAt, swingAt } from 'qv/chartkit/view/layers/pie-motion';
import { periodBands } from 'qv/chartkit/view/layers/plot/adornment-plotter';
import { CATEGORY_LABELS, fitted, NUMERIC_CATEGORY_LABELS } from 'qv/chartkit/view/layers/plot/label-layout';
import { lineRuns, movingRuns } from 'qv/chartkit/view/layers/plot/line-geometry';
import { connectors } from 'qv/chartkit/view/layers/plot/waterfall-chart-plotter';
import { PlotArea } from 'qv/chartkit/view/layers/plot-area';
import { samplePoints, sampleRects } from 'qv/chartkit/view/layers/record-pairing';
import { waveProgress } from 'qv/chartkit/view/layers/wave-dancing-plot-layer';
import { plot } from 'support/classic-chart';
import { describe, expect, test } from 'vitest';

const area = new PlotArea({ x: 0, y: 0, width: 100, height: 100 });

/** The points of a line on a scale of 0 to 100. */
function points(...values: (number | null)[]) {
  return (
    plot(Type.LINE, [values], (it) => Object.assign(it, { explicitMinimumValue: 0, explicitMaximumValue: 100 }))
      .pointData ?? []
  );
}

const asText = (runs: { x: number; y: number }[][]) =>
  runs.map((run) => run.map(({ x, y }) => `${Math.round(x)},${Math.round(y)}`).join(' '));

test('a line breaks at missing values, and a step line changes at the new point', () => {
  // The points stand at x 0, 25, 50, 75 and 100. The lone 10 remains as a run of one point, and
  // the missing ends leave no empty run behind.
  expect(asText(lineRuns(area, points(10, null, 30, 40, null)[0], false))).toEqual(['0,90', '50,70 75,60']);
  // The line keeps the old level until it is at the new point's x and then goes straight up.
  expect(asText(lineRuns(area, points(10, 20)[0], true))).toEqual(['0,90 100,90 100,80']);
});

test.each([
  { name: 'moves', from: [0, 0], to: [100, 50], runs: ['0,50 100,75'] },
  { name: 'shrinks onto the end that stays', from: [0, 100], to: [0, null], runs: ['0,100 50,50'] },
  { name: 'grows from the end that was there', from: [null, 0], to: [100, 0], runs: ['50,50 100,100'] },
  { name: 'shrinks into its middle', from: [0, 0, null], to: [null, null, 0], runs: ['13,100 38,100'] },
])('half-way, a segment $name', ({ from, to, runs }) => {
  const [[before], [after]] = [points(...from), points(...to)];
  // Points are paired by index; a missing one on either side tells movingRuns that the segment is
  // growing or shrinking.
  const moves = before.map((point, index) => ({ from: point, to: after[index], progress: 0.5 }));
  expect(asText(movingRuns(area, moves))).toEqual(runs);
});

test('lines of different lengths are paired on each other, and a new series rises from its rest', () => {
  const { from, to } = samplePoints(points(0, 100, 0), [...points(0, 0, 0, 0, 0), ...points(10, 20)], 0.5);
  // The three old points are resampled at five places, so 0, 1, 0 becomes 0, 0.5, 1, 0.5, 0. The
  // second series has no past and starts at the rest level of 0.5.
  expect(from.map((series) => series.map(({ pos }) => pos.y))).toEqual([
    [0, 0.5, 1, 0.5, 0],
    [0.5, 0.5],
  ]);
  expect(to.map((series) => series.length)).toEqual([5, 2]);
  expect(from.flat().some(({ isCorrupt }) => isCorrupt)).toBe(false);
});

test('a column without a counterpart grows from nothing, and one that is missing twice is dropped', () => {
  const columns = (...values: (number | null)[]) => plot(Type.COLUMN_STACKED, [values]).rectData;
  // The second value is missing in both sets and drops out, leaving two pairs. The third is new,
  // so it starts with height 0 and ends at 0.5.
  const { from, to } = sampleRects(columns(100, null), columns(100, null, 50));
  expect([from[0], to[0]].map((list) => list.map(({ rect }) => rect.size.height))).toEqual([
    [1, 0],
    [1, 0.5],
  ]);
});

test('waterfall connectors follow the running level and break at a missing step', () => {
  const steps = plot(Type.WATERFALL, [[100, -100, null, 50]]).rectData?.[0] ?? [];
  // The levels run 100, 0, missing, 50. There is no line at level 0, because the step after it is
  // missing. The extra half pixel centres a line on one pixel row instead of blurring it over two.
  expect(connectors(area, steps).map(([{ y }]) => y)).toEqual([0.5, 50.5]);
});

test.each([
  { count: 1, width: 10, labelled: ['0'] },
  { count: 2, width: 10, labelled: ['1', '0'] },
  { count: 6, width: 10, labelled: ['5', '0'] },
  { count: 7, width: 10, labelled: ['6', '0', '3'] },
  { count: 16, width: 10, labelled: ['15', '0', '8'] },
  { count: 7, width: 60, labelled: ['6'] },
])('of $count categories $width wide, $labelled are labelled', ({ count, width, labelled }) => {
  const ticks = Array.from({ length: count }, (_, index) => ({ text: String(index), position: (index + 0.5) / count }));
  const placed = CATEGORY_LABELS.ticks(ticks, {
    area,
    canvasWidth: 264,
    canvasHeight: 130,
    fontSize: 9,
    widthOf: () => width,
  });
  expect(placed.map(({ text }) => text)).toEqual(labelled);
});

test('the one category of a line is labelled from the edge on which it stands', () => {
  const frame = { area, canvasWidth: 264, canvasHeight: 130, fontSize: 9, widthOf: () => 30 };
  const [label] = CATEGORY_LABELS.ticks([{ text: 'May', position: 0 }], frame);
  // Centred on position 0, the label of 30 would stick out 15 to the left of the area.
  expect(label).toMatchObject({ text: 'May', x: 0, align: 'left' });
});

test.each([
  { texts: ['-1000', '0', '500', '1K', '2K'], shown: ['-1000', '500', '2K'] },
  { texts: ['0 kilos', '5 kilos', '10 kilos'], shown: ['0 kilos', '10 kilos'] },
])('of the numbers $texts, which are too wide to stand side by side, $shown are written', ({ texts, shown }) => {
  const ticks = texts.map((text, index) => ({ text, position: index / (texts.length - 1) }));
  const placed = NUMERIC_CATEGORY_LABELS.ticks(ticks, {
    area: new PlotArea({ x: 32, y: 0, width: 100, height: 100 }),
    canvasWidth: 264,
    canvasHeight: 130,
    fontSize: 9,
    widthOf: (text) => 8 * text.length,
  });
  expect(placed.map(({ text }) => text)).toEqual(shown);
});

test('a middle label gives way to a long one at the end, though all three would fit side by side', () => {
  const ticks = ['A', 'B', 'Others'].map((text, index) => ({ text, position: index / 2 }));
  const frame = { area, canvasWidth: 264, canvasHeight: 130, fontSize: 9, widthOf: (text: string) => 10 * text.length };
  // The three widths add up to 80 of 100, but the room is judged by where the labels stand, and
  // the long last one crowds out the middle.
  expect(CATEGORY_LABELS.ticks(ticks, frame).map(({ text }) => text)).toEqual(['Others', 'A']);
  // The shortened title has ten characters of 10 each and so fills the area's width of 100
  // exactly.
  expect(fitted(CATEGORY_LABELS.title('A long axis title', frame), frame).text).toBe('A long ...');
});

test.each([
  { count: 13, offset: 0, widths: [70, 80, 80, 10], isOdd: true },
  { count: 13, offset: 1, widths: [10, 80, 80, 70], isOdd: false },
  { count: 1, offset: 0, widths: [240], isOdd: true },
])('periods of 4 in $count values, after $offset, are $widths wide', ({ count, offset, widths, isOdd }) => {
  const bands = periodBands(240, count, 4, offset);
  expect([bands.map(({ width }) => width), bands[0].isOdd]).toEqual([widths, isOdd]);
});

test('the points of a wave set off in turn', () => {
  // At time 2000 the first point has completed its own 2000. Each of the next ones started 200
  // later and is a tenth behind.
  expect(waveProgress(12, 2000, 4000, 2000).slice(0, 3)).toEqual([1, 0.9, 0.8]);
  expect(waveProgress(1, 1000, 4000, 2000)).toEqual([0.5]);
});

describe('the wheel of a pie', () => {
  test.each([
    { grip: { x: 0, y: -100 }, velocity: { x: 500, y: 0 }, speed: -5 },
    { grip: { x: 100, y: 0 }, velocity: { x: 900, y: -9000 }, speed: 15 },
    { grip: { x: 0, y: 0 }, velocity: { x: 500, y: 0 }, speed: 0 },
  ])('flung at $grip turns at $speed', ({ grip, velocity, speed }) => {
    expect(flingSpeed({ x: 0, y: 0 }, grip, velocity)).toBe(speed);
  });

  test('runs down, and is boosted up to a limit', () => {
    // The wheel loses 10 radians a second each second, so from 15 it stops after 1.5 seconds,
    // having turned 15 * 15 / 20 = 11.25. The time beyond that adds nothing.
    expect(spinAt(15, false, 9)).toEqual({ turned: 11.25, speed: 0 });
    // A tenth of a second of boost adds 9 to the speed of 5, while 20 is held at the limit of 25.
    expect([5, 20].map((speed) => spinAt(speed, true, 0.1).speed)).toEqual([14, 25]);
  });

  test('swings a little past its rest', () => {
    // Starts at the full offset, is on the far side of zero just before time 3, and then returns
    // null to say that the swing is over.
    expect([0, 2.9999, 3].map((time) => swingAt(Math.PI, time))).toEqual([
      Math.PI,
      expect.closeTo(-0.0965 * Math.PI, 2),
      null,
    ]);
  });
});
