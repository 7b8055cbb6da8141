import 'css/host-date-picker.css';
import { element } from 'host/element';
import type { DatePickerPlugin } from 'platform/native/plugins';

/** The chooser belongs to the device, and so do its words: cancel and confirm. */
const LABELS: Record<string, [string, string]> = {
  en: ['Cancel', 'OK'],
  de: ['Abbrechen', 'OK'],
  es: ['Cancelar', 'Aceptar'],
  fr: ['Annuler', 'OK'],
  it: ['Annulla', 'OK'],
  ja: ['キャンセル', 'OK'],
  ko: ['취소', '확인'],
  pt: ['Cancelar', 'OK'],
  ru: ['Отмена', 'ОК'],
  tr: ['İptal', 'Tamam'],
  zh: ['取消', 'OK'],
};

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
    const [cancelLabel, confirmLabel] = LABELS[navigator.language.split('-')[0]] ?? LABELS.en;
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
      element('button', { type: 'button', textContent: cancelLabel, onclick: () => dialog.close() }),
      element('button', { type: 'submit', textContent: confirmLabel }),
    );
    dialog.append(form);
    dialog.onclose = () => dialog.remove();
    showDay();
    document.body.append(dialog);
    dialog.showModal();
  },
};
