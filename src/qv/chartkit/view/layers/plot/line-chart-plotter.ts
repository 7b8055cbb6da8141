import { TQChartType } from 'qv/chartkit/data/tq-chart-type';
import type { XY } from 'qv/chartkit/data/tq-point';
import type { TQPointData } from 'qv/chartkit/data/tq-point-data';
import type { Canvas2DContext } from 'qv/chartkit/view/context/canvas2D-context';
import { setColor, strokeLines } from 'qv/chartkit/view/layers/plot/chart-plotter';
import { lineRuns, movingRuns } from 'qv/chartkit/view/layers/plot/line-geometry';
import { colorOf, type Move, opacityOf, type Scene, SeriesPlotter } from 'qv/chartkit/view/layers/plot/series-plotter';

const LINE_WIDTH = 2;
/** Twice a line's width, or it would hardly be seen. */
const MARK_SIZE = 4;

/** Fills a small square on each value that has no neighbour to be joined to. */
export function markLonePoints(canvas: Canvas2DContext, runs: readonly XY[][]): void {
  for (const [{ x, y }] of runs.filter((run) => run.length === 1)) {
    canvas.fillRect(x - MARK_SIZE / 2, y - MARK_SIZE / 2, MARK_SIZE, MARK_SIZE);
  }
}

/** Draws lines and step lines, which break at missing values. */
export class LineChartPlotter extends SeriesPlotter<'pointData'> {
  protected override readonly kind = 'pointData';
  protected override readonly clearsPlotArea = false;

  protected override drawSeries({ canvas, area, context, series }: Scene, points: readonly TQPointData[]): void {
    const runs = lineRuns(area, points, context.chartType === TQChartType.LINE_STEP);
    setColor(canvas, colorOf(series), opacityOf(series));
    markLonePoints(canvas, runs);
    strokeLines(canvas, runs, LINE_WIDTH);
  }

  protected override drawMoves({ canvas, area, series }: Scene, moves: readonly Move<TQPointData>[]): void {
    setColor(canvas, colorOf(series), opacityOf(series));
    strokeLines(canvas, movingRuns(area, moves), LINE_WIDTH);
  }
}
