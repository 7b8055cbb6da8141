import { FocusManager as AppFocusManager, type Focusable } from 'qv/ui/focus-manager';

/** Records every focusing, and never hands the focus back to the oldest. Once loaded, it is the page's one manager. */
export class FocusManager extends AppFocusManager {
  static {
    AppFocusManager.instance = new FocusManager();
  }

  protected override get successors(): Focusable[] {
    return super.successors.slice(1);
  }

  protected override historyBefore(): Focusable[] {
    return this.history;
  }
}
