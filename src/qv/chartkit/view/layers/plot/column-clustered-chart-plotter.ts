/*
 * Draws the rectangles of a series as solid columns at full opacity, and picks the plotter for
 * layers that show either clustered columns or a waterfall. Settled and moving columns take the
 * same path: to pixels, through the minimum height, then to the canvas.
 */
import { TQChartType } from 'qv/chartkit/data/tq-chart-type';
import type { TQRectData } from 'qv/chartkit/data/tq-rect-data';
import { setColor } from 'qv/chartkit/view/layers/plot/chart-plotter';
import { fillColumn, keepVisible, movingColumn } from 'qv/chartkit/view/layers/plot/column-geometry';
import { colorOf, type Move, type Scene, SeriesPlotter } from 'qv/chartkit/view/layers/plot/series-plotter';
import { WaterfallChartPlotter } from 'qv/chartkit/view/layers/plot/waterfall-chart-plotter';
import type { PlotLayer } from 'qv/chartkit/view/layers/plot-layer';

/** Draws clustered columns. They stand side by side, so no series is dimmed. */
export class ColumnClusteredChartPlotter extends SeriesPlotter<'rectData'> {
  protected override readonly kind = 'rectData';

  protected override drawSeries({ canvas, area, series }: Scene, records: readonly TQRectData[]): void {
    setColor(canvas, colorOf(series));
    for (const { rect, isCorrupt } of records) {
      // Small values stay in sight: a height of 0.4 becomes 1 and -0.4 becomes -1, while 0 stays 0
      // and leaves no mark.
      if (!isCorrupt) fillColumn(canvas, keepVisible(area.toColumn(rect)));
    }
  }

  protected override drawMoves({ canvas, area, series }: Scene, moves: readonly Move<TQRectData>[]): void {
    setColor(canvas, colorOf(series));
    for (const move of moves) fillColumn(canvas, keepVisible(movingColumn(area, move)));
  }
}

/** Clustered columns and waterfalls share their plot layers, which differ in the plotter alone. */
export function columnOrWaterfallPlotter(plotLayer: PlotLayer): SeriesPlotter<'rectData'> {
  // Every chart type other than `COLUMN_CLUSTERED` gets the waterfall plotter.
  const isClustered = plotLayer.chartType === TQChartType.COLUMN_CLUSTERED;
  return isClustered ? new ColumnClusteredChartPlotter({ plotLayer }) : new WaterfallChartPlotter({ plotLayer });
}
