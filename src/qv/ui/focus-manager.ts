import { getLogger } from 'platform/logging';
import type { EventType } from 'qv/events/event-source';

export interface Focusable {
  focus: boolean;
  focusable: boolean;
}

/** Decides which view gets keys and wheel, and hands the focus back to the previous holder when a view gives it up. */
export class FocusManager {
  static readonly EVENT_VIEW_FOCUS: EventType<[focus: boolean]> = 'EVENT_VIEW_FOCUS';
  static readonly STACK_SIZE = 50;
  static readonly LOG = getLogger('qv.ui.FocusManager');

  protected static instance?: FocusManager;

  /** Oldest first. */
  protected history: Focusable[] = [];

  static getInstance(): FocusManager {
    FocusManager.instance ??= new FocusManager();
    return FocusManager.instance;
  }

  get focusedView(): Focusable | undefined {
    return this.history.at(-1);
  }

  requestFocus(view?: Focusable | null): void {
    if (!view?.focusable || view.focus) return;
    if (this.focusedView) this.focusedView.focus = false;
    this.history = [...this.historyBefore(view), view].slice(-FocusManager.STACK_SIZE);
    view.focus = true;
  }

  /** With `permanently` the view also stops being focusable and leaves the history. */
  resignFocus(view: Focusable, permanently = false): void {
    view.focus = false;
    if (this.focusedView?.focus === false) {
      this.requestFocus(this.successors.findLast((entry) => entry.focusable && entry !== view));
    }
    if (permanently) {
      view.focusable = false;
      this.history = this.history.filter((entry) => entry.focusable);
    }
  }

  /** The views that the focus may go back to, oldest first. */
  protected get successors(): Focusable[] {
    return this.history.slice(0, -1);
  }

  /** What stays of the history when a view takes the focus. */
  protected historyBefore(view: Focusable): Focusable[] {
    return this.history.filter((entry) => entry !== view);
  }
}
