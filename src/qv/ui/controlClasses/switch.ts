import 'css/switch.css';
import { onActivationKey } from 'qv/ui/controlClasses/keys';

interface Switch {
  $el: JQuery;
  checked: boolean;
  enabled: boolean;
}

/** Makes a tap toggle the switch. A row that holds one can do the same by triggering "tap.Checkbox" on its element. */
export function bindSwitch(control: Switch, onChange: (checked: boolean) => void): void {
  const toggle = () => {
    if (!control.enabled) return;
    control.checked = !control.checked;
    onChange(control.checked);
  };
  control.$el
    .off('.Checkbox')
    .on('tap.Checkbox', toggle)
    .on({ 'keydown.Checkbox': onActivationKey(toggle) });
}

export function drawSwitch({ $el, checked, enabled }: Switch): void {
  $el.find('input[type=checkbox]').prop('checked', checked);
  $el
    .toggleClass('state-checked', checked)
    .toggleClass('state-unchecked', !checked)
    .toggleClass('state-disabled', !enabled)
    .attr({ 'aria-checked': String(checked), 'aria-disabled': String(!enabled) });
}
