import type { IPointData } from 'pixi.js-legacy';
import { hasColumns } from 'qv/chartkit/view/dynamic/definition/chart-traits';
import type { Gesture } from 'qv/chartkit/view/dynamic/selection/Gesture';
import { SelectionHandler } from 'qv/chartkit/view/dynamic/selection/SelectionHandler';
import { type ChartSelection, SeriesSelection } from 'qv/chartkit/view/dynamic/selection/SeriesSelection';

const lastIndexOf = (selection?: ChartSelection | null) => selection?.at(-1)?.valueIndices.at(-1);

/** An indicator's selection: one period of the first series and, on a line, the period before it as well. */
export class KirvoSelectionHandler extends SelectionHandler {
  override getDefaultSelection(): ChartSelection {
    return this.selectionAt(lastIndexOf(this.defaultSelectionIn(0)));
  }

  /** Keeps only the last value of the last entry. */
  override setSelection(selection?: ChartSelection | null): ChartSelection {
    return this.select(this.selectionAt(lastIndexOf(selection)) ?? this.getDefaultSelection());
  }

  /** Every gesture selects the nearest period. */
  override updateSelectionWithTouches([point]: IPointData[], _gesture: Gesture): ChartSelection {
    const axis = this.chart?.transitionManager._toXAxis;
    if (!axis || !this.chart?.data.isValid()) return undefined;
    this._touched = true;
    const nearest = this.showsColumns
      ? axis.getClosestColumnIndicesFromPosition(point)
      : axis.getClosestLineIndexFromPosition(point);
    return nearest ? this.setSelection([nearest]) : this._selection;
  }

  private get showsColumns(): boolean {
    return hasColumns(this.chart?.chartDef.chartType);
  }

  private selectionAt(wanted?: number): ChartSelection {
    if (wanted === undefined) return undefined;
    const data = this.chart?.data;
    const length = data?.seriesCount ? data.seriesLength(0) : 0;
    const index = length > 0 ? Math.min(wanted, length - 1) : wanted;
    return [new SeriesSelection(0, this.showsColumns ? [index] : [Math.max(index - 1, 0), index])];
  }
}
