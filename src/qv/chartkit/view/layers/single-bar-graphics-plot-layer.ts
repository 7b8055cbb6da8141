import { GraphicsPlotLayer } from 'qv/chartkit/view/layers/graphics-plot-layer';
import type { PlotLayerOptions } from 'qv/chartkit/view/layers/plot-layer';

/** Stands in for the single stacked bars, which only micro charts draw: it shows no series. */
export class SingleBarGraphicsPlotLayer extends GraphicsPlotLayer {
  constructor(options: PlotLayerOptions) {
    super(options);
    console.warn('single bar graphics plot layer constructor');
  }
}
