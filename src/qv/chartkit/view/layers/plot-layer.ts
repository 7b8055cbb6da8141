import { partition } from 'es-toolkit';
import type { TQChartType } from 'qv/chartkit/data/tq-chart-type';
import type { ChartModel } from 'qv/chartkit/model/chart-model';
import type { ChartProperties } from 'qv/chartkit/model/properties/chart-properties';
import type { LinearAxisProperties } from 'qv/chartkit/model/properties/linear-axis-properties';
import type { SeriesProperties } from 'qv/chartkit/model/properties/series-properties';
import type { TQContext } from 'qv/chartkit/src/charts/tq-context';
import type { Canvas2DContext } from 'qv/chartkit/view/context/canvas2D-context';
import { ChartEventSource } from 'qv/chartkit/view/events/chart-event-source';
import type { ChartLayer } from 'qv/chartkit/view/layers/chart-layer';
import type { PiePlotLayer } from 'qv/chartkit/view/layers/pie-plot-layer';
import { AdornmentPlotter } from 'qv/chartkit/view/layers/plot/adornment-plotter';
import { AxisPlotter } from 'qv/chartkit/view/layers/plot/axis-plotter';
import { LabelPlotter } from 'qv/chartkit/view/layers/plot/label-plotter';
import type { Rectangle } from 'qv/geom/rectangle';

export interface PlotLayerOptions {
  chartLayer: ChartLayer;
}

export type PlotLayerClass<Layer = PlotLayer> = new (options: PlotLayerOptions) => Layer;

/** Base of the layers that draw a chart. It keeps nothing of the chart, but asks its chart layer at every use. */
export abstract class PlotLayer extends ChartEventSource {
  /** How long a debounced redraw waits for further requests, in milliseconds. */
  static readonly REFRESH_TIME_THRESHOLD = 100;

  readonly chartLayer: ChartLayer;
  /** The wheel, in the layers that draw a pie. */
  readonly pie: PiePlotLayer | null = null;

  protected readonly axisPlotter = new AxisPlotter({ plotLayer: this });
  protected readonly labelPlotter = new LabelPlotter({ plotLayer: this });
  protected readonly adornmentPlotter = new AdornmentPlotter({ plotLayer: this });

  private isCommitting = false;

  constructor({ chartLayer }: PlotLayerOptions) {
    super();
    this.chartLayer = chartLayer;
  }

  /** The view's bounds; null while it has no extent. */
  get boundingRect(): Rectangle | null {
    const bounds = this.chartLayer.boundingRect;
    return bounds && bounds.width > 0 && bounds.height > 0 ? bounds : null;
  }

  get chartModel(): ChartModel | null {
    return this.chartLayer.chartModel;
  }

  get chartContext(): TQContext | null {
    return this.chartLayer.chartContext;
  }

  get chartProperties(): ChartProperties | null {
    return this.chartLayer.chartProperties;
  }

  get chartType(): TQChartType | null {
    return this.chartProperties?.chartType ?? null;
  }

  get seriesProperties(): readonly SeriesProperties[] {
    return this.chartProperties?.seriesProperties ?? [];
  }

  get categoryAxisProperties(): readonly LinearAxisProperties[] {
    return this.chartModel?.cartesianProperties?.categoryAxisProperties ?? [];
  }

  get valueAxisProperties(): readonly LinearAxisProperties[] {
    return this.chartModel?.cartesianProperties?.valueAxisProperties ?? [];
  }

  /** Sizes the canvases and asks for a redraw. Called right after construction, too. */
  abstract onLayoutChanged(): void;

  /** Asks for a redraw, after a change of the data. */
  render(): void {
    if (!this.isCommitting) this.requestRenderChartLayer();
  }

  renderImmediate(): void {}

  updateAxis(): void {}

  updateAdornment(): void {}

  updateLabel(): void {}

  clear(): void {}

  invalidCachedData(): void {
    this.pie?.invalidCachedData();
  }

  /** Takes the layer out of the page and cancels whatever it still meant to draw. */
  destruct(): void {
    this.pie?.destruct();
    this.destroy();
  }

  protected abstract requestRenderChartLayer(): void;

  protected get hasQueuedData(): boolean {
    return Boolean(this.chartModel?.dataQueue.length);
  }

  /** Commits the oldest queued data set. The model announces that as new data, which to this layer it is not. */
  protected commitQueuedData(): void {
    this.isCommitting = true;
    try {
      this.chartModel?.commitQueuedData();
    } finally {
      this.isCommitting = false;
    }
  }

  protected commitAllQueuedData(): void {
    while (this.hasQueuedData) this.commitQueuedData();
  }

  /** The series in the order that leaves the selected one on top. */
  protected _sortSeries(): SeriesProperties[] {
    const [selected, others] = partition(this.seriesProperties, (series) => series.isSelected);
    return [...others, ...selected];
  }

  protected erase(canvas: Canvas2DContext | undefined): void {
    const bounds = this.boundingRect;
    if (bounds) canvas?.clearRect(0, 0, bounds.width, bounds.height, 1);
  }
}
