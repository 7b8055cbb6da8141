/*
 * Paints a circle for each value of a series on the chart, and paints the selected one again on
 * the selection overlay. Drawing, highlighting and crosshair points all take their ellipses from
 * `morphEllipses`, so the highlight and crosshair stay on the circle during a transition. Those
 * positions are relative to the plot frame, and `fill` adds the frame's origin.
 */
import type { Graphics, IPointData } from 'pixi.js-legacy';
import type { Rgba32 } from 'qv/chartkit/data/color-forms';
import type { SeriesSelection } from 'qv/chartkit/view/dynamic/selection/SeriesSelection';
import { type Ellipse, morphEllipses, radiusOf } from 'qv/chartkit/view/dynamic/series/geometry/ellipses';
import { SeriesPlot } from 'qv/chartkit/view/dynamic/series/SeriesPlot';
import type { Morph } from 'qv/chartkit/view/dynamic/transition/chart-state';
import { fillCircle, type Paint } from 'qv/chartkit/view/dynamic/utils/paint';

/** Scatter points and bubbles. The selected one is painted over in the value's colour, under a crosshair. */
export class EllipsePlot extends SeriesPlot {
  protected override _horizontalCrosshairEnabled = true;
  protected override _verticalCrosshairEnabled = true;

  override drawValue(series: number, index: number, color?: Rgba32 | null): void {
    // May be undefined for a missing value or an index out of range; `fill` then draws nothing.
    const ellipse = morphEllipses(this._transMan.morphOfSeries(series), series)[index];
    this.fill(this._transMan._selectionOverlay, ellipse, this.markPaint(color));
  }

  protected drawSeries(series: number, morph: Morph): void {
    const paint = this.seriesPaint(series);
    for (const ellipse of morphEllipses(morph, series)) this.fill(this._transMan._dynamicChart, ellipse, paint);
  }

  /** A missing value has no point. */
  protected override pointsOf({ seriesIndex, valueIndices }: SeriesSelection): IPointData[] {
    const ellipses = morphEllipses(this._transMan.morphOfSeries(seriesIndex), seriesIndex);
    // The empty array makes `flatMap` drop a missing ellipse, so the result can be shorter than
    // `valueIndices`.
    return valueIndices.flatMap((index) => ellipses[index] ?? []).map(({ x, y }) => ({ x, y }));
  }

  private fill(graphics: Graphics, ellipse: Ellipse | undefined, paint: Paint): void {
    const { _plotX, _plotY } = this._transMan;
    if (ellipse) fillCircle(graphics, _plotX + ellipse.x, _plotY + ellipse.y, radiusOf(ellipse.size), paint);
  }
}
