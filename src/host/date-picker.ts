import 'css/host-date-picker.css';
import { showDeviceDialog } from 'host/device-dialog';
import { element } from 'host/element';
import { words } from 'host/words';
import type { DatePickerPlugin } from 'platform/native/plugins';

/** The local day of a moment, as a date input writes it. */
function toDayText(time: Date | number): string {
  const date = new Date(time);
  return new Date(Date.UTC(date.getFullYear(), date.getMonth(), date.getDate())).toISOString().split('T')[0];
}

/** Local midnight of a day; without the time of day, the text would be read as UTC. */
function fromDayText(text: string): Date {
  return new Date(`${text}T00:00`);
}

/** A modal dialog around the browser's own date field, which brings the calendar and checks the limits. */
export const datePicker: DatePickerPlugin = {
  show({ date, minDate, maxDate }, onChosen) {
    const dialog = element('dialog', { className: 'host-date-picker' });
    const heading = element('span', {});
    const input = element('input', {
      type: 'date',
      required: true,
      value: toDayText(date),
      min: minDate ? toDayText(minDate) : '',
      max: maxDate ? toDayText(maxDate) : '',
    });
    const showDay = () => {
      if (input.value) heading.textContent = fromDayText(input.value).toLocaleDateString([], { dateStyle: 'full' });
    };
    const label = element('label', { oninput: showDay });
    const form = element('form', { method: 'dialog', onsubmit: () => onChosen(fromDayText(input.value)) });

    label.append(heading, input);
    form.append(
      label,
      element('button', { type: 'button', textContent: words.cancel, onclick: () => dialog.close() }),
      element('button', { type: 'submit', textContent: words.confirm }),
    );
    dialog.append(form);
    showDay();
    dialog.onclose = showDeviceDialog(dialog, () => dialog.close());
  },
};
