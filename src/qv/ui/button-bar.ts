/*
 * Keeps one button of a group selected and tells listeners when that changes. Taps, `selected` and
 * `selectedValue` all end in the `selected` setter, which restyles the old and the new button
 * through `mark` and then raises the event. Buttons are told apart by id, so ids must be unique
 * within a bar.
 */
import 'css/button-bar.css';
import { PropertyChangeEvent } from 'qv/events/property-change-event';
import type { Button } from 'qv/ui/button';
import { View2, type View2Options, withClass } from 'qv/ui/view2';

export interface ButtonBarOptions extends View2Options {
  key?: string;
}

const SELECTED = 'selected';
const TAP = 'tap.ButtonBar';

/** A row of buttons of which one is selected. It reports the selected value as a "propertyChange" of its `key`. */
export class ButtonBar<Value = unknown> extends View2 {
  /** The model path that the bar reports under. */
  key: string;

  private readonly children = new Map<Button['id'], Button<Value>>();
  private _selected?: Button<Value>;

  constructor(options: ButtonBarOptions = {}) {
    super(withClass(options, 'button-bar'));
    this.key = options.key ?? '';
  }

  get selected(): Button<Value> | undefined {
    return this._selected;
  }

  set selected(button: Button<Value> | null | undefined) {
    const previous = this._selected;
    // This also covers null while nothing is selected, so no event is raised without a change.
    if (button?.id === previous?.id) return;
    this._selected = button ?? undefined;
    if (previous) mark(previous, false);
    if (button) mark(button, true);
    const change = new PropertyChangeEvent({ path: this.key, value: button?.value, oldValue: previous?.value });
    this.trigger(PropertyChangeEvent.PROPERTY_CHANGE, change);
  }

  /** Assigning a value that no button has changes nothing. */
  get selectedValue(): Value | null {
    return this._selected?.value ?? null;
  }

  set selectedValue(value: Value | null | undefined) {
    // Values are compared with ===, so an equal but separate object finds no button. Null keeps
    // the selection too, unless a button has that value; assign null to `selected` to clear it.
    this.selected = [...this.children.values()].find((button) => button.value === value) ?? this._selected;
  }

  override addChild(button: Button<Value>): void {
    super.addChild(button);
    this.children.set(button.id, button);
    // The namespace lets `off` clear just the bar's own handler: adding a button twice still gives
    // one reaction per tap, and the button's `callback` stays bound.
    button.$el.off(TAP).on(TAP, () => {
      if (button.state !== SELECTED) this.selected = button;
    });
  }

  override removeChild(button: Button<Value>): void {
    super.removeChild(button);
    this.children.delete(button.id);
  }

  override destroy(): this {
    for (const button of this.children.values()) button.$el.off(TAP);
    return super.destroy();
  }
}

function mark(button: Button, selected: boolean): void {
  button.state = selected ? SELECTED : 'default';
  button.$el.attr('aria-pressed', String(selected));
}
