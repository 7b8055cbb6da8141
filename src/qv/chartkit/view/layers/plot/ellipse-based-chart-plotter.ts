/*
 * Fills one circle per record, centred on its normalised position. The paint is set once per
 * series, and settled and moving records then share the same circle routine, which works out the
 * pixel diameter from the chart type. During a transition the centre and the size are interpolated
 * before they are turned into pixels.
 */
import { TQChartType } from 'qv/chartkit/data/tq-chart-type';
import type { TQEllipseData } from 'qv/chartkit/data/tq-ellipse-data';
import type { XY } from 'qv/chartkit/data/tq-point';
import { setColor } from 'qv/chartkit/view/layers/plot/chart-plotter';
import { blend } from 'qv/chartkit/view/layers/plot/line-geometry';
import { colorOf, type Move, type Scene, SeriesPlotter } from 'qv/chartkit/view/layers/plot/series-plotter';
import type { PlotArea } from 'qv/chartkit/view/layers/plot-area';
import { MathUtils } from 'qv/chartkit/view/utils/chart-math-utils';

const DOT_DIAMETER = 10;
const OPACITY = { selected: 0.8, other: 0.66, noneSelected: 0.9 };

/** In pixels: a bubble by its normalised size, a scatter dot always the same. */
export function diameterOf(chartType: TQChartType | undefined, area: PlotArea, size: number): number {
  // A bubble of size 0.1 in an area of 400 by 300 pixels is 30 pixels wide. Taking the shorter
  // side for both directions keeps it round.
  return chartType === TQChartType.BUBBLE ? area.shorterSide * size : DOT_DIAMETER;
}

function setPaint({ canvas, series, allSeries }: Scene): void {
  // The opacity of an unselected series depends on the others: 0.66 if one of them is selected,
  // 0.9 if none is.
  const unselected = allSeries.some(({ isSelected }) => isSelected) ? OPACITY.other : OPACITY.noneSelected;
  setColor(canvas, colorOf(series), series.isSelected ? OPACITY.selected : unselected);
}

function fillCircle({ canvas, area, context }: Scene, center: XY, size: number): void {
  const diameter = diameterOf(context.chartType, area, size);
  // The rectangle is given by its corner, so half the diameter is taken off the centre.
  canvas.fillEllipseInRect(area.xAt(center.x) - diameter / 2, area.yAt(center.y) - diameter / 2, diameter, diameter);
}

/** Draws scatter dots and bubbles, over the grid by which they are read. */
export class EllipseBasedChartPlotter extends SeriesPlotter<'ellipseData'> {
  protected override readonly kind = 'ellipseData';
  protected override readonly clearsPlotArea = false;

  protected override drawSeries(scene: Scene, records: readonly TQEllipseData[]): void {
    setPaint(scene);
    for (const { pos, rect, isCorrupt } of records) {
      // The width alone serves as the size; the height of the rectangle is not read.
      if (!isCorrupt) fillCircle(scene, pos, rect.size.width);
    }
  }

  protected override drawMoves(scene: Scene, moves: readonly Move<TQEllipseData>[]): void {
    setPaint(scene);
    for (const { from, to, progress } of moves) {
      fillCircle(
        scene,
        blend(from.pos, to.pos, progress),
        MathUtils.lerp(from.rect.size.width, to.rect.size.width, progress),
      );
    }
  }
}
