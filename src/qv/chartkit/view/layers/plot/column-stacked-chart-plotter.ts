/*
 * Fills the rectangles of a series with its colour and opacity, snapped once they are settled and
 * unsnapped while they move.
 */
import type { TQRectData } from 'qv/chartkit/data/tq-rect-data';
import { setColor } from 'qv/chartkit/view/layers/plot/chart-plotter';
import { fillColumn, movingColumn } from 'qv/chartkit/view/layers/plot/column-geometry';
import { colorOf, type Move, opacityOf, type Scene, SeriesPlotter } from 'qv/chartkit/view/layers/plot/series-plotter';
import { snapColumn } from 'qv/chartkit/view/layers/plot-area';

/** Draws stacked columns, and the columns of a combination chart. */
export class ColumnStackedChartPlotter extends SeriesPlotter<'rectData'> {
  protected override readonly kind = 'rectData';

  protected override drawSeries({ canvas, area, series }: Scene, records: readonly TQRectData[]): void {
    setColor(canvas, colorOf(series), opacityOf(series));
    // Unlike clustered columns, these get no minimum height.
    for (const { rect } of records) fillColumn(canvas, snapColumn(area.toColumn(rect)));
  }

  protected override drawMoves({ canvas, area, series }: Scene, moves: readonly Move<TQRectData>[]): void {
    setColor(canvas, colorOf(series), opacityOf(series));
    // Moving columns skip `snapColumn` and keep their interpolated coordinates, so that a frame
    // can show steps smaller than the snapping allows.
    for (const move of moves) fillColumn(canvas, movingColumn(area, move));
  }
}
