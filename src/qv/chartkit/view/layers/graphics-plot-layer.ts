import { debounce } from 'es-toolkit';
import type { SeriesProperties } from 'qv/chartkit/model/properties/series-properties';
import type { Canvas2DContext } from 'qv/chartkit/view/context/canvas2D-context';
import { GraphicsContextFactory } from 'qv/chartkit/view/context/graphics-context-factory';
import type { SeriesRenderer } from 'qv/chartkit/view/layers/plot/series-plotter';
import { PlotLayer, type PlotLayerOptions } from 'qv/chartkit/view/layers/plot-layer';

/** A layer that draws the whole chart on one canvas, once the requests to do so have stopped coming. */
export abstract class GraphicsPlotLayer extends PlotLayer {
  readonly el = Object.assign(document.createElement('canvas'), { id: 'static-layer-canvas' });

  /** What draws the series, in this order. */
  protected readonly chartPlotters: readonly SeriesRenderer[] = [];
  /** Absent until the view has had an extent. */
  protected canvas: Canvas2DContext | undefined;

  private readonly redraw = debounce(() => {
    if (this.canvas) this.renderImmediate();
    else this.onLayoutChanged();
  }, PlotLayer.REFRESH_TIME_THRESHOLD);

  constructor(options: PlotLayerOptions) {
    super(options);
    // Below any overlay that outlives the layer before.
    this.chartLayer.el?.prepend(this.el);
  }

  /** The old picture stays on show until the redraw. */
  override onLayoutChanged(): void {
    const bounds = this.boundingRect;
    if (!bounds) return;
    this.canvas = GraphicsContextFactory.resizeKeepingPicture(this.el, bounds.width, bounds.height);
    this.render();
  }

  override renderImmediate(): void {
    const { canvas } = this;
    if (!canvas) return;
    this.clear();
    this.axisPlotter.render(canvas);
    this._renderChartLayer(canvas);
    this.adornmentPlotter.render(canvas);
    this.labelPlotter.render(canvas, this.chartContext);
    this.chartLayer.restoreSelection();
  }

  override updateAxis(): void {
    this.render();
  }

  override updateAdornment(): void {
    this.render();
  }

  override updateLabel(): void {
    this.render();
  }

  /** The overlay on the selected value goes too, as it belongs to the old picture. */
  override clear(): void {
    this.erase(this.canvas);
    this.chartLayer.removeSelectionOverlay();
  }

  override destruct(): void {
    this.redraw.cancel();
    this.el.remove();
    super.destruct();
  }

  protected override requestRenderChartLayer(): void {
    this.redraw();
  }

  protected get seriesInDrawingOrder(): readonly SeriesProperties[] {
    return this.seriesProperties;
  }

  protected _renderChartLayer(canvas: Canvas2DContext): void {
    for (const plotter of this.chartPlotters) plotter.render(canvas, this.chartContext, this.seriesInDrawingOrder);
  }
}
