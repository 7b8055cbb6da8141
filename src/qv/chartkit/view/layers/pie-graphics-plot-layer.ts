import type { TQPieWedgeData } from 'qv/chartkit/data/tq-pie-wedge-data';
import type { Canvas2DContext } from 'qv/chartkit/view/context/canvas2D-context';
import { GraphicsContextFactory } from 'qv/chartkit/view/context/graphics-context-factory';
import { GraphicsPlotLayer } from 'qv/chartkit/view/layers/graphics-plot-layer';
import { PiePlotLayer } from 'qv/chartkit/view/layers/pie-plot-layer';
import { PieChartPlotter } from 'qv/chartkit/view/layers/plot/pie-chart-plotter';
import type { PlotLayerOptions } from 'qv/chartkit/view/layers/plot-layer';
import { PiePlotLayerStates } from 'qv/chartkit/view/states/pie-plot-layer-states';

/** A pie: its wedges on a canvas that turns, below the layer's own canvas with the ring and the pointer. */
export class PieGraphicsPlotLayer extends GraphicsPlotLayer {
  override readonly pie: PiePlotLayer;

  private readonly wedgeCanvas = Object.assign(document.createElement('canvas'), { id: 'animation-layer-canvas' });
  private readonly plotter = new PieChartPlotter({ plotLayer: this });
  private wedgeContext: Canvas2DContext | undefined;
  private drawnData: TQPieWedgeData[][] | null | undefined;

  constructor(options: PlotLayerOptions) {
    super(options);
    this.el.before(this.wedgeCanvas);
    this.pie = new PiePlotLayer({
      ...options,
      wedgeCanvas: this.wedgeCanvas,
      drawWedges: () => this._renderAnimationLayer(),
    });
  }

  override onLayoutChanged(): void {
    const bounds = this.boundingRect;
    if (bounds)
      this.wedgeContext = GraphicsContextFactory.resizeKeepingPicture(this.wedgeCanvas, bounds.width, bounds.height);
    super.onLayoutChanged();
  }

  override destruct(): void {
    this.wedgeCanvas.remove();
    super.destruct();
  }

  /** A pie that was asked to fade gets this layer too, and its data arrives through the queue. */
  protected override requestRenderChartLayer(): void {
    this.commitAllQueuedData();
    super.requestRenderChartLayer();
  }

  protected override _renderChartLayer(canvas: Canvas2DContext): void {
    const data = this.chartContext?.pieWedgeData;
    // New data moves the selected wedge away from under the pointer.
    if (data !== this.drawnData && this.pie.state === PiePlotLayerStates.INACTIVE) this.pie.controller.recenter();
    this.drawnData = data;
    this.pie._init();
    this._renderAnimationLayer();
    this.plotter.renderStillParts(canvas);
  }

  private _renderAnimationLayer(): void {
    if (!this.wedgeContext) return;
    this.erase(this.wedgeContext);
    this.plotter.renderAnimationParts(this.wedgeContext, this.chartContext, this.pie.startAngularPosition);
  }
}
