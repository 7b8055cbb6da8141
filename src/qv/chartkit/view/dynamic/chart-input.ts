import type { IPointData } from 'pixi.js-legacy';
import type { ScenePointerEvent } from 'platform/scene/scene-pointer-event';
import type { DynamicChart } from 'qv/chartkit/view/dynamic/DynamicChart';
import { ChartType } from 'qv/chartkit/view/dynamic/definition/ChartType';
import { Gesture } from 'qv/chartkit/view/dynamic/selection/Gesture';
import { PixiGr } from 'qv/ui/pixi-gr';

/** A finger that wanders no further than this, in pixels, still taps. */
const TAP_SLOP = 4;

/** In these charts, a release selects even outside the plot frame. */
const SELECT_ON_ANY_RELEASE: readonly (ChartType | undefined)[] = [
  ChartType.Line,
  ChartType.Area,
  ChartType.Combo,
  ChartType.Scatter,
  ChartType.Bubble,
  ChartType.Pie,
];

interface Press {
  identifier: number;
  start: IPointData;
  /** False for a press in the margin. */
  selects: boolean;
  moved: boolean;
}

/** Hands the presses on a chart's plot to its selection handler. A press in the margin rescales while it lasts. */
export class ChartInput {
  private readonly recogniser = new PixiGr();
  private press?: Press;

  constructor(private readonly chart: DynamicChart) {
    for (const type of ['mousedown', 'touchstart'] as const) chart.on(type, (event) => this.onPress(event));
    for (const type of ['mousemove', 'touchmove'] as const) chart.on(type, (event) => this.onMove(event));
    for (const type of ['mouseup', 'mouseupoutside', 'touchend', 'touchendoutside'] as const) {
      chart.on(type, (event) => this.onRelease(event));
    }
    this.recogniser.on(PixiGr.EVENT_TAP, (_event, _record, release) => this.onTap(release));
  }

  /** Whether a press on the plot is under way. */
  get isSelecting(): boolean {
    return this.press?.selects ?? false;
  }

  destroy(): void {
    this.recogniser.destroy();
    this.press = undefined;
  }

  private onPress(event: ScenePointerEvent): void {
    if (!this.chart.selectionHandler) return;
    const start = this.pointOf(event);
    this.press = { identifier: event.identifier, start, selects: this.depthInPlot(start) >= 0, moved: false };
    this.recogniser.downEvent(event);
    this.chart.adjustedAxisRange = !this.press.selects;
    if (this.press.selects) this.select(start, Gesture.TouchDown);
  }

  private onMove(event: ScenePointerEvent): void {
    const { press } = this;
    if (press?.identifier !== event.identifier) return;
    const point = this.pointOf(event);
    press.moved ||= Math.hypot(point.x - press.start.x, point.y - press.start.y) > TAP_SLOP;
    // A finger may slide from the margin along the rescaled plot.
    press.selects ||= press.moved && event.type === 'touchmove';
    if (press.selects) this.select(point, Gesture.Drag);
  }

  private onRelease(event: ScenePointerEvent): void {
    if (this.press?.identifier !== event.identifier) return;
    if (!this.press.moved) this.recogniser.upEvent(event);
    this.recogniser.cancel();
    this.press = undefined;
    if (event.nativeEvent instanceof Event && event.nativeEvent.cancelable) event.nativeEvent.preventDefault();

    const { chart } = this;
    const point = this.pointOf(event);
    const selects = SELECT_ON_ANY_RELEASE.includes(chart.chartDef.chartType) || this.depthInPlot(point) > 0;
    // A cancelled touch ends nowhere, and only a pie needs to hear of that.
    const isCancelled = event.nativeEvent?.type === 'touchcancel' && chart.chartDef.chartType !== ChartType.Pie;
    if (selects && !isCancelled) this.select(point, Gesture.TouchUp);
    chart.adjustedAxisRange = false;
    chart.invalidate();
  }

  private onTap(event: ScenePointerEvent): void {
    const { chartType } = this.chart.chartDef;
    const point = this.pointOf(event);
    if (chartType === ChartType.DataBar) this.chart.toggleDataBarLabel();
    else if (chartType === ChartType.Pie || this.depthInPlot(point) > 0) this.select(point, Gesture.Tap);
  }

  private select(point: IPointData, gesture: Gesture): void {
    this.chart.selectionHandler?.updateSelectionWithTouches([{ ...point }], gesture);
  }

  private pointOf(event: ScenePointerEvent): IPointData {
    const { x, y } = event.getLocalPosition(this.chart);
    return { x, y };
  }

  /** The distance to the nearest edge of the plot frame; negative outside. */
  private depthInPlot({ x, y }: IPointData): number {
    const { _plotX, _plotY, _plotWidth, _plotHeight } = this.chart.transitionManager;
    return Math.min(x - _plotX, _plotX + _plotWidth - x, y - _plotY, _plotY + _plotHeight - y);
  }
}
