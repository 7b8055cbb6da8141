/*
 * Builds the rows whose value is typed, or set by a slider or a date chooser. Handlers turn the
 * raw text of a field into a text, number or date before they write it to the model, and `show`
 * formats a model value for the field. Most of the text handling is shared: one function renders
 * the cell and finds its field, another makes the entire row lead into it. The number, date and
 * range rows add limits and their own treatment of an empty field.
 */
import dayjs from 'dayjs';
import { clamp, isNotNil, pickBy } from 'es-toolkit';
import { native } from 'platform/native';
import { $ } from 'platform/page';
import { type FormRow, type RowBuilder, type RowContext, renderRow } from 'qv/ui/settingsViewClasses/form-row';
import { Slider } from 'qv/ui/slider';
import { cellType } from 'qv/ui/tableViewClasses/cell-type';
import type { CellRecord } from 'qv/ui/tableViewClasses/table-view-cell';
import { NumericValidator } from 'qv/validators/numeric-validator';
import sliderTemplate from 'templates/qv/ui/settings/slider.html';
import textareaTemplate from 'templates/qv/ui/settings/textarea.html';

const PLATFORMS_WITH_DATE_CHOOSER = ['Android', 'windows8'];
/** Without a last day, the browser's field takes years of up to six digits, which cannot be read back. */
const LAST_DAY = '9999-12-31';
const RANGE_DEFAULTS = { min: 0, max: 100, step: 1 };

type Field = HTMLInputElement;

/**
 * Only null and undefined become empty, so that 0 and false still show.
 */
const textOf = (value: unknown) => String(value ?? '');

/**
 * `fields` is spread last and wins over the defaults. The textarea row relies on this to replace
 * the cell type and bring its own template.
 */
function renderField({ specifier, cell }: RowContext, fields: CellRecord) {
  const { key, placeholder, readonly, maxlength } = specifier;
  const { $el } = renderRow({
    ...cell,
    type: cellType.INPUT,
    inputId: `${key}_input`,
    placeholder,
    readonly,
    maxlength,
    ...fields,
  });
  const [field] = $el.find<Field>('input, textarea');
  return { $el, field };
}

/** A tap anywhere in the row leads into its field. */
function editableRow($el: JQuery, field: Field): FormRow {
  $el.on('tap.SettingsViewController', (tap) => {
    // A tap on the field itself, or one while it has the focus, is left to the browser. Otherwise
    // the caret would jump to the end whenever the user tried to place it.
    if (field === document.activeElement || field === tap.target) return;
    field.focus();
    // Some types of input have no caret that could be placed.
    if (field.selectionStart !== null) field.setSelectionRange(field.value.length, field.value.length);
    tap.preventDefault();
  });
  return { $el, show: (value) => $(field).val(textOf(value)) };
}

function textRowWith(fields: CellRecord): RowBuilder {
  return (context) => {
    const { $el, field } = renderField(context, fields);
    // An emptied field writes an empty text, where `numberRow` writes undefined.
    $(field).on('input', () => context.writeTyped(field.value));
    return editableRow($el, field);
  };
}

export const textRow = (inputType: string): RowBuilder => textRowWith({ inputType });

export const textareaRow = textRowWith({ type: cellType.CUSTOM, tmpl: textareaTemplate });

export const numberRow: RowBuilder = (context) => {
  const { prefix, suffix, min = Number.NEGATIVE_INFINITY, max = Number.POSITIVE_INFINITY } = context.specifier;
  const affixes = { hasPrefix: true, prefixLabel: prefix, hasSuffix: true, suffixLabel: suffix };
  const { $el, field } = renderField(context, { ...affixes, pattern: '\\d*' });
  // What the validator goes back to.
  $(field).val(textOf(context.read()));
  new NumericValidator(field);
  // While typing, just the written value is clamped; the field is corrected on blur. With a
  // minimum of 5, typing "12" writes 5 after the "1" and 12 after the "2". If the user stops at
  // "1", the field turns to "5" on leaving. Correcting it earlier would make 12 impossible to
  // type.
  $(field).on('input blur', ({ type }) => {
    const typed = Number.parseFloat(field.value);
    if (type === 'input' && field.value === '') context.writeTyped(undefined);
    // Text that doesn't start with a number, such as a lone minus sign, leaves the model at its
    // last value.
    if (Number.isNaN(typed)) return;
    const value = clamp(typed, min, max);
    if (type === 'input') context.writeTyped(value);
    else if (value !== typed) field.value = String(value);
  });
  return editableRow($el, field);
};

/** A text of the form year-month-day is read in local time. */
function toDate(value: unknown): Date | undefined {
  // Numbers are not taken for timestamps: they give undefined, as null does.
  const date = value instanceof Date || typeof value === 'string' ? dayjs(value) : undefined;
  return date?.isValid() ? date.toDate() : undefined;
}

/** As a date field has it; empty for what is no date. */
function dayText(value: unknown): string {
  const date = toDate(value);
  return date ? dayjs(date).format('YYYY-MM-DD') : '';
}

/** The model gets a date, whether the device's chooser or the browser's field has given it. */
export const dateRow: RowBuilder = (context) => {
  const { readonly, selectable, minDate, maxDate } = context.specifier;
  // `selectable` keeps the field of a read-only item open to input.
  const { $el, field } = renderField(context, { inputType: 'date', readonly: readonly && !selectable });
  const show = (value: unknown) => {
    field.value = dayText(value);
  };
  field.min = dayText(minDate);
  field.max = dayText(maxDate) || LAST_DAY;
  const { datePicker, device } = native;
  // Without a native date picker or on any other platform, the browser's own field does the work.
  if (datePicker && PLATFORMS_WITH_DATE_CHOOSER.includes(device?.platform ?? 'Web')) {
    // The field would open a chooser of its own.
    $(field).css('pointer-events', 'none');
    $el.on('tap', () => {
      const limits = { minDate: toDate(minDate)?.getTime() ?? 0, maxDate: toDate(maxDate)?.getTime() ?? 0 };
      // The chooser starts at the model's date, or at the present day if there is none. Closing it
      // without a date writes nothing.
      datePicker.show({ date: toDate(context.read()) ?? new Date(), mode: 'date', ...limits }, (date) => {
        if (date) context.write(new Date(date));
      });
    });
  }
  // The time is added because a bare date is parsed as midnight UTC, which is still the day before
  // in zones west of it. An emptied field writes null.
  $(field).on('input', () => context.writeTyped(field.value ? new Date(`${field.value}T00:00`) : null));
  return { $el, show };
};

export const rangeRow: RowBuilder = ({ specifier, cell, write }) => {
  // Null and undefined are dropped before merging, since they would override the defaults: a
  // minimum of 10 with a null maximum gives 10 to 100 in steps of 1.
  const { min, max, step } = { ...RANGE_DEFAULTS, ...pickBy(specifier, isNotNil) };
  const { $el } = renderRow({
    ...cell,
    type: cellType.CUSTOM,
    tmpl: sliderTemplate,
    inputId: `${specifier.key}_input`,
    fieldInput: specifier.fieldInput,
    maxlength: String(max).length,
  });
  const slider = new Slider({ minValue: min, maxValue: max, snapInterval: step });
  slider.enabled = !specifier.readonly;
  $el.find('.inline-component').append(slider.el);
  $(slider).on(Slider.EVENT_VALUE_CHANGED, () => write(slider.value));

  const $field = $el.find<Field>('input');
  const typed = () => Number.parseFloat(textOf($field.val()));
  const show = (value: unknown) => {
    // What is no number counts as 0 and is then clamped, so with a minimum of 10 it shows as 10.
    // Showing corrects only the controls, not the model.
    const shown = clamp(Number(value) || 0, min, max);
    slider.value = shown;
    $field.val(shown);
  };
  new NumericValidator($field[0]);
  // A typed 150 writes 100 if that is the maximum. Text without a number writes nothing until the
  // field is left.
  $field.on('input', () => void (Number.isNaN(typed()) || write(clamp(typed(), min, max))));
  // A field left without a number falls back to the minimum, in the controls and in the model
  // alike.
  $field.on('blur', () => {
    if (!Number.isNaN(typed())) return;
    show(min);
    write(min);
  });
  // The slider is made by this row, which therefore has to render it on layout and destroy it in
  // the end.
  return { $el, show, layout: () => slider.render(), destroy: () => slider.destroy() };
};
