import { ChartSelectionEvents } from 'qv/chartkit/view/events/chart-selection-events';

/** The name of `ChartSelectionEvents`, as a class constant. */
export class ChartSelectionEvent {
  static readonly SELECTION_CHANGED = ChartSelectionEvents.SELECTION_CHANGED;
}
