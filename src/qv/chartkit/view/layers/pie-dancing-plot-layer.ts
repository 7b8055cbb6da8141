/*
 * Draws a pie on two canvases, the still parts on one and the wedges on the other, at rest or
 * frame by frame during a transition. The wheel in `pie` holds the start angle, which both ways of
 * drawing read, and it calls back for fresh wedges when that angle changes. The angle is NaN until
 * a wedge has been centred, so both paths see to that first.
 */
import type { TQContext } from 'qv/chartkit/src/charts/tq-context';
import type { Canvas2DContext } from 'qv/chartkit/view/context/canvas2D-context';
import { GraphicsContextFactory } from 'qv/chartkit/view/context/graphics-context-factory';
import { DancingPlotLayer } from 'qv/chartkit/view/layers/dancing-plot-layer';
import { PiePlotLayer } from 'qv/chartkit/view/layers/pie-plot-layer';
import { PieChartPlotter } from 'qv/chartkit/view/layers/plot/pie-chart-plotter';
import type { PlotLayerOptions } from 'qv/chartkit/view/layers/plot-layer';
import type { Transition } from 'qv/chartkit/view/layers/record-pairing';
import pieTemplate from 'templates/qv/chartkit/layers/pie-dancing-plot-layer.html';

/** A pie whose wedges move from one data set to the next. It can be turned meanwhile, and keeps its start angle. */
export class PieDancingPlotLayer extends DancingPlotLayer {
  /**
   * Not yet set while the base constructor runs, since the wheel needs a canvas that is looked up
   * after it.
   */
  override readonly pie: PiePlotLayer;

  private readonly plotter = new PieChartPlotter({ plotLayer: this });

  constructor(options: PlotLayerOptions) {
    super(options, pieTemplate);
    const [wedgeCanvas] = this.canvasElements;
    this.pie = new PiePlotLayer({ ...options, wedgeCanvas, drawWedges: () => this._renderAnimationLayer() });
  }

  /** The ring depends on nothing but the layout. */
  override onLayoutChanged(): void {
    const bounds = this.boundingRect;
    const ring = bounds && GraphicsContextFactory.createContext(this.canvasElements[1], bounds.width, bounds.height);
    if (ring) this.plotter.renderStillParts(ring);
    super.onLayoutChanged();
  }

  protected override _renderStaticChart(): void {
    // Does nothing once a wedge has been centred, which keeps the angle across data sets and is
    // why the draw below is still needed.
    this.pie._init();
    this._renderAnimationLayer();
  }

  protected override _renderAnimationFrame(
    canvas: Canvas2DContext,
    _context: TQContext,
    { pairs }: Transition,
    elapsed: number,
  ): void {
    // Without a start angle there is nowhere to place the wedges, so such a frame centres one and
    // draws no blend itself.
    if (Number.isNaN(this.pie.startAngularPosition)) this.pie._init();
    else
      this.plotter.renderAnimationFrame(canvas, pairs.pieWedgeData, this.ease(elapsed), this.pie.startAngularPosition);
  }

  private _renderAnimationLayer(): void {
    this.clear();
    if (this.canvas) this.plotter.renderAnimationParts(this.canvas, this.chartContext, this.pie.startAngularPosition);
  }
}
