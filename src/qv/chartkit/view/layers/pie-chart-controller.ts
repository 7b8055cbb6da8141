import { debounce } from 'es-toolkit';
import type { TQPieWedgeData } from 'qv/chartkit/data/tq-pie-wedge-data';
import type { ChartModel } from 'qv/chartkit/model/chart-model';
import { PiePlotLayerEvents } from 'qv/chartkit/view/events/pie-plot-layer-events';
import type { PiePlotLayer } from 'qv/chartkit/view/layers/pie-plot-layer';
import { PiePlotLayerStates } from 'qv/chartkit/view/states/pie-plot-layer-states';
import { MathUtils } from 'qv/chartkit/view/utils/chart-math-utils';
import { PointerLocator } from 'qv/chartkit/view/utils/pointer-locator';
import type { GestureDragEvent } from 'qv/gestures/gesture-drag-event';
import type { GestureFlingEvent } from 'qv/gestures/gesture-fling-event';

/** The index of the wedge that covers an angle, by bisection; -1 for none. A wedge without width covers nothing. */
function _searchSelectedDataIndex(wedges: readonly TQPieWedgeData[], angle: number): number {
  let low = 0;
  let high = wedges.length - 1;
  while (low <= high) {
    const middle = (low + high) >>> 1;
    if (!(angle < wedges[middle].endAngle)) low = middle + 1;
    else if (angle < wedges[middle].startAngle) high = middle - 1;
    else return middle;
  }
  return -1;
}

/**
 * Turns input on a pie into turns, spins and swings of its wheel, and makes the wedge under the pointer the chart's
 * selection. Its own indices count the wedges that have a value; the chart's count all of them.
 */
export class PieChartController {
  /** How long a press or a release waits to see whether it is part of a fling, in milliseconds. */
  static readonly MOUSE_DOWN_DELAY = 100;

  /** The wedge that was last centred under the pointer. */
  selectedDataIndex = 0;

  private pointerAngle = 0;
  /** The pointer angle at which the current drag took hold of the wheel. */
  private grabbedAt: number | null = null;
  private wedges: TQPieWedgeData[][] | undefined;
  private readonly pointer = new PointerLocator();
  private readonly stopSoon = debounce(() => this.plotLayer.stop(), PieChartController.MOUSE_DOWN_DELAY);
  private readonly settleSoon = debounce(() => {
    if (!this.isSpinning) this.settle();
  }, PieChartController.MOUSE_DOWN_DELAY);

  constructor(readonly plotLayer: PiePlotLayer) {
    plotLayer.on(PiePlotLayerEvents.POINTER_CHANGED, (_, angle) => this.onPlotLayerPointerChanged(angle));
    plotLayer.on(PiePlotLayerEvents.SPINNING_END, () => this.onPlotLayerSpinningEnd());
  }

  get chartModel(): ChartModel | null {
    return this.plotLayer.chartLayer.chartModel;
  }

  /** The wedges of the first series that have a value. */
  get data(): readonly TQPieWedgeData[] | undefined {
    return this.wedgesOf(0);
  }

  /** How far the wheel is turned clockwise from its centred wedge. */
  get currentPointerAt(): number {
    return this.pointerAngle;
  }

  /** Turns the wheel, but selects nothing until `_updateSelectedIndex`. */
  set currentPointerAt(angle: number) {
    if (!Number.isFinite(angle)) return;
    this.pointerAngle = angle;
    this.plotLayer.rotatePie(-angle);
  }

  onMouseDown(): void {
    this.pointer.measure(this.plotLayer.chartLayer.el);
    this.grabbedAt = null;
    this.settleSoon.cancel();
    if (this.isSpinning) this.stopSoon();
    else this.plotLayer.stop();
  }

  onMouseUp(): void {
    this.settleSoon();
  }

  /** A drag that began on the wheel keeps turning it outside. */
  onDrag(event: GestureDragEvent): void {
    const wheel = this.plotLayer.offsetPieArea;
    const [start, end] = [event.get_eventStart(), event.get_eventEnd()].map((input) => this.pointer.locate(input));
    if (this.isSpinning || !wheel.center || !wheel.contains(start)) return;
    const turned =
      MathUtils.imgCartesianToPolar(start, wheel.center).angle - MathUtils.imgCartesianToPolar(end, wheel.center).angle;
    this.grabbedAt ??= this.pointerAngle;
    this.currentPointerAt = this.grabbedAt + turned;
    this._updateSelectedIndex();
  }

  onFling(event: GestureFlingEvent): void {
    this.stopSoon.cancel();
    const start = this.pointer.locate(event.get_eventStart());
    if (this.plotLayer.offsetPieArea.contains(start))
      this.plotLayer.spin(start, event.get_velocityX(), event.get_velocityY());
  }

  onPlotLayerPointerChanged(counterClockwise: number): void {
    this.currentPointerAt = -counterClockwise;
    this._updateSelectedIndex();
  }

  onPlotLayerSpinningEnd(): void {
    this.settle();
  }

  invalidCachedData(): void {
    this.wedges = undefined;
  }

  updateAnchorLocation(): void {
    if (this.data) this._selectData(0);
    else console.warn('PieChartController: updateAnchorLocation: The data of the controller has not set up yet.');
  }

  /** Centres a wedge under the pointer: at once, or when the pie is first drawn if it has no data yet. */
  _selectData(index: number): void {
    this.selectedDataIndex = index;
    const wedge = this.data?.[index];
    if (!wedge) return;
    this.plotLayer.startAngularPosition = this.plotLayer.anchorLocation - wedge.midAngle;
    this.currentPointerAt = 0;
  }

  /** Centres the selected wedge again, or the first one if the data no longer has it. */
  recenter(): void {
    const { data, selectedDataIndex } = this;
    if (data) this._selectData(data[selectedDataIndex] ? selectedDataIndex : 0);
  }

  /** Makes the wedge under the pointer the chart's selection. */
  _updateSelectedIndex(): void {
    const pointed = this.findPointedWedge();
    const context = this.chartModel?.chartContext;
    if (!pointed || !context) return;
    context.selectedSeriesIndex = 0;
    context.selectedValueIndex = this._mapFilteredDataIndex(0, pointed.index);
  }

  /** The chart's index for one of the controller's; 0 when there is no such wedge. */
  _mapFilteredDataIndex(series: number, index: number): number {
    return this.wedgesOf(series)?.[index]?.index ?? 0;
  }

  destruct(): void {
    this.stopSoon.cancel();
    this.settleSoon.cancel();
  }

  private get isSpinning(): boolean {
    return this.plotLayer.state === PiePlotLayerStates.SPINNING;
  }

  private wedgesOf(series: number): TQPieWedgeData[] | undefined {
    this.wedges ??= this.chartModel?.chartContext?.pieWedgeData?.map((all) =>
      all.filter(({ value }) => !Number.isNaN(value)),
    );
    return this.wedges?.[series];
  }

  /** The wedge under the pointer, and how far its middle lies clockwise from it. */
  private findPointedWedge(): { index: number; offset: number } | null {
    const { data, plotLayer } = this;
    const angle = MathUtils.fmod(
      plotLayer.anchorLocation - plotLayer.startAngularPosition - this.pointerAngle,
      2 * Math.PI,
    );
    if (!data || Number.isNaN(angle)) return null;
    const index = _searchSelectedDataIndex(data, angle);
    if (index >= 0) return { index, offset: data[index].midAngle - angle };
    console.warn('Cannot locate the selected data index');
    return null;
  }

  /** Centres the wedge under the pointer, and swings there from what was on show. */
  private settle(): void {
    const { index, offset } = this.findPointedWedge() ?? { index: this.selectedDataIndex, offset: 0 };
    this._selectData(index);
    this.plotLayer.damp(offset);
  }
}
