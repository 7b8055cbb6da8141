/*
 * Pairs the shared switch helpers with a view whose two flags are set through `change`; `render`
 * redraws when either is among the changes, and `bindSwitch` turns user toggles into the event.
 */
import type { EventType } from 'qv/events/event-source';
import { bindSwitch, drawSwitch } from 'qv/ui/controlClasses/switch';
import { View2, type View2Options } from 'qv/ui/view2';
import { type Changes, hasChanged } from 'qv/ui/viewClasses/validating-view';
import switchTemplate from 'templates/qv/ui/switch.html';

/** The on/off switch of the property-driven views. */
export class Checkbox2 extends View2 {
  /** Raised for the user's toggles only. */
  static readonly EVENT_CHANGE: EventType<[checked: boolean]> = 'change';

  /**
   * Set once the base constructor returns, so code run by that constructor must not read `checked`
   * or `enabled`.
   */
  private readonly flags = { checked: false, enabled: true };

  constructor(options: View2Options = {}) {
    super({ ...options, tmpl: options.tmpl ?? switchTemplate });
  }

  get checked(): boolean {
    return this.flags.checked;
  }

  set checked(checked: boolean) {
    // Text isn't parsed here, so "false" would count as true.
    this.change(this.flags, 'checked', Boolean(checked));
  }

  get enabled(): boolean {
    return this.flags.enabled;
  }

  set enabled(enabled: boolean) {
    // Null or undefined leaves the switch enabled.
    this.change(this.flags, 'enabled', enabled !== false);
  }

  override initialize(): void {
    bindSwitch(this, (checked) => this.trigger(Checkbox2.EVENT_CHANGE, checked));
  }

  override render(changes: Changes): void {
    super.render(changes);
    if (hasChanged(changes, 'checked', 'enabled')) drawSwitch(this);
  }
}
