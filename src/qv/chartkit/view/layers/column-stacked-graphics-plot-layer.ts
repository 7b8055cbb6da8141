/*
 * Plugs one stacked-column plotter into the canvas layer it extends, which handles sizing,
 * debounced redraws, axes, adornments and labels.
 */
import { GraphicsPlotLayer } from 'qv/chartkit/view/layers/graphics-plot-layer';
import { ColumnStackedChartPlotter } from 'qv/chartkit/view/layers/plot/column-stacked-chart-plotter';

/** Stacked columns, without transitions. */
export class ColumnStackedGraphicsPlotLayer extends GraphicsPlotLayer {
  protected override readonly chartPlotters = [new ColumnStackedChartPlotter({ plotLayer: this })];
}
