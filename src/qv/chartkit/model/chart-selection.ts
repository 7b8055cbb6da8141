import type { ChartSelectionInfo } from 'qv/chartkit/model/chart-selection-info';
import { ChartEventSource } from 'qv/chartkit/view/events/chart-event-source';
import { ChartSelectionEvents } from 'qv/chartkit/view/events/chart-selection-events';
import type { Point } from 'qv/geom/point';

/** The selection that the overlays of a chart show: the fields of the last hit. */
export class ChartSelection extends ChartEventSource {
  static readonly SELECTED_SERIES_CHANGED = 1;
  static readonly SELECTED_VALUE_CHANGED = 2;
  static readonly SELECTED_POSITION_CHANGED = 4;

  selectedSeriesIndex: number | null = null;
  selectedValueIndex: number | null = null;
  selectedTouchPosition: Point | null = null;
  selectedValuePosition: Point | null = null;
  selectedValue: number | null = null;
  selectedTouchIndex: number | null = null;
  /** What the last update changed, as a set of the three flags above. */
  eventType: number | null = null;

  /** Takes over a hit and raises the selection event, even if nothing has changed. */
  update(info: ChartSelectionInfo | null | undefined): void {
    if (!info) return;
    const isSamePosition = info.touchPosition && this.selectedTouchPosition?.equalTo(info.touchPosition);
    this.eventType =
      (info.seriesIndex === this.selectedSeriesIndex ? 0 : ChartSelection.SELECTED_SERIES_CHANGED) |
      (info.valueIndex === this.selectedValueIndex ? 0 : ChartSelection.SELECTED_VALUE_CHANGED) |
      (isSamePosition ? 0 : ChartSelection.SELECTED_POSITION_CHANGED);
    this.selectedSeriesIndex = info.seriesIndex;
    this.selectedValueIndex = info.valueIndex;
    this.selectedTouchPosition = info.touchPosition;
    this.selectedValuePosition = info.valuePosition;
    this.selectedValue = info.value;
    this.selectedTouchIndex = info.touchIndex;
    this.trigger(ChartSelectionEvents.SELECTION_CHANGED);
  }
}
