import type { Box } from 'qv/chartkit/data/tq-rect';
import { ColumnPlot } from 'qv/chartkit/view/dynamic/series/ColumnPlot';
import { morphColumns, stackedColumns } from 'qv/chartkit/view/dynamic/series/geometry/columns';
import type { Morph } from 'qv/chartkit/view/dynamic/transition/chart-state';

/** A column per category: positive values are stacked up from the baseline, and negative ones hang from it. */
export class StackedColumnPlot extends ColumnPlot {
  protected override columnsOf(series: number, morph: Morph): Box[] {
    return morphColumns(stackedColumns, morph, series);
  }
}
