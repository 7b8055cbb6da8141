/*
 * Draws charts and compares what reaches the canvases, the SVG adornments and the container with
 * what the data calls for. A test mounts a chart, changes its model or view, moves vitest's clock
 * forward, and then reads single pixels, element attributes or the text handed to the canvas. The
 * expected coordinates rest on a chart 264 pixels square whose plot runs from 32 to 232 both ways,
 * so the middle of the scale lies at 132. Redraws wait on timers, so pixels are read after the
 * clock has been moved.
 */
import { TQChartType as Type } from 'qv/chartkit/data/tq-chart-type';
import { ChartRenderingType as Rendering } from 'qv/chartkit/model/chart-rendering-type';
import { ChartViewEvents } from 'qv/chartkit/view/events/chart-view-events';
import { LineChartPlotter } from 'qv/chartkit/view/layers/plot/line-chart-plotter';
import { WaveDancingPlotLayer } from 'qv/chartkit/view/layers/wave-dancing-plot-layer';
import { PiePlotLayerStates as States } from 'qv/chartkit/view/states/pie-plot-layer-states';
import { loadChartStyleSheet, mountChart } from 'support/classic-chart';
import { frames, useFrames } from 'support/frames';
import { beforeAll, describe, expect, test, vi } from 'vitest';

const ORANGE = [255, 145, 0, 255];
const RED = [255, 0, 54, 255];
/**
 * Alpha 0 is what sets an unpainted point apart from black paint, which reads [0, 0, 0, 255].
 */
const NOTHING = [0, 0, 0, 0];

// Chart colours are read from the style sheet, so it has to be in the page before the first chart
// is drawn.
beforeAll(loadChartStyleSheet);
useFrames();

/**
 * Runs the timers that mounting leaves pending, so the caller starts from a finished first
 * picture. A test that must set properties before that picture calls mountChart itself.
 */
function drawnChart(...chart: Parameters<typeof mountChart>) {
  const mounted = mountChart(...chart);
  vi.runAllTimers();
  return mounted;
}

describe('a static chart', () => {
  test('dims the series that are not selected, except on clustered columns', () => {
    const stacked = drawnChart(Type.COLUMN_STACKED, [[50], [50]]);
    // Each series fills half of the one column: the first from 232 up to 132, the second above it.
    // The second is not selected, and its alpha of 85 is a third of 255.
    expect([stacked.pixel(132, 200), stacked.pixel(132, 60)[3]]).toEqual([ORANGE, 85]);
    // The zero leaves the left half of the cluster empty, so x 200 falls in the second series'
    // column, which keeps its full colour although it is not selected.
    expect(drawnChart(Type.COLUMN_CLUSTERED, [[0], [100]]).pixel(200, 132)).toEqual(RED);
  });

  test('drops an area to the baseline at a missing value', () => {
    const { pixel } = drawnChart(Type.AREA, [[100, 100, null, 100, 100]]);
    // Five values stand 50 pixels apart, from 32 to 232, which puts the missing one at exactly
    // 132. The points at 50 and 210 lie between two present values.
    expect([50, 132, 210].map((x) => pixel(x, 132)[3] > 0)).toEqual([true, false, true]);
  });

  test("shows a waterfall's first step, though the axis begins where it ends", () => {
    const { model, pixel } = drawnChart(Type.WATERFALL, [[100, 50, 50]]);
    // The first step ends at 100, where the axis starts, so its true height is zero. A sliver just
    // above the baseline at 232 keeps it visible: there is paint at 231 and none at 229.
    expect([model.valueAxisContext?.plotMinimum, pixel(50, 231)[0], pixel(50, 229)]).toEqual([100, ORANGE[0], NOTHING]);
  });

  test('marks a bubble with a highlight and a crosshair, whatever the chart was before', () => {
    // The chart starts as columns and is then changed in place, so the adornments of a bubble
    // chart have to be put in by the change of type.
    const { container, model, view, pixel } = drawnChart(Type.COLUMN_STACKED, [[1]]);
    model.chartType = Type.BUBBLE;
    model.data = [
      [
        [1, 1, 10],
        [5, 9, 90],
      ],
    ];
    vi.runAllTimers();
    view.setSelectedValueIndex(1);
    vi.runAllTimers();
    // Rounds down so that the crosshair and the circle's centre can be compared although their
    // attributes may differ by a fraction of a pixel.
    const read = (selector: string, name: string) =>
      Math.floor(Number(container.querySelector(selector)?.getAttribute(name)));
    const [x, y, radius] = ['cx', 'cy', 'r'].map((name) => read('#ellipseAdornment', name));
    expect([read('#laserAdornment', 'x'), read('#laserAdornment + rect', 'y')]).toEqual([x, y]);
    // Ties the SVG highlight to the canvas: two pixels inside its radius the bubble is painted,
    // three pixels outside there is nothing.
    expect([radius - 2, radius + 3].map((reach) => pixel(x - reach, y)[3] > 0)).toEqual([true, false]);
  });

  test('colours a compare bar by its alert level and marks the target', () => {
    // Mounted without running the timers, because the fixed scale and the alert function must be
    // in place before the first drawing.
    const { model, pixel } = mountChart(Type.BAR_COMPARE, [[50, 75]]);
    Object.assign(model.chartContext ?? {}, { explicitMinimumValue: 0, explicitMaximumValue: 100 });
    Object.assign(model.chartProperties?.seriesProperties?.[0] ?? {}, { alertFunction: () => 'fair' });
    vi.runAllTimers();
    // On a scale of 0 to 100 the value 50 ends at x 132 and the target 75 stands at 182. So 100 is
    // inside the bar, 150 in the gap between, and 182 on the black mark.
    expect([100, 150, 182].map((x) => pixel(x, 132))).toEqual([[229, 176, 16, 255], NOTHING, [0, 0, 0, 255]]);
  });

  test("labels the selected series' axis, on its own side", () => {
    const { model, container } = drawnChart(Type.LINE, [
      [0, 100],
      [0, 10],
    ]);
    const [, second] = model.chartProperties?.seriesProperties ?? [];
    const texts: string[] = [];
    // Needs a plain function, since an arrow function would not receive the context as its own
    // this.
    vi.spyOn(CanvasRenderingContext2D.prototype, 'fillText').mockImplementation(function (
      this: CanvasRenderingContext2D,
      text,
    ) {
      // Keeps the text that is written on this chart's canvases to the right of the plot. The
      // transform's e is the horizontal offset in device pixels, hence the factor on 232.
      if (container.contains(this.canvas) && this.getTransform().e > 232 * devicePixelRatio) texts.push(text);
    });
    // Moves the second series to the other value axis. Its values end at 10, so labels of 0, 5 and
    // 10 prove that its scale is shown, not the one of the first series, which reaches 100.
    second.affinity = 1;
    second.isSelected = true;
    vi.runAllTimers();
    expect(texts).toEqual(['0', '5', '10']);
  });

  test('writes the numbers of both scales whole, though their words leave them little room', () => {
    const { model } = drawnChart(Type.SCATTER, []);
    const { valueAxisProperties = [], categoryAxisProperties = [] } = model.cartesianProperties ?? {};
    const tickLabelFunction = (value: number) => `durchschnittlich ${value} €`;
    // The chart is mounted empty so that the axis properties exist and can take the long formatter
    // before any number is written.
    for (const axis of [...valueAxisProperties, ...categoryAxisProperties])
      Object.assign(axis.labelProperties ?? {}, { tickLabelFunction });
    const write = vi.spyOn(CanvasRenderingContext2D.prototype, 'fillText');
    model.data = [
      [
        [10, 100],
        [50, 900],
      ],
    ];
    vi.runAllTimers();
    const texts = write.mock.calls.map(([text]) => text);
    // The value axis is written first, then the category axis. A shortened text would fail the
    // comparison, since the full wording is expected.
    expect(texts).toEqual([0, 500, 1000, 0, 40, 80].map((value) => `durchschnittlich ${value} €`));
  });

  test('is sharp on a dense screen, and keeps its picture through a resize until one redraw', () => {
    vi.spyOn(window, 'devicePixelRatio', 'get').mockReturnValue(2);
    const { container, view, pixel } = drawnChart(Type.COLUMN_STACKED, [[100]]);
    container.style.width = '400px';
    view.layout();
    // One millisecond short of the redraw. The canvas already has its new buffer, 400 by 264 at
    // two device pixels each, but the old picture is still on it, ending at 232.
    vi.advanceTimersByTime(99);
    expect(container.querySelector('canvas')).toMatchObject({ width: 800, height: 528 });
    expect([pixel(230, 132), pixel(234, 132)]).toEqual([ORANGE, NOTHING]);
    vi.advanceTimersByTime(1);
    // At 100 milliseconds the chart is drawn for the new width, so the column now reaches past
    // 360.
    expect(pixel(360, 132)).toEqual(ORANGE);
  });

  test('leaves nothing of one type behind for the next, and nothing at all when it goes', () => {
    const { container, model, view } = drawnChart(Type.LINE, [[1, 2]]);
    expect(container.querySelector('#laserAdornment')).not.toBeNull();
    model.chartType = Type.PIE;
    // Read without running the timers: the change of type replaces the elements at once, and the
    // SVG with the laser is gone.
    expect([...container.querySelectorAll('canvas, svg')].map(({ id }) => id)).toEqual([
      'animation-layer-canvas',
      'static-layer-canvas',
    ]);
    view.destruct();
    // A timer left pending would later call into a chart that no longer has its elements.
    expect([container.childElementCount, vi.getTimerCount()]).toEqual([0, 0]);
  });
});

describe('new data', () => {
  test('dances set by set, and is reported once at the end', () => {
    const { model, view, pixel } = drawnChart(Type.COLUMN_STACKED, [[100, 100]], Rendering.DANCING);
    const rendered = vi.fn();
    view.chartLayer.on(ChartViewEvents.DATA_RENDERED, rendered);
    model.data = [[0, 100]];
    model.data = [[100, 100, 100]];

    frames(7);
    // The first column is falling from 100 to 0 and its top is somewhere between y 100 and 170.
    // The one set still queued shows that the second waits for the first dance to end.
    expect([pixel(60, 100), pixel(60, 170), model.dataQueue.length]).toEqual([NOTHING, ORANGE, 1]);
    frames(15);
    // After 22 frames the first set is done and the second is still moving, so nothing has been
    // reported; the report comes by frame 30.
    expect(rendered).not.toHaveBeenCalled();
    frames(8);
    expect(rendered).toHaveBeenCalledOnce();
    // x 132 is the border between two columns but the middle of the second of three, so paint
    // there belongs to the last set.
    expect([pixel(132, 40), vi.getTimerCount()]).toEqual([ORANGE, 0]);
  });

  test.each([Type.LINE, Type.AREA, Type.COMBO, Type.WATERFALL, Type.PIE, Type.BAR_COMPARE])(
    'ends a dance of type %d on the picture that it would have had from the start',
    (type) => {
      const picture = ({ container }: { container: HTMLElement }) => container.querySelector('canvas')?.toDataURL();
      const data = [
        [40, 10, null, 30],
        [5, 25],
      ];
      const danced = drawnChart(type, [[10, 10]], Rendering.DANCING);
      danced.model.data = [[7, 1, 4]];
      frames(4);
      // Arrives four frames into the previous dance. The set also holds a missing value and a
      // shorter second series, so points have to appear, vanish and go without a counterpart.
      danced.model.data = data;
      vi.runAllTimers();
      // Brings a pie's wheel to its centred position before the pictures are compared; without a
      // pie controller the call is skipped.
      danced.view.chartLayer.pieController?.recenter();
      expect(picture(danced)).toBe(picture(drawnChart(type, data, Rendering.DANCING)));
    },
  );

  test('cross-fades on a second canvas', () => {
    const { container, model, pixel } = drawnChart(Type.COLUMN_STACKED, [[100, 0]], Rendering.FADE_TRANSITION);
    const canvases = [...container.querySelectorAll('canvas')];
    // The canvas in front is the one whose inline opacity is 1, and the two swap roles with new
    // data. The index must therefore be taken again after the change.
    const shown = () => canvases.findIndex(({ style }) => style.opacity === '1');
    const before = shown();
    model.data = [[0, 100]];
    vi.runAllTimers();
    // The old canvas keeps its first column while the other one holds the new picture, whose
    // column stands in the right half.
    expect([pixel(60, 132, before), pixel(60, 132, shown()), pixel(200, 132, shown())]).toEqual([
      ORANGE,
      NOTHING,
      ORANGE,
    ]);
    expect(canvases[0].style.transitionDuration).toBe('0.5s');
  });

  test('runs as a wave while the other series cross-fade', () => {
    class LineWave extends WaveDancingPlotLayer {
      /**
       * A wave layer takes its drawing from its plotters, so this one is given the line plotter.
       */
      protected override readonly chartPlotters = [new LineChartPlotter({ plotLayer: this })];
    }
    const { container, model, view, pixel } = drawnChart(
      Type.LINE,
      [
        [0, 0, 0],
        [0, 50, 100],
      ],
      Rendering.WAVE,
    );
    view.chartLayer.plotLayer = new LineWave({ chartLayer: view.chartLayer });
    model.data = [
      [100, 100, 100],
      [100, 50, 0],
    ];
    vi.advanceTimersByTime(2100);
    // Takes the computed opacity, because the inline style does not show a value that is part-way
    // through a transition.
    const opacities = [...container.querySelectorAll('canvas')].map((canvas) =>
      Number(getComputedStyle(canvas).opacity),
    );
    // Two canvases are half-way through their cross-fade while the third, fully opaque, carries
    // the wave.
    expect(opacities).toEqual([expect.closeTo(0.5, 1), expect.closeTo(0.5, 1), 1]);
    // The selected line climbs from 0 to 100 point by point. At x 200, near its right end, it
    // still lies on the baseline.
    expect([pixel(200, 32, 2), pixel(200, 231, 2)]).toEqual([NOTHING, ORANGE]);
    vi.runAllTimers();
    expect([container.querySelectorAll('canvas').length, pixel(200, 32)]).toEqual([1, ORANGE]);
  });
});

describe('a pie', () => {
  // The top of the rim, 100 pixels above the centre at (132, 132), so a sideways speed there is
  // purely a turn.
  const TOP = { x: 132, y: 32 };

  function drawnPie() {
    // The missing and the zero value take up no angle but keep their indices. The wedges are a
    // quarter for index 0, a quarter for 3 and a half for 4.
    const chart = drawnChart(Type.PIE, [[1, null, 0, 1, 2]]);
    const pie = chart.view.chartLayer.plotLayer?.pie;
    if (!pie) throw new Error('The chart is no pie.');
    return { ...chart, pie };
  }

  test('spins without being drawn, and swings onto the wedge that it then selects', () => {
    const { model, pie, pixel } = drawnPie();
    const fill = vi.spyOn(CanvasRenderingContext2D.prototype, 'fill');
    // 5 radians a second run down over 1.25 radians, from the middle of the first quarter into the second.
    pie.spin(TOP, -500, 0);
    vi.advanceTimersByTime(450);
    // The run-down takes half a second, so at 450 milliseconds the wheel still turns, and no wedge
    // has been filled again since the fling.
    expect([pie.state, fill.mock.calls.length]).toEqual([States.SPINNING, 0]);
    vi.runAllTimers();
    // The turn ends in the second quarter, which is index 3 in the data. A pointer angle of 0
    // means that the chosen wedge is centred.
    expect([pie.state, pie.controller.currentPointerAt, model.selectedValueIndex]).toEqual([States.INACTIVE, 0, 3]);
    expect(pixel(132, 70)).toEqual([0, 177, 212, 255]);
  });

  test('is kept going by a second fling, and stopped by a press that is held', () => {
    const { pie } = drawnPie();
    pie.spin(TOP, 500, 0);
    vi.advanceTimersByTime(300);
    // Almost no speed of its own: the first fling would have ended after 500 milliseconds, so what
    // still turns at 1000 is due to the boost.
    pie.spin(TOP, 1, 0);
    vi.advanceTimersByTime(700);
    expect(pie.state).toBe(States.SPINNING);
    pie.controller.onMouseDown();
    vi.advanceTimersByTime(100);
    // No timer may remain while the wheel is held, or it would go on turning under the finger.
    expect([pie.state, vi.getTimerCount()]).toEqual([States.PRESSED, 0]);
  });

  test('centres the first wedge when new data lacks the selected one', () => {
    const { model, pie, pixel } = drawnPie();
    pie.controller._selectData(3);
    // Two values replace five, so the selected index 3 no longer exists and the selection falls
    // back to 0.
    model.data = [[1, 9]];
    vi.runAllTimers();
    expect([pie.controller.selectedDataIndex, pixel(132, 70)]).toEqual([0, ORANGE]);
  });
});
