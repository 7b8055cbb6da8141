import type { XY } from 'qv/chartkit/data/tq-point';
import type { TQRectData } from 'qv/chartkit/data/tq-rect-data';
import { setColor, strokeLines } from 'qv/chartkit/view/layers/plot/chart-plotter';
import { fillColumn, movingColumn } from 'qv/chartkit/view/layers/plot/column-geometry';
import { colorOf, type Move, opacityOf, type Scene, SeriesPlotter } from 'qv/chartkit/view/layers/plot/series-plotter';
import type { Column, PlotArea } from 'qv/chartkit/view/layers/plot-area';

const CONNECTOR_COLOR = { r: 128, g: 128, b: 128 };

/** For each two neighbouring steps, a line across both at the level where the first one ends. */
export function connectors(area: PlotArea, steps: readonly TQRectData[]): XY[][] {
  return steps.slice(1).flatMap((step, index) => {
    const previous = steps[index];
    if (step.isCorrupt || previous.isCorrupt) return [];
    const [before, after] = [area.toColumn(previous.rect), area.toColumn(step.rect)];
    const y = Math.floor(previous.value < 0 ? before.bottom : before.bottom - before.height) + 0.5;
    return [
      [
        { x: before.x, y },
        { x: after.x + after.width, y },
      ],
    ];
  });
}

function fillStep({ canvas, series }: Scene, column: Column, value: number, opacity: number): void {
  const color = value >= 0 ? series.palette?.positiveColor : series.palette?.neutralColor;
  setColor(canvas, color ?? colorOf(series), opacity);
  // A first step that ends on the axis' lower limit has no height of its own.
  fillColumn(canvas, value === 0 ? column : { ...column, height: Math.max(column.height, 1) });
}

/** Draws a waterfall: rising steps in the series' colour, falling ones in its neutral colour, joined by grey lines. */
export class WaterfallChartPlotter extends SeriesPlotter<'rectData'> {
  protected override readonly kind = 'rectData';
  protected override readonly clearsPlotArea = false;

  protected override drawSeries(scene: Scene, steps: readonly TQRectData[]): void {
    const { canvas, area, series } = scene;
    for (const { rect, value, isCorrupt } of steps) {
      if (!isCorrupt) fillStep(scene, area.toColumn(rect), value, opacityOf(series));
    }
    setColor(canvas, CONNECTOR_COLOR);
    strokeLines(canvas, connectors(area, steps), 1);
  }

  protected override drawMoves(scene: Scene, moves: readonly Move<TQRectData>[]): void {
    for (const move of moves) fillStep(scene, movingColumn(scene.area, move), move.to.value, 1);
  }
}
