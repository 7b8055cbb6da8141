import { FrameRequest } from 'platform/frame-request';
import { $ } from 'platform/page';
import { TQChartType } from 'qv/chartkit/data/tq-chart-type';
import type { TQPointData } from 'qv/chartkit/data/tq-point-data';
import type { SeriesProperties } from 'qv/chartkit/model/properties/series-properties';
import type { TQContext } from 'qv/chartkit/src/charts/tq-context';
import type { Canvas2DContext } from 'qv/chartkit/view/context/canvas2D-context';
import { GraphicsContextFactory } from 'qv/chartkit/view/context/graphics-context-factory';
import { ChartViewEvents } from 'qv/chartkit/view/events/chart-view-events';
import type { SeriesRenderer } from 'qv/chartkit/view/layers/plot/series-plotter';
import { PlotLayer, type PlotLayerOptions } from 'qv/chartkit/view/layers/plot-layer';
import {
  type RecordPairs,
  sampleEllipses,
  samplePoints,
  sampleRects,
  sampleWedges,
  type Transition,
} from 'qv/chartkit/view/layers/record-pairing';
import { MathUtils } from 'qv/chartkit/view/utils/chart-math-utils';
import dancingTemplate from 'templates/qv/chartkit/layers/dancing-plot-layer.html';

function easeInOut(progress: number): number {
  return progress < 0.5 ? 2 * progress ** 2 : 1 - 2 * (1 - progress) ** 2;
}

/**
 * A layer that moves the chart from one data set to the next, taking them from the model's queue one at a time. Data
 * that arrives on the way cuts the transition short. Frames show the series alone; axes and labels return at the end.
 */
export abstract class DancingPlotLayer extends PlotLayer {
  /** Raised when new data cuts a transition short. */
  static readonly EVENT_INTERRUPT = 'animationInterrupt';

  readonly el: HTMLElement;
  /** The length of one transition, in milliseconds. */
  animationDuration = 200;

  /** What draws the series, in this order. */
  protected readonly chartPlotters: readonly SeriesRenderer[] = [];
  protected readonly canvasElements: HTMLCanvasElement[];
  /** The context of the first canvas. Absent until the view has had an extent. */
  protected canvas: Canvas2DContext | undefined;

  private running: { transition: Transition; startTime: number } | null = null;
  private readonly nextValidation = new FrameRequest(() => this._renderChartLayer());
  private readonly nextFrame = new FrameRequest(() => this.advance());

  constructor(options: PlotLayerOptions, template = dancingTemplate) {
    super(options);
    [this.el] = $(template({}));
    this.canvasElements = [...this.el.querySelectorAll('canvas')];
    this.chartLayer.el?.prepend(this.el);
  }

  override onLayoutChanged(): void {
    const bounds = this.boundingRect;
    if (!bounds) return;
    this.canvas = GraphicsContextFactory.createContext(this.canvasElements[0], bounds.width, bounds.height);
    this.render();
  }

  override updateAxis(): void {
    this.redrawAtRest();
  }

  override updateAdornment(): void {
    this.redrawAtRest();
  }

  override updateLabel(): void {
    this.redrawAtRest();
  }

  override clear(): void {
    this.erase(this.canvas);
  }

  override destruct(): void {
    this.nextValidation.cancel();
    this.nextFrame.cancel();
    this.el.remove();
    super.destruct();
  }

  protected override requestRenderChartLayer(): void {
    this.nextValidation.request();
  }

  /** Starts on queued data, or else draws the chart as it stands. */
  protected _renderChartLayer(): void {
    const context = this.chartContext;
    if (!this.canvas || !context) return;
    // Without valid data there is nothing to start from.
    while (context.isCorrupt && this.hasQueuedData && !this.running) this.commitQueuedData();
    if (!this.hasQueuedData) {
      this.redrawAtRest();
      return;
    }
    if (this.running) this.trigger(DancingPlotLayer.EVENT_INTERRUPT);
    this.startTransition(context);
  }

  protected _renderStaticChart(canvas: Canvas2DContext): void {
    this.clear();
    this.axisPlotter.render(canvas);
    this.drawSeries(canvas, this._sortSeries());
    this.labelPlotter.render(canvas, this.chartContext);
    this.adornmentPlotter.render(canvas);
  }

  protected drawSeries(canvas: Canvas2DContext, series: readonly SeriesProperties[]): void {
    for (const plotter of this.chartPlotters) plotter.render(canvas, this.chartContext, series);
  }

  /** Draws a frame on the cleared canvas. `elapsed` is the share of the duration that has passed. */
  protected _renderAnimationFrame(
    canvas: Canvas2DContext,
    context: TQContext,
    transition: Transition,
    elapsed: number,
  ): void {
    for (const plotter of this.chartPlotters) plotter.renderTransition(canvas, context, transition, this.ease(elapsed));
  }

  protected ease(elapsed: number): number {
    return easeInOut(elapsed);
  }

  /** A transition is about to begin: the old data is still the model's. */
  protected onAnimationStart(): void {}

  /** The last of a run of transitions has ended. */
  protected onAnimationEnd(): void {
    this.redrawAtRest();
  }

  /** Lines rise from the middle of the plot area, areas from its bottom. */
  protected _samplePoints(before: TQPointData[][] | null, after: TQPointData[][] | null): RecordPairs<'pointData'> {
    return samplePoints(before, after, this.chartType === TQChartType.LINE ? 0.5 : 0);
  }

  /** Commits the next data set, and pairs the records on show with its own. */
  protected _consumeDataFromQueue(context: TQContext): Transition {
    const { pointData, rectData, ellipseData, pieWedgeData } = context;
    const oldSeries = this.seriesProperties;
    this.commitQueuedData();
    return {
      series: MathUtils.union2SortedArray(this.seriesProperties, oldSeries, (a, b) => a.index - b.index),
      pairs: {
        pointData: this._samplePoints(pointData, context.pointData),
        rectData: sampleRects(rectData, context.rectData),
        ellipseData: sampleEllipses(ellipseData, context.ellipseData),
        pieWedgeData: sampleWedges(pieWedgeData, context.pieWedgeData),
      },
    };
  }

  private redrawAtRest(): void {
    if (this.canvas && !this.running) this._renderStaticChart(this.canvas);
  }

  private startTransition(context: TQContext): void {
    this.onAnimationStart();
    this.running = { transition: this._consumeDataFromQueue(context), startTime: performance.now() };
    this.nextFrame.request();
  }

  private advance(): void {
    const { running, canvas, chartContext: context } = this;
    if (!running || !canvas || !context) return;
    const elapsed = Math.min(1, (performance.now() - running.startTime) / this.animationDuration);
    this.clear();
    this._renderAnimationFrame(canvas, context, running.transition, elapsed);

    if (elapsed < 1) this.nextFrame.request();
    else if (this.hasQueuedData) this.startTransition(context);
    else {
      this.running = null;
      this.trigger(ChartViewEvents.DATA_RENDERED);
      this.onAnimationEnd();
    }
  }
}
