import type { Graphics } from 'pixi.js-legacy';
import type { Rgba32 } from 'qv/chartkit/data/color-forms';
import type { Box } from 'qv/chartkit/data/tq-rect';
import { clusteredColumns, morphColumns } from 'qv/chartkit/view/dynamic/series/geometry/columns';
import { SeriesPlot } from 'qv/chartkit/view/dynamic/series/SeriesPlot';
import type { Morph } from 'qv/chartkit/view/dynamic/transition/chart-state';
import { fillBox, type Paint } from 'qv/chartkit/view/dynamic/utils/paint';

/** A column per value, the series side by side. The selected column is painted over in the value's colour. */
export class ColumnPlot extends SeriesPlot {
  override drawValue(series: number, index: number, color?: Rgba32 | null): void {
    const column = this.getValueRect(series, index);
    if (column) this.fillClipped(this._transMan._selectionOverlay, column, this.markPaint(color));
  }

  /** A column as it stands at the moment, within the plot frame. Its height is negative below the baseline. */
  getValueRect(series: number, index: number): Box | undefined {
    return this.columnsOf(series, this._transMan.morphOfSeries(series))[index];
  }

  protected drawSeries(series: number, morph: Morph): void {
    const paint = this.seriesPaint(series);
    for (const column of this.columnsOf(series, morph)) this.fillClipped(this._transMan._dynamicChart, column, paint);
  }

  protected columnsOf(series: number, morph: Morph): Box[] {
    return morphColumns(clusteredColumns, morph, series);
  }

  /** Columns slide in and out across the plot frame's right edge. */
  protected fillClipped(graphics: Graphics, { x, y, width, height }: Box, paint: Paint): void {
    const { _plotX, _plotY, _plotWidth } = this._transMan;
    const visibleWidth = Math.min(width, _plotWidth - x);
    if (visibleWidth > 0) fillBox(graphics, { x: _plotX + x, y: _plotY + y, width: visibleWidth, height }, paint);
  }
}
