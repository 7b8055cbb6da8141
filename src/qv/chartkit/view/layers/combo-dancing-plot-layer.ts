/*
 * Puts a stacked-column plotter and a line plotter on the animated layer, and replaces the picture
 * drawn at rest; transition frames still come from the base class.
 */
import type { Canvas2DContext } from 'qv/chartkit/view/context/canvas2D-context';
import { DancingPlotLayer } from 'qv/chartkit/view/layers/dancing-plot-layer';
import { ColumnStackedChartPlotter } from 'qv/chartkit/view/layers/plot/column-stacked-chart-plotter';
import { LineChartPlotter } from 'qv/chartkit/view/layers/plot/line-chart-plotter';

/** Columns and lines that move from one data set to the next. It shades no periods. */
export class ComboDancingPlotLayer extends DancingPlotLayer {
  protected override readonly chartPlotters = [
    new ColumnStackedChartPlotter({ plotLayer: this }),
    new LineChartPlotter({ plotLayer: this }),
  ];

  protected override _renderStaticChart(canvas: Canvas2DContext): void {
    this.clear();
    this.axisPlotter.render(canvas);
    // Passes `seriesProperties` as it stands, where the base class would pass the result of
    // `_sortSeries()`.
    this.drawSeries(canvas, this.seriesProperties);
    this.labelPlotter.render(canvas, this.chartContext);
  }
}
