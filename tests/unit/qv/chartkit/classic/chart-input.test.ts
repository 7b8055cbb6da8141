/*
 * Plays pointer gestures on mounted charts and checks what they do to the selection, the
 * adornments and the pie's wheel. Time is real here, so effects are awaited with polls, and a
 * direct check follows a poll that shows the gesture has arrived. The main cases run once per
 * pointer kind. Spies on stroke and fill show that dragging moves adornments or turns the wheel
 * without repainting the chart.
 */
import { TQChartType as Type } from 'qv/chartkit/data/tq-chart-type';
import { PiePlotLayerStates as States } from 'qv/chartkit/view/states/pie-plot-layer-states';
import { loadChartStyleSheet, mountChart } from 'support/classic-chart';
import { POINTER_KINDS, useHand } from 'support/gestures';
import { beforeAll, describe, expect, test, vi } from 'vitest';

const SERIES = [
  [0, 50, 100],
  [100, 20, 0],
];

beforeAll(loadChartStyleSheet);

/** A chart that has been drawn, which is when something covers the given point. */
async function drawnChart(type: Type, data: Parameters<typeof mountChart>[1], [x, y] = [132, 132]) {
  const chart = mountChart(type, data);
  // The point must be one that the chart type covers with these data, otherwise the poll runs into
  // its timeout. The default suits the lines, whose first series passes through (132, 132).
  await expect.poll(() => chart.pixel(x, y)[3]).toBeGreaterThan(0);
  const attribute = (id: string, name: string) => chart.container.querySelector(`#${id}`)?.getAttribute(name);
  return { ...chart, attribute };
}

describe.each(POINTER_KINDS)('with %s input', (kind) => {
  test('a drag on a line moves the laser and the dot without a redraw, and the release snaps the laser', async () => {
    const hand = useHand(kind);
    const { model, attribute } = await drawnChart(Type.LINE, SERIES);
    const stroke = vi.spyOn(CanvasRenderingContext2D.prototype, 'stroke');
    await hand.press({ x: 50, y: 100 });
    await hand.move({ x: 100 });
    // The moves are relative, so the finger is now at 150 and the laser with it.
    await expect.poll(() => Number(attribute('laserAdornment', 'x'))).toBeGreaterThan(145);
    // The points stand at 32, 132 and 232. From 150 the nearest is the middle one, so the dot sits
    // there while the laser is still between points.
    expect([model.selectedValueIndex, attribute('pointAdornment', 'cx')]).toEqual([1, '132']);
    await hand.release();
    await expect.poll(() => attribute('laserAdornment', 'x')).toBe('132');
    expect(stroke).not.toHaveBeenCalled();
  });

  test('a tap steps the series, and a combination chart has a laser on its lines only', async () => {
    const hand = useHand(kind);
    // The middle column of the first series reaches from 132 down to 232, which makes (132, 200) a
    // painted point.
    const { container, model } = await drawnChart(Type.COMBO, SERIES, [132, 200]);
    const state = () => [model.selectedSeriesIndex, container.querySelectorAll('#laserAdornment').length];
    await hand.tap(container);
    await expect.poll(state).toEqual([1, 1]);
    await hand.tap(container);
    await expect.poll(state).toEqual([0, 0]);
  });

  test('a pie follows the finger without being drawn again, and settles on the wedge under the pointer', async () => {
    const hand = useHand(kind);
    const { model, view } = await drawnChart(Type.PIE, [[1, 1, 1, 1]], [132, 100]);
    await hand.press({ x: 132, y: 52 });
    await hand.move({ x: 20 });
    // Set after the drag has begun, so drawing caused by the press or the first move is not
    // counted.
    const fill = vi.spyOn(CanvasRenderingContext2D.prototype, 'fill');
    await hand.move({ x: 60, y: 70 });
    // The finger went from straight above the centre to 80 right and 10 above it. The wheel has
    // turned by the same angle, about 1.45 radians clockwise.
    await expect.poll(() => view.chartLayer.pieController?.currentPointerAt).toBeCloseTo(Math.atan2(80, 10), 1);
    expect(fill).not.toHaveBeenCalled();
    // A release straight out of a move could count as a fling and carry the wheel on; the pause
    // makes it settle where it is.
    await hand.rest();
    await hand.release();
    await expect.poll(() => view.chartLayer.plotLayer?.pie?.state).toBe(States.INACTIVE);
    // Each wedge spans a quarter turn. After some 83 degrees clockwise the first has left the
    // pointer and the last, index 3, has come under it.
    expect(model.selectedValueIndex).toBe(3);
  });

  test('a fling spins a pie', async () => {
    const hand = useHand(kind);
    const { view } = await drawnChart(Type.PIE, [[1, 1, 1, 1]], [132, 100]);
    await hand.fling({ x: 100, y: 52 }, { x: 80 });
    await expect.poll(() => view.chartLayer.plotLayer?.pie?.state).toBe(States.SPINNING);
  });
});

test('on clustered columns a drag highlights the column under it, and a tap does nothing', async () => {
  const hand = useHand();
  const { container, model, attribute } = await drawnChart(Type.COLUMN_CLUSTERED, SERIES, [120, 200]);
  // Ends at x 75, in the first of three groups and there in its right half, the second series.
  // That value is 100, so the highlight has the full plot height of 200.
  await hand.drag({ x: 200, y: 100 }, { x: -125 });
  await expect.poll(() => attribute('rectAdornment', 'height')).toBe('200');
  // The drag selected series 1 and value 0; the tap must leave both as they are.
  await hand.tap(container);
  expect([model.selectedSeriesIndex, model.selectedValueIndex, attribute('rectAdornment', 'opacity')]).toEqual([
    1,
    0,
    '0.5',
  ]);
});

test('the dot is placed once per frame, however often the selection changes', async () => {
  const hand = useHand();
  const { container, view, attribute } = await drawnChart(Type.LINE, SERIES);
  // The drag makes sure that the dot exists before its element is looked up and its attributes are
  // watched.
  await hand.drag({ x: 50, y: 100 }, { x: 100 });
  await expect.poll(() => attribute('laserAdornment', 'x')).toBe('132');
  const dot = container.querySelector('#pointAdornment');
  const written = vi.spyOn(SVGElement.prototype, 'setAttribute');
  const placings = () =>
    written.mock.calls.filter(([name], call) => name === 'cx' && written.mock.contexts[call] === dot);
  for (const index of [0, 1, 2]) view.setSelectedValueIndex(index);
  expect(placings()).toEqual([]);
  // Resolves in the next animation frame, after the callbacks that were requested before it. Three
  // selections have then led to one placing.
  await new Promise(requestAnimationFrame);
  expect(placings()).toHaveLength(1);
});

test('a chart whose selection is off takes no input', async () => {
  const hand = useHand();
  const { model, view } = await drawnChart(Type.LINE, SERIES);
  view.selectionEnabled = false;
  // Would end at x 220, next to the last point, so an unchanged index 0 shows that the drag was
  // ignored.
  await hand.drag({ x: 50, y: 100 }, { x: 170 });
  expect(model.selectedValueIndex).toBe(0);
});

test('a pie whose selection goes off under the finger still settles', async () => {
  const hand = useHand();
  const { view } = await drawnChart(Type.PIE, [[1, 1, 1, 1]], [132, 100]);
  const pie = view.chartLayer.plotLayer?.pie;
  await hand.press({ x: 132, y: 52 });
  await hand.move({ x: 20 });
  // Waits until the wheel has really turned, so that selection goes off in the middle of a drag.
  await expect.poll(() => pie?.controller.currentPointerAt).toBeGreaterThan(0);
  view.selectionEnabled = false;
  await hand.release();
  await expect.poll(() => pie?.state).toBe(States.INACTIVE);
  // The wheel must not stay where the finger left it, even though the release comes after input
  // was switched off.
  expect(pie?.controller.currentPointerAt).toBe(0);
});
