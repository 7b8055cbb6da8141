import type { IPointData } from 'pixi.js-legacy';
import type { DynamicChart } from 'qv/chartkit/view/dynamic/DynamicChart';
import type { Gesture } from 'qv/chartkit/view/dynamic/selection/Gesture';
import type { ChartSelection, SeriesSelection } from 'qv/chartkit/view/dynamic/selection/SeriesSelection';

export type SelectionCallback = (selection: SeriesSelection[]) => void;

/** Keeps a chart's selection, and decides what a touch selects. Points are in the chart's coordinates. */
export interface ISelectionHandler {
  chart: DynamicChart | undefined;
  selection: ChartSelection;
  /** Called once the chart has taken up a new selection, at most once per frame. */
  selectionCallback: SelectionCallback | undefined;

  setSelection(selection?: ChartSelection | null): ChartSelection;
  updateSelectionWithTouches(points: IPointData[], gesture: Gesture): ChartSelection;
  updateSelectionWithGesture(gesture: Gesture): ChartSelection;
  updateSelectionForDataChange(): void;
  destroy(): void;
}
