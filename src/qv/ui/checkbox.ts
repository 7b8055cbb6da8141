/*
 * Holds the state of a switch whose drawing and input handling come from shared helpers. The
 * setters store a value and invalidate it, and `render` redraws when either property is among the
 * changes; user toggles come back through `bindSwitch`.
 */
import { $ } from 'platform/page';
import { bindSwitch, drawSwitch } from 'qv/ui/controlClasses/switch';
import { View, type ViewOptions } from 'qv/ui/view';
import { type Changes, hasChanged } from 'qv/ui/viewClasses/validating-view';
import { register } from 'qv/utils/register';
import switchTemplate from 'templates/qv/ui/switch.html';

/** An on/off switch. The user's toggles raise the page-library event "change" on it, with the new state. */
export class Checkbox extends View {
  private _checked?: boolean;
  private _enabled?: boolean;

  constructor(options: ViewOptions = {}) {
    super({ ...options, tmpl: options.tmpl ?? switchTemplate });
  }

  get checked(): boolean {
    return this._checked ?? false;
  }

  /** Markup gives the state as text. */
  set checked(checked: boolean | string | null | undefined) {
    // The text "false" has to be caught by name, since a non-empty string is truthy. Other words,
    // even "off", switch it on.
    this._checked = Boolean(checked) && checked !== 'false';
    this.invalidateProperty('checked');
  }

  get enabled(): boolean {
    return this._enabled !== false;
  }

  set enabled(enabled: boolean | undefined) {
    this._enabled = enabled;
    this.invalidateProperty('enabled');
  }

  override initialize(): void {
    // `triggerHandler` runs the handlers bound to the view object itself, without bubbling through
    // the page.
    bindSwitch(this, (checked) => $(this).triggerHandler('change', [checked]));
  }

  override render(changed: Changes = null): void {
    super.render(changed);
    if (hasChanged(changed, 'checked', 'enabled')) drawSwitch(this);
  }
}

register('qv.ui.Checkbox', Checkbox);
