/*
 * Keeps one SVG rectangle over the selected column, rewriting its position, size and paint from
 * the selected record on each update.
 */
import { TQRectData } from 'qv/chartkit/data/tq-rect-data';
import { type PlotArea, snapColumn } from 'qv/chartkit/view/layers/plot-area';
import { HIGHLIGHT, SelectionAdornmentLayer } from 'qv/chartkit/view/layers/selection/svg/selection-adornment-layer';
import { setAttributes } from 'qv/chartkit/view/layers/selection/svg/selection-adornment-layer2';

/** Lightens the selected column, or covers it with the selection colour. */
export class ColumnSelectionAdornmentLayer extends SelectionAdornmentLayer {
  private readonly cover = this.addShape('rect', { id: 'rectAdornment' });

  protected override _update(area: PlotArea): void {
    const record = this.selectedRecord;
    if (!(record instanceof TQRectData)) {
      setAttributes(this.cover, { opacity: 0 });
      return;
    }
    const { x, bottom, width, height } = snapColumn(area.toColumn(record.rect));
    const fill = this.selectionColor;
    // Both paints set an opacity, which undoes the 0 left by an update without a column.
    const paint = fill ? { fill, opacity: 1 } : HIGHLIGHT;
    // SVG allows no negative height: bottom 100 with height -30 becomes y 100 and height 30.
    setAttributes(this.cover, { ...paint, x, y: Math.min(bottom - height, bottom), width, height: Math.abs(height) });
  }
}
