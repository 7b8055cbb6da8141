/*
 * Passes a tap on the row or its accessory on to the checkbox, whose change event then reports the
 * new state to `onChange`.
 */
import 'css/settings.css';
import { Checkbox2 } from 'qv/ui/checkbox2';
import { TableViewCell2 } from 'qv/ui/tableViewClasses/table-view-cell2';
import type { View2Options } from 'qv/ui/view2';

/** A labelled row with a switch, which a tap anywhere in the row toggles. */
export class SwitchCell extends TableViewCell2 {
  readonly checkbox = new Checkbox2();
  override pressable = false;

  constructor(label: string | undefined, checked: boolean, onChange: (on: boolean) => void, options?: View2Options) {
    super({ className: 'part-checkbox', ...options });
    const { checkbox } = this;
    // Set before the listener is attached, so that the starting state isn't reported as a change.
    checkbox.checked = checked;
    checkbox.on(Checkbox2.EVENT_CHANGE, (_event, isOn) => onChange(isOn));
    this.accessoryView = checkbox;
    this.data = { label };
    // `triggerHandler` doesn't bubble, so the row doesn't receive a second tap from this one.
    const toggle = () => checkbox.$el.triggerHandler('tap.Checkbox');
    this.on(TableViewCell2.EVENT_TAP, toggle).on(TableViewCell2.EVENT_ACCESSORY_TAP, toggle);
    // The switch has answered its own taps.
    checkbox.$el.attr('aria-label', label ?? null).on('tap', (event) => event.stopPropagation());
  }

  override destroy(): this {
    this.checkbox.destroy();
    return super.destroy();
  }
}
