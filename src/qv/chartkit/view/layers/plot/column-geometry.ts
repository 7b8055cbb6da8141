import { TQRect } from 'qv/chartkit/data/tq-rect';
import type { TQRectData } from 'qv/chartkit/data/tq-rect-data';
import type { Canvas2DContext } from 'qv/chartkit/view/context/canvas2D-context';
import type { Move } from 'qv/chartkit/view/layers/plot/series-plotter';
import type { Column, PlotArea } from 'qv/chartkit/view/layers/plot-area';
import { MathUtils } from 'qv/chartkit/view/utils/chart-math-utils';

/** The pixels of a column in one frame of a transition. */
export function movingColumn(area: PlotArea, { from, to, progress }: Move<TQRectData>): Column {
  const mix = (read: (rect: TQRect) => number) => MathUtils.lerp(read(from.rect), read(to.rect), progress);
  return area.toColumn(
    TQRect.make(
      mix(({ origin }) => origin.x),
      mix(({ origin }) => origin.y),
      mix(({ size }) => size.width),
      mix(({ size }) => size.height),
    ),
  );
}

/** The column, at least one pixel high unless it has no height at all. */
export function keepVisible(column: Column): Column {
  return Math.abs(column.height) < 1 ? { ...column, height: Math.sign(column.height) } : column;
}

/** Fills a column with the current fill. */
export function fillColumn(canvas: Canvas2DContext, { x, bottom, width, height }: Column): void {
  canvas.fillRect(x, bottom, width, -height);
}
