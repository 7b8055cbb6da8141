/*
 * Wraps two canvas layers of one class, built from the same options, and does no drawing of its
 * own. A render request swaps their roles, and a CSS transition on opacity does the fading.
 */
import type { TQChartType } from 'qv/chartkit/data/tq-chart-type';
import type { GraphicsPlotLayer } from 'qv/chartkit/view/layers/graphics-plot-layer';
import { PlotLayer, type PlotLayerClass, type PlotLayerOptions } from 'qv/chartkit/view/layers/plot-layer';

const FADE_DURATION = '0.5s';

/** Cross-fades each redraw: of two static layers, the hidden one draws the new picture and they trade places. */
export class FadeTransitionPlotLayer extends PlotLayer {
  private readonly type: TQChartType;
  private shown: GraphicsPlotLayer;
  private hidden: GraphicsPlotLayer;

  constructor(options: PlotLayerOptions & { chartType: TQChartType }, Layer: PlotLayerClass<GraphicsPlotLayer>) {
    super(options);
    this.type = options.chartType;
    this.shown = new Layer(options);
    this.hidden = new Layer(options);
    for (const { el } of [this.shown, this.hidden]) el.style.transitionDuration = FADE_DURATION;
    this.applyOpacities();
  }

  get_type(): TQChartType {
    return this.type;
  }

  override onLayoutChanged(): void {
    this.shown.onLayoutChanged();
    // The hidden canvas needs the new size too, as it takes the next picture.
    this.hidden.onLayoutChanged();
  }

  override destruct(): void {
    this.shown.destruct();
    this.hidden.destruct();
    super.destruct();
  }

  protected override requestRenderChartLayer(): void {
    this.commitAllQueuedData();
    // The swap comes before the render, so the old picture stays intact on the layer that fades
    // out. With layers A and B, the first request draws on B, the second on A.
    [this.shown, this.hidden] = [this.hidden, this.shown];
    this.shown.render();
    this.applyOpacities();
  }

  private applyOpacities(): void {
    this.shown.el.style.opacity = '1';
    this.hidden.el.style.opacity = '0';
  }
}
