/*
 * Checks the labels of a pie and the way it turns. The selected wedge belongs under a fixed
 * pointer, so each change of selection is also a change of rotation, and the helper compares the
 * two. Taps on a wedge or on the hub select, a fling makes the pie coast and then snap to a wedge.
 * Motion runs on timers, which have to be gone when the pie rests or is destroyed.
 */
import { SeriesSelection } from 'qv/chartkit/view/dynamic/selection/SeriesSelection';
import { normalizeAngle, POINTER_ANGLE } from 'qv/chartkit/view/dynamic/series/geometry/wedges';
import { hubRadiusOf } from 'qv/chartkit/view/dynamic/series/pie-face';
import { labelsOf, mountChart, settle, textsOf } from 'support/dynamic-charts';
import { frames, useFrames } from 'support/frames';
import { loadStrings } from 'support/strings';
import { beforeAll, expect, test, vi } from 'vitest';

beforeAll(() => loadStrings());
useFrames();

/**
 * Mounts a pie of one series and adds helpers for its rotation. The half turn that `turnedPast`
 * adds before normalising and takes off afterwards makes its result signed: a wedge slightly short
 * of the pointer gives a small negative angle and not nearly a full turn. An index without a wedge
 * gives NaN, which fails the comparison with 0.
 */
function mountPie(values: (number | null)[]) {
  const mounted = mountChart('PIE_CHART', [values]);
  const pie = mounted.manager._piePlot;
  /** How far the pie has turned past the middle of a wedge. */
  const turnedPast = (index: number) =>
    normalizeAngle(pie.rotation + POINTER_ANGLE - (pie.wedgeData[index]?.mid ?? Number.NaN) + Math.PI) - Math.PI;
  return {
    ...mounted,
    pie,
    turnedPast,
    // Compares the selection and the rotation, since either could change without the other.
    expectSeated(index: number): void {
      expect(mounted.selected()).toEqual([0, index]);
      expect(turnedPast(index)).toBeCloseTo(0);
    },
  };
}

// Percentages are shares of the summed magnitudes, while the total keeps the signs: -10 and 30
// read -25% and 75% of 40, under a total of 20. A share of 3% gets a label and one of 2% does not.
// Nulls alone give a dash, but a zero beside a null gives 0.
test.each([
  { values: [50, 30, 20], texts: ['100', '50%', '30%', '20%'] },
  { values: [1, 1, 1], texts: ['3', '33.3%', '33.3%', '33.3%'] },
  { values: [-10, 30], texts: ['20', '-25%', '75%'] },
  { values: [2, 95, 3], texts: ['100', '95%', '3%'] },
  { values: [5, -5], texts: ['0', '50%', '-50%'] },
  { values: [443_501], texts: ['444K', '100%'] },
  { values: [...Array(10).fill(1), 45, 45], texts: ['100', '45%', '45%'] },
  { values: [0, null], texts: ['0'] },
  { values: [null, null], texts: ['-'] },
])('a pie of $values reads $texts', ({ values, texts }) => {
  // The pie starts with other values, so the texts come from an update and not from the first
  // drawing.
  const { chart, show } = mountPie([7, 8]);
  show([values]);
  expect(textsOf(chart)).toEqual(['Total:', ...texts]);
});

test('a pie keeps its percentages clear of the hub, and a small one has no hub', () => {
  const { chart } = mountPie([50, 30, 20]);
  Object.assign(chart, { width: 250, height: 250 });
  settle();
  // Label positions are relative to the centre of the pie, so their length is the distance from
  // the hub's middle. Returning an empty array drops the texts of the total.
  const distances = labelsOf(chart).flatMap(({ text, x, y }) => (text.endsWith('%') ? Math.hypot(x, y) : []));
  expect(distances).toHaveLength(3);
  expect(Math.min(...distances)).toBeGreaterThan(hubRadiusOf(100) + 10);

  Object.assign(chart, { width: 180, height: 180 });
  settle();
  // The words and number of the total went with the hub.
  expect(labelsOf(chart).map(({ text }) => text)).toEqual(['50%', '30%', '20%']);
});

test('in a small pie of many wedges, no two percentages overlap', () => {
  // The sum is 915, so the eleven large wedges have 7.7% each and the others about 0.5%, too
  // little for a label.
  const { chart } = mountPie([...Array(11).fill(70), ...Array(29).fill(5)]);
  Object.assign(chart, { width: 170, height: 170 });
  settle();
  const [first, ...others] = labelsOf(chart).map((label) => label.getBounds());
  // At least three labels must remain, or the search for overlaps would prove little.
  expect(others.length).toBeGreaterThan(1);
  const labels = [first, ...others];
  const overlapping = labels.filter((label) =>
    labels.some((other) => {
      // Two labels collide if they share more than a pixel of width and their tops are less than
      // half a label apart.
      const shared = Math.min(label.right, other.right) - Math.max(label.left, other.left);
      // The boxes include the room for accents and descenders.
      return other !== label && shared > 1 && Math.abs(label.y - other.y) < label.height / 2;
    }),
  );
  expect(overlapping).toEqual([]);
});

test('the selected wedge sits under the pointer, through restored selections and new data', () => {
  const { handler, show, expectSeated } = mountPie([50, 30, 20]);
  expectSeated(2);
  handler.setExplicitSelection([new SeriesSelection(0, [1])]);
  frames();
  expectSeated(1);
  show([[10, 20, 70]]);
  expectSeated(1);
  // The chosen wedge 1 is empty now and cannot sit under the pointer, so the selection moves to
  // wedge 0.
  show([[90, 0, 10]]);
  expectSeated(0);
});

test('a tap picks a wedge for good, and one on the hub steps over empty wedges', () => {
  const { pie, pointer, show, expectSeated } = mountPie([25, 0, 50, 25]);
  const tap = (dx: number) => {
    pointer.press(pie.x + dx, pie.y).release();
    settle();
  };
  // At 70 pixels from the centre the tap hits the ring of wedges; at 10, further down, it hits the
  // hub.
  tap(70);
  expectSeated(0);
  show([[30, 0, 50, 25]]);
  expectSeated(0);
  // The hub steps backwards: from 0 round to 3, then 2, and past the empty wedge 1 to 0.
  for (const index of [3, 2, 0]) {
    tap(10);
    expectSeated(index);
  }
});

test('a flung pie coasts without its percentages, and snaps with an overshoot', () => {
  const { chart, pie, pointer, turnedPast, expectSeated } = mountPie([25, 25, 25, 25]);
  const complete = vi.fn();
  chart.on('renderComplete', complete);
  // The pointer moves to the right above the centre, which turns the pie clockwise and so
  // increases its rotation.
  pointer
    .press(pie.x - 60, pie.y - 60)
    .move(25, 0, 4)
    .release();
  const atRelease = pie.rotation;
  frames(10);
  expect(pie.rotation - atRelease).toBeGreaterThan(1);
  // While it coasts, the pie shows just its total, and completion is not reported.
  expect([textsOf(chart), complete.mock.calls.length]).toEqual([['Total:', '100'], 0]);

  // Records, frame by frame, how far the selected wedge is from the pointer until the spinner
  // stops.
  const offsets: number[] = [];
  while (pie.pieChartSpinner.rotating) {
    offsets.push(turnedPast(pie.selectedWedgeIndex));
    frames();
  }
  const snap = offsets.slice(-24);
  // A negative product means that the last offsets lie on both sides of zero: the wedge passed the
  // pointer and came back.
  expect(Math.min(...snap) * Math.max(...snap)).toBeLessThan(0);
  frames();
  expectSeated(pie.selectedWedgeIndex);
  // The six texts are the two of the total and four percentages, back now that the pie rests.
  expect([textsOf(chart).length, complete.mock.calls.length]).toEqual([6, 1]);
});

test('a drag across nine o’clock does not fling the pie', () => {
  const { pie, pointer } = mountPie([1, 1]);
  const before = pie.rotation;
  // The pointer goes from 9 above the centre to 9 below it, a turn of about 0.22. The angle of the
  // pointer jumps by a full turn on that side, and taking the jump for movement would fling the
  // pie.
  pointer.press(pie.x - 80, pie.y - 9).move(0, 6, 3);
  frames(5);
  expect(Math.abs(pie.rotation - before)).toBeLessThan(0.3);
});

test('a pie without wedges stops when it is let go', () => {
  const { pie, pointer } = mountPie([0, 0]);
  // The moves give the pie speed, but there is no wedge to snap to when it is released.
  pointer
    .press(pie.x + 60, pie.y)
    .move(0, 2, 4)
    .release();
  settle();
  expect(vi.getTimerCount()).toBe(0);
});

test.each(['held', 'snapping'])('destroying a pie that is %s leaves nothing running', (phase) => {
  const { chart, pie, pointer } = mountPie([1, 2]);
  pointer.press(pie.x + 60, pie.y);
  // Without the release the pointer still holds the pie when it is destroyed; with it, the pie is
  // on its way to a wedge.
  if (phase === 'snapping') pointer.release();
  frames(2);
  chart.destroy();
  frames(3);
  expect(vi.getTimerCount()).toBe(0);
});
