/*
 * Turns touches, taps and programmatic selections into an entry with a single value index and
 * hands it to `select`, which stores it and has the chart redraw. For a pie, gestures go to the
 * pie plot first, and its selected wedge is then read back. For other charts, the type of the
 * currently selected series decides which lookup on the x axis finds the nearest value. User
 * actions set `_touched`, which makes the base class prefer this selection over an explicit one
 * when data changes.
 */
import type { IPointData } from 'pixi.js-legacy';
import { ChartType } from 'qv/chartkit/view/dynamic/definition/ChartType';
import { SeriesType } from 'qv/chartkit/view/dynamic/definition/SeriesType';
import { Gesture } from 'qv/chartkit/view/dynamic/selection/Gesture';
import { GESTURE_HOOKS, SelectionHandler } from 'qv/chartkit/view/dynamic/selection/SelectionHandler';
import { type ChartSelection, SeriesSelection } from 'qv/chartkit/view/dynamic/selection/SeriesSelection';
import type { TransitionManager } from 'qv/chartkit/view/dynamic/transition/TransitionManager';

/** What lies nearest to a point, as seen from a series of one type. */
function nearestTo(point: IPointData, type: SeriesType, { _toXAxis }: TransitionManager): SeriesSelection | undefined {
  switch (type) {
    case SeriesType.Column:
    case SeriesType.StackedColumn:
    case SeriesType.Waterfall:
      return _toXAxis.getClosestColumnIndicesFromPosition(point);
    case SeriesType.Line:
    case SeriesType.Area:
      return _toXAxis.getClosestLineIndexFromPosition(point);
    case SeriesType.Ellipse:
      return _toXAxis.findClosestPositionIndexFromEllipses(point);
    default:
      // A series without a type lands here too. The caller then leaves the stored selection as it
      // was.
      console.warn(`No selection logic for qv.chartkit.view.dynamic.definition.SeriesType[${type}]`);
      return undefined;
  }
}

/** The dashboard's selection: one value of one series. A drag picks the value, and a tap steps to the next series. */
export class RovenSelectionHandler extends SelectionHandler {
  /** Always in the first series. */
  override getDefaultSelection(): ChartSelection {
    return this.defaultSelectionIn(0);
  }

  /** Keeps only the last value of the last entry. */
  override setSelection(selection?: ChartSelection | null): ChartSelection {
    const entry = selection?.at(-1);
    // An empty array counts as no selection. Without valid data the default is itself undefined,
    // so this clears the selection.
    if (!entry) return this.select(this.getDefaultSelection());
    const data = this.chart?.data;
    // Used for an entry without values: with two series, the first holding 5 values, it is 4; with
    // a single series it is 0.
    const fallback = data && data.seriesCount > 1 ? Math.max(0, data.seriesLength(0) - 1) : 0;
    // The caller's own entry is edited, so its series index and touch positions survive.
    entry.valueIndices = [entry.valueIndices.at(-1) ?? fallback];
    return this.select([entry]);
  }

  override updateSelectionWithTouches(points: IPointData[], gesture: Gesture): ChartSelection {
    const manager = this.chart?.transitionManager;
    if (!manager) return undefined;
    const { chartType, seriesTypes, data } = manager.to;
    // A pie must hear of the release even when its data went away under the finger.
    if (chartType === ChartType.Pie) return this.updatePieSelectionWithTouches(points, gesture);
    const current = this._selection?.[0] ?? this.setSelection()?.[0];
    if (!current || !data.isValid()) return undefined;

    this._touched = true;
    const type = seriesTypes[current.seriesIndex];
    const entry = nearestTo(points[0], type, manager);
    if (!entry) return undefined;
    if (type !== SeriesType.Ellipse) {
      const steps = gesture === Gesture.Tap && chartType !== ChartType.Waterfall;
      // The lookup's series is replaced by the current one, or by the next on a tap: with 3 drawn
      // series, 2 becomes (2 + 1) % 3 = 0. Without `|| 1`, a count of 0 would give NaN. Ellipses
      // skip this and keep the series that was hit.
      entry.seriesIndex = (current.seriesIndex + Number(steps)) % (this.drawnSeriesCount || 1);
    }
    if (gesture === Gesture.Tap || gesture === Gesture.TouchUp) manager.pinToValues(entry);
    return this.setSelection([entry]);
  }

  override updateSelectionWithGesture(gesture: Gesture): ChartSelection {
    const chartType = this.chart?.chartDef.chartType;
    if (gesture !== Gesture.Tap || chartType === ChartType.Column || chartType === ChartType.Waterfall) {
      return this._selection;
    }
    this._touched = true;
    return this.stepSeries();
  }

  updatePieSelectionWithTouches(points: IPointData[], gesture: Gesture): ChartSelection {
    // The pie plot has no `swipe` method, so that gesture must not be forwarded.
    if (gesture !== Gesture.Swipe) this.chart?.transitionManager._piePlot[GESTURE_HOOKS[gesture]](points);
    return this.followPie(points);
  }

  /** Turns the pie on by one wedge. */
  stepPieSelection(): ChartSelection {
    // The spinner sets the new index before its animation starts, so `followPie` can read it at
    // once.
    this.chart?.transitionManager._piePlot.pieChartSpinner.stepSelect();
    return this.followPie();
  }

  private followPie(points?: IPointData[]): ChartSelection {
    const pie = this.chart?.transitionManager._piePlot;
    // `wedgeData` is empty until the pie is drawn and after `clear`; the old selection then stays.
    if (!pie?.wedgeData.some(Boolean)) return this._selection;
    this._touched = true;
    return this.select([new SeriesSelection(0, [pie.selectedWedgeIndex], points)]);
  }
}
