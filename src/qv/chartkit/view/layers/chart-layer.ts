import type { TQChartType } from 'qv/chartkit/data/tq-chart-type';
import type { ChartModel } from 'qv/chartkit/model/chart-model';
import { ChartRenderingType } from 'qv/chartkit/model/chart-rendering-type';
import type { ChartProperties } from 'qv/chartkit/model/properties/chart-properties';
import type { TQAxisContext } from 'qv/chartkit/src/axes/tq-axis-context';
import type { TQContext } from 'qv/chartkit/src/charts/tq-context';
import type { ChartView } from 'qv/chartkit/view/chart-view';
import { ChartEventSource } from 'qv/chartkit/view/events/chart-event-source';
import { ChartViewEvents } from 'qv/chartkit/view/events/chart-view-events';
import { ChartLayerController } from 'qv/chartkit/view/layers/chart-layer-controller';
import type { PieChartController } from 'qv/chartkit/view/layers/pie-chart-controller';
import { PlotArea } from 'qv/chartkit/view/layers/plot-area';
import type { PlotLayer } from 'qv/chartkit/view/layers/plot-layer';
import { createPlotLayer, usesLaser } from 'qv/chartkit/view/layers/plot-layer-catalog';
import type { SelectionAdornmentLayer2 } from 'qv/chartkit/view/layers/selection/svg/selection-adornment-layer2';
import type { MotionEvent } from 'qv/events/motion-event';
import type { Rectangle } from 'qv/geom/rectangle';
import type { GestureDragEvent } from 'qv/gestures/gesture-drag-event';
import type { GestureFlingEvent } from 'qv/gestures/gesture-fling-event';

/** The CSS colour in which to mark the selection, or nothing for the default. */
export type SelectionColorCallback = (context: TQContext) => string | null | undefined;

const PRIMARY_BUTTON = 0;

/**
 * The drawing side of a chart view. It owns the plot layer for the model's chart type and rendering type, the overlays
 * that mark the selection and the controller that moves them. All of these reach the view and the model through it.
 */
export class ChartLayer extends ChartEventSource {
  readonly view: ChartView;
  readonly controller = new ChartLayerController({ chartLayer: this });
  /** The overlay that marks the selected value, if there is one. */
  selectionAdornmentLayers: SelectionAdornmentLayer2[] = [];
  /** The laser or crosshair, if there is one. */
  selectionLaserAdornmentLayers: SelectionAdornmentLayer2[] = [];

  private layer: PlotLayer | null = null;
  private chosenFor: { chartType: TQChartType; renderingType: ChartRenderingType } | null = null;
  private isPressed = false;

  constructor({ view }: { view: ChartView }) {
    super();
    this.view = view;
    this.controller.isLaserEnabled = true;
  }

  get el(): HTMLElement | null {
    return this.view.el;
  }

  get boundingRect(): Rectangle | null {
    return this.view.boundingRect;
  }

  get offsetBoundingRect(): Rectangle | null {
    return this.view.offsetBoundingRect;
  }

  get paddedBoundingRect(): Rectangle | null {
    return this.boundingRect && this.view.paddedBoundingRect;
  }

  /** Null while the padding leaves no room to plot in. */
  get plotArea(): PlotArea | null {
    const rect = this.paddedBoundingRect;
    return rect && rect.width > 0 && rect.height > 0 ? new PlotArea(rect) : null;
  }

  get chartModel(): ChartModel | null {
    return this.view.chartModel;
  }

  get chartContext(): TQContext | null {
    return this.chartModel?.chartContext ?? null;
  }

  get chartProperties(): ChartProperties | null {
    return this.chartModel?.chartProperties ?? null;
  }

  get categoryAxisContext(): TQAxisContext | null {
    return this.chartModel?.categoryAxisContext ?? null;
  }

  get valueAxisContext(): TQAxisContext | null {
    return this.chartModel?.valueAxisContext ?? null;
  }

  /** What turns the wheel, while the chart is a pie. */
  get pieController(): PieChartController | null {
    return this.layer?.pie?.controller ?? null;
  }

  get plotLayer(): PlotLayer | null {
    return this.layer;
  }

  /** Replaces the plot layer, until the chart type or the rendering type next changes. */
  set plotLayer(layer: PlotLayer | null) {
    this.layer?.destruct();
    this.layer = layer;
    if (!layer) return;
    this.relay(layer, ChartViewEvents.DATA_RENDERED);
    layer.onLayoutChanged();
  }

  /** Chooses the plot layer, unless the one for the model's chart type and rendering type is already in place. */
  update(): void {
    const chartType = this.chartModel?.chartType;
    const renderingType = this.chartProperties?.chartRenderingType;
    if (chartType == null || !renderingType || !this.view.container) return;
    if (chartType !== this.chosenFor?.chartType) this.removeOverlays();
    else if (renderingType === this.chosenFor.renderingType) return;

    this.chosenFor = { chartType, renderingType };
    if (renderingType === ChartRenderingType.STATIC) this.controller.isLaserEnabled = usesLaser(chartType);
    this.plotLayer = createPlotLayer({ chartLayer: this, chartType }, renderingType);
    if (!this.layer) console.warn('ChartLayer: update(): The chart type specified is not supported.');
  }

  invalidCachedData(): void {
    this.layer?.invalidCachedData();
  }

  render(): void {
    this.layer?.render();
  }

  renderImmediate(): void {
    this.layer?.renderImmediate();
  }

  updateAxis(): void {
    this.layer?.updateAxis();
  }

  updateAdornment(): void {
    if (this.view.selectionEnabled) this.layer?.updateAdornment();
  }

  updateLabel(): void {
    this.layer?.updateLabel();
  }

  clear(): void {
    this.layer?.clear();
  }

  onLayoutChanged(): void {
    this.layer?.onLayoutChanged();
    this.controller.onLayoutChanged();
    for (const overlay of [...this.selectionAdornmentLayers, ...this.selectionLaserAdornmentLayers])
      overlay.onLayoutChanged();
  }

  setSelectedValueIndex(valueIndex: number): void {
    if (this.view.selectionEnabled) this.controller.setSelectedValueIndex(valueIndex);
  }

  selectIndexInSeries(valueIndex: number, seriesIndex: number): void {
    if (this.view.selectionEnabled) this.controller.selectIndexInSeries(valueIndex, seriesIndex);
  }

  /** Marks the selected value again. Under a finger, the next step of the drag does that. */
  restoreSelection(): void {
    if (!this.isPressed && this.chartContext) this.setSelectedValueIndex(this.chartContext.selectedValueIndex);
  }

  removeSelectionOverlay(): void {
    for (const overlay of this.selectionAdornmentLayers.splice(0)) overlay.destruct();
  }

  removeLaserOverlay(): void {
    for (const overlay of this.selectionLaserAdornmentLayers.splice(0)) overlay.destruct();
  }

  /** Accepts a finger or the primary mouse button. */
  onMouseDown(event: MotionEvent): void {
    const input = event.systemEvent;
    if (!input || !(input.touches || input.button === PRIMARY_BUTTON)) return;
    this.trigger(ChartViewEvents.MOUSE_DOWN, event);
    this.controller.onMouseDown(event);
    this.isPressed = true;
    if (input.cancelable) input.preventDefault();
  }

  onMouseUp(event: MotionEvent): void {
    if (!this.isPressed) return;
    this.trigger(ChartViewEvents.MOUSE_UP, event);
    this.controller.onMouseUp();
    this.isPressed = Boolean(event.systemEvent?.touches?.length);
  }

  onDrag(event: GestureDragEvent): void {
    this.trigger(ChartViewEvents.DRAG, event);
    this.controller.onDrag(event);
  }

  onFling(event: GestureFlingEvent): void {
    this.trigger(ChartViewEvents.FLING, event);
  }

  onTap(): void {
    this.controller.onTap();
  }

  /** A touch that the system takes away ends like a release, so that a pie does not stay between two wedges. */
  onTouchCancel(event: MotionEvent): void {
    this.onMouseUp(event);
  }

  /** Ends a press whose release will not be heard, because the input is being taken down. */
  abandonPress(): void {
    if (this.isPressed) this.pieController?.onMouseUp();
    this.isPressed = false;
  }

  /** Removes all that is drawn. The next `update` starts again. */
  destruct(): void {
    this.plotLayer = null;
    this.chosenFor = null;
    this.removeOverlays();
  }

  removeOverlays(): void {
    this.removeSelectionOverlay();
    this.removeLaserOverlay();
  }
}
