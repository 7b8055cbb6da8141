/*
 * Covers the comparison bar in two layers: plain functions for scale, bar, bands and labels, and
 * then the mounted view moving through animation frames. `mount` lets 30 frames pass before it
 * hands out the view, so a test begins from a settled picture; after a change, frames have to run
 * again before positions are final. The view is 225 long, which makes a scale of 0 to 112.5
 * exactly two pixels per unit.
 */
import type { ComparisonRecord } from 'platform/engine-protocol/configuration';
import { ComparisonBarView } from 'qv/chartkit/view/comparison/comparison-bar-view';
import { readableScale } from 'qv/chartkit/view/comparison/comparison-scale';
import { dataBarStretch } from 'qv/chartkit/view/comparison/data-bar-view';
import { bandStretches } from 'qv/chartkit/view/comparison/threshold-bar-plot-view';
import { thinOutLabels } from 'qv/chartkit/view/comparison/threshold-marks';
import { AlertType } from 'qv/data/alert-type';
import { ComparisonData } from 'qv/data/comparison-data';
import { frames, useFrames } from 'support/frames';
import { mountRenderer, ScenePointer } from 'support/scene';
import { describe, expect, onTestFinished, test, vi } from 'vitest';

describe('arithmetic', () => {
  // At a target of 100 the outer threshold gets an eighth of the span as room: 100 + 100 / 8 is
  // 112.5, and a value of 103 gives 100 + 103 / 8. A value of 120 lies beyond that and ends the
  // scale itself. Figures close together drop the zero, so 1000 to 1010 is widened by 1.25 on both
  // sides.
  test.each([
    { value: 70, target: 100, thresholds: [100, 80], min: 0, max: 112.5 },
    { value: 1000, target: 1010, thresholds: [1010, 1005], min: 998.75, max: 1011.25 },
    { value: 55, target: 80, thresholds: [], min: 0, max: 80 },
    { value: 0, target: 0, thresholds: [0, 0], min: -1.25, max: 1.25 },
    { value: 103, target: 100, thresholds: [100], min: 0, max: 112.875 },
    { value: 120, target: 100, thresholds: [100], min: 0, max: 120 },
    { value: -3.3, target: -5, thresholds: [-5], min: -5.625, max: 0 },
    { value: -3.3, target: -5, thresholds: [-5, -5.5], min: -5.577, max: 0 },
    { value: -7, target: -5, thresholds: [-5, -5.5], min: -7, max: 0 },
    { value: 40, target: 5, thresholds: [5, 4.5], min: 0, max: 40 },
    { value: 2, target: 3, thresholds: [3, 2.7], min: 0, max: 3.042 },
  ])('$value against $target with thresholds $thresholds is shown from $min to $max', ({ min, max, ...figures }) => {
    const { extrema } = readableScale({ ...figures, isMiddleGood: false });
    expect([extrema.min, extrema.max]).toEqual([expect.closeTo(min), expect.closeTo(max)]);
  });

  test('the scale never cuts off a figure', () => {
    for (let value = 900; value <= 1100; value++) {
      const { extrema } = readableScale({ value, target: 1000, thresholds: [1000, 990], isMiddleGood: false });
      expect(extrema.min).toBeLessThanOrEqual(Math.min(value, 990));
      expect(extrema.max).toBeGreaterThanOrEqual(Math.max(value, 1000));
    }
  });

  // On 200 pixels, -100 to 100 is one pixel per unit, so 50 from the baseline starts at 100. A
  // baseline off the scale moves to the nearer end: 70 on 20 to 120 fills 0 to 100. A bar shorter
  // than a pixel becomes one pixel long, centred on the baseline or pushed inside to 199.
  test.each([
    { distance: 50, baseline: 0, min: -100, max: 100, start: 100, length: 50 },
    { distance: -50, baseline: 0, min: -100, max: 100, start: 50, length: 50 },
    { distance: 70, baseline: 0, min: 20, max: 120, start: 0, length: 100 },
    { distance: -70, baseline: 0, min: -120, max: -20, start: 100, length: 100 },
    { distance: -10, baseline: -100, min: -110, max: -90, start: 0, length: 100 },
    { distance: 0, baseline: 0, min: -100, max: 100, start: 99.5, length: 1 },
    { distance: 0, baseline: 0, min: -100, max: 0, start: 199, length: 1 },
    { distance: 0.1, baseline: 0, min: -100, max: 0.1, start: 199, length: 1 },
  ])('a bar of $distance from $baseline on $min to $max', ({ distance, baseline, min, max, ...stretch }) => {
    expect(dataBarStretch(distance, baseline, { min, max }, 200)).toMatchObject(stretch);
  });

  // Each band but the last gives up one unit at its end as a gap, so 0 to 0.3 of 100 is 29 long. A
  // band of only 0.5 cannot spare that: it keeps its length, and the next one begins one unit
  // later, at 1.5.
  test.each([
    { positions: [0, 0.3, 0.7, 1], bands: [0, 29, 30, 39, 70, 30] },
    { positions: [0, 0.005, 1], bands: [0, 0.5, 1.5, 98.5] },
  ])('bands between $positions', ({ positions, bands }) => {
    expect(bandStretches(positions, 100, 1, 1).flatMap(({ start, length }) => [start, length])).toEqual(bands);
  });

  // Each label is 20 long. The middle one wins over the first; `keepUpper` decides between the
  // middle and the last. At 50 and 71 the labels are one unit apart, which is still too close.
  test.each([
    { starts: [0, 10, 80], keepUpper: false, visible: [false, true, true] },
    { starts: [0, 70, 80], keepUpper: false, visible: [true, true, false] },
    { starts: [0, 70, 80], keepUpper: true, visible: [true, false, true] },
    { starts: [0, 50, 71], keepUpper: false, visible: [true, true, false] },
  ])('of labels at $starts, $visible stay', ({ starts, keepUpper, visible }) => {
    const labels = starts.map((start) => ({ start, length: 20 }));
    expect(thinOutLabels(labels, keepUpper)).toEqual(visible);
  });
});

describe('the view', () => {
  useFrames();
  const SETTLED = 30;

  function dataOf(value: number, target: number, method: ComparisonRecord['valueEvaluationMethod'] = 'UP_IS_GOOD') {
    const data = new ComparisonData();
    // Thresholds are differences from the target, so 0 and -20 lie at 100 and 80 for a target of
    // 100.
    const thresholdValues = method === 'UP_IS_GOOD' ? [0, -20] : [30, 15];
    data.comparison = { comparisonMethod: 'DIFFERENCE', valueEvaluationMethod: method, thresholdValues };
    const field = { id: '', name: '', type: 'NUMBER', dataType: 'NUMBER' } as const;
    data.data = { fields: [value, target].map((figure) => ({ ...field, values: [figure] })) };
    return data;
  }

  function mount(comparisonData: ComparisonData, settings: Partial<ComparisonBarView> = {}) {
    const renderer = mountRenderer();
    const view = new ComparisonBarView({ renderer });
    Object.assign(view, { width: 225, height: 64, comparisonData }, settings);
    renderer.addChild(view.displayObject);
    onTestFinished(() => void view.destroy());
    frames(SETTLED);
    const bar = view.dataBar.displayObject.children[0].pixiView;
    return { view, bar, bands: view.thresholdBar.thresholdBarGraphics?.displayObject.children, renderer };
  }

  test('shows the bar in its alert colour, the target and three bands, lying or standing', () => {
    const { view, bar, bands } = mount(dataOf(70, 100));
    // 70 on 0 to 112.5 across 225 pixels is 140. Upright, the bar grows from the bottom, so it
    // starts at 225 - 140 = 85.
    expect(bar).toMatchObject({ x: 0, width: 140, height: 12, backgroundColor: AlertType.BAD_COLOR });
    expect(view.targetLine).toMatchObject({ x: 199, visible: true });
    expect(bands).toHaveLength(3);

    Object.assign(view, { orientation: 'portrait', width: 64, height: 225 });
    frames(SETTLED);
    expect(bar).toMatchObject({ y: 85, width: 12, height: 140 });
    expect(view.targetLine).toMatchObject({ x: 57, y: 24 });
  });

  test('around a good middle there are five bands, and the bar grows from the target', () => {
    const { view, bar, bands } = mount(dataOf(110, 100, 'MIDDLE_IS_GOOD'));
    expect(bands).toHaveLength(5);
    expect(view.targetLine.visible).toBe(false);
    expect(bar?.x).toBe(Number(view.baseline.x) + 1);
  });

  test('a value that changes sign passes through the baseline', () => {
    const { view, bar } = mount(dataOf(30, 10));
    view.comparisonData = dataOf(-30, 10);
    // The width is sampled after every step, and its minimum of 1 shows that the bar shrinks to
    // its least length at the baseline before it grows to the other side.
    const widths = Array.from({ length: SETTLED }, () => {
      frames();
      return Number(bar?.width);
    });
    expect(Math.min(...widths)).toBe(1);
    expect(Number(bar?.x) + Number(bar?.width)).toBeCloseTo(Number(view.baseline.x) + 1);
  });

  test('holding the bands zooms to the data until release, and a short touch changes nothing', () => {
    const { view, renderer } = mount(dataOf(70, 100));
    const finger = new ScenePointer(renderer, 1);
    finger.press(100, 34).release();
    frames(SETTLED);
    expect(view.extrema.min).toBe(0);

    finger.press(100, 34);
    frames(SETTLED);
    expect(view.extrema).toMatchObject({ min: 70, max: 100 });
    finger.hover(300, 300).release();
    frames(SETTLED);
    expect(view.extrema).toMatchObject({ min: 0, max: 112.5 });
  });

  test('the surroundings hear a tap on the bands, but not the end of a hold', () => {
    const { view, renderer } = mount(dataOf(70, 100));
    const onTap = vi.fn();
    view.displayObject.eventMode = 'static';
    view.displayObject.on('tap', onTap);
    const finger = new ScenePointer(renderer, 1);
    // The middle press lasts 30 frames and counts as a hold, so three presses give two taps.
    for (const heldFrames of [1, SETTLED, 1]) {
      finger.press(100, 34);
      frames(heldFrames);
      finger.release();
    }
    expect(onTap).toHaveBeenCalledTimes(2);
  });

  test('completion is reported once after changes in quick succession, and not after the end', () => {
    const { view } = mount(dataOf(70, 100));
    const onComplete = vi.fn();
    view.on(ComparisonBarView.RENDER_COMPLETE, onComplete);
    view.comparisonData = dataOf(80, 100);
    // After 15 frames, half of what settles the view, the next value takes over, so the two
    // changes end in one report. The third is cut short by `destroy`, which runs again when the
    // test finishes and so has to bear a second call.
    frames(15);
    view.comparisonData = dataOf(90, 100);
    frames(60);
    view.comparisonData = dataOf(95, 100);
    frames(15);
    view.destroy();
    frames(60);
    expect(onComplete).toHaveBeenCalledOnce();
  });
});
