import type { Box } from 'qv/chartkit/data/tq-rect';
import { ColumnPlot } from 'qv/chartkit/view/dynamic/series/ColumnPlot';
import { morphColumns, waterfallColumns } from 'qv/chartkit/view/dynamic/series/geometry/columns';
import type { Morph } from 'qv/chartkit/view/dynamic/transition/chart-state';
import { paintOf } from 'qv/chartkit/view/dynamic/utils/paint';

const CONNECTOR = paintOf(0x808080ff);

/** The first series as steps of a running total, joined by connectors, and then the total, if any. It is never dimmed. */
export class WaterfallPlot extends ColumnPlot {
  override readonly drawsOnce = true;

  protected override drawSeries(_series: number, morph: Morph): void {
    const chart = this._transMan._dynamicChart;
    const paint = paintOf(this.seriesColor(0));
    const columns = this.columnsOf(0, morph);
    for (const [index, column] of columns.entries()) {
      this.fillClipped(chart, column, paint);
      const next = columns[index + 1];
      if (!next) break;
      // A step of nothing has no column, so the connector crosses its place.
      const end = next.height === 0 ? next.x + next.width : next.x;
      const x = column.x + column.width;
      this.fillClipped(chart, { x, y: column.y - 0.5, width: end - x, height: 1 }, CONNECTOR);
    }
  }

  protected override columnsOf(_series: number, morph: Morph): Box[] {
    return morphColumns(waterfallColumns, morph, 0);
  }
}
