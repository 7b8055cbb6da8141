import { View as AppView } from 'qv/ui/view';
import type { Changes } from 'qv/ui/viewClasses/validating-view';

/** A view whose element carries no state classes until its state changes. */
export class View extends AppView {
  override render(changed: Changes = null): void {
    super.render(changed ?? this.allButState);
  }

  /** An id or an event map that is absent must not wipe out what the template or `initialize` gave the element. */
  private get allButState(): Changes {
    return {
      className: true,
      dataAttributes: true,
      ...(this.id && { id: true }),
      ...(this.events && { events: true }),
    };
  }
}
