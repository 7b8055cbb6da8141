/*
 * Assigns a row builder to each supported type of setting. The builders for choices and typed
 * fields are imported, while those for titles, switches, buttons, the inline date picker and child
 * screens are defined here. A builder takes the context of its item, renders a cell and binds its
 * events to the context's `write`, `press` or `openChild`. It returns the element, along with
 * `show` and `destroy` where the row follows the model or owns a control that it must release.
 */
import { $ } from 'platform/page';
import { SpecifierType } from 'qv/data/settings/specifier-type';
import type { Checkbox } from 'qv/ui/checkbox';
import { DatePicker } from 'qv/ui/date-picker';
import { buttonBarRow, multiRow, radioRow } from 'qv/ui/settingsViewClasses/choice-rows';
import { dateRow, numberRow, rangeRow, textareaRow, textRow } from 'qv/ui/settingsViewClasses/field-rows';
import { openOnTap, type RowBuilder, renderRow } from 'qv/ui/settingsViewClasses/form-row';
import { cellType } from 'qv/ui/tableViewClasses/cell-type';
import datePickerTemplate from 'templates/qv/ui/settings/date-picker.html';

export const TYPE_PARALLEL_CHILD = 'parallelChild';
export const TYPE_ITEM_VIEW = 'itemView';

const titleRow: RowBuilder = ({ specifier, cell }) => {
  const { $el } = renderRow({ ...cell, type: cellType.DETAILS });
  $el.children().addClass('no-event');
  const $detail = $el.find('.part-detail');
  let label = specifier.label;
  // The label stands until the model changes.
  const show = (value: unknown) => {
    // With the label "Auto", the first call shows "Auto" whatever the value is. Clearing the
    // variable then lets a second call with 7 show "7", while one without a value falls back to
    // the specifier's label.
    $detail.text(String(label ?? value ?? specifier.label ?? ' '));
    label = undefined;
  };
  return { $el, show };
};

const checkboxRow: RowBuilder = ({ specifier, cell, write }) => {
  // The name passed as `switchInstanceId` is the one under which `renderRow` returns the checkbox,
  // so it has to match the destructured property.
  const { $el, control } = renderRow<{ control: Checkbox }>({
    ...cell,
    type: cellType.SWITCH,
    switchInstanceId: 'control',
  });
  control.enabled = !specifier.readonly;
  control.$el.attr('aria-label', specifier.title ?? null);
  $(control).on('change', (_event, checked) => write(checked));
  const show = (value: unknown) => {
    // Any truthy value switches it on, even the text "false".
    control.checked = !!value;
    control.validate();
  };
  return { $el, show, destroy: () => control.destroy() };
};

/**
 * The whole row acts as the button. It has no `show`, as it displays no value.
 */
const buttonRow: RowBuilder = ({ cell, press }) => ({
  $el: renderRow({ ...cell, type: cellType.BUTTON }).$el.on('tap', press),
});

/**
 * Here only a tap on the inner button counts, not one elsewhere in the row. The button's id is the
 * plain key, and the row's id gets a suffix to keep the two apart.
 */
const innerButtonRow: RowBuilder = ({ specifier, cell, press }) => {
  const { key, innerLabel, detailLabel, buttonLabel, buttonClassName } = specifier;
  const texts = { innerLabel, detailLabel, buttonLabel, buttonClassName };
  const { $el } = renderRow({ ...cell, ...texts, type: 'inner-button', id: `${key}_label`, buttonId: key });
  return { $el: $el.on('tap', '.qv-button', press) };
};

const datePickerRow: RowBuilder = ({ specifier, cell, read, write }) => {
  const { $el } = renderRow({ ...cell, type: cellType.CUSTOM, tmpl: datePickerTemplate });
  // A limit given as text is a path from the model's root, so "range.start" stands for the date
  // found there. A date is used as it is. Both are read once, while the row is built.
  const limitAt = (path?: Date | string) => (typeof path === 'string' ? read(path) : path);
  const settings = {
    date: read(),
    minDate: limitAt(specifier.minDate),
    maxDate: limitAt(specifier.maxDate),
    dateFormat: specifier.dateFormat,
    dateStyle: specifier.dateStyle,
  };
  const picker = new DatePicker();
  // Empty settings are left out so that they don't overwrite what the picker starts with.
  Object.assign(picker, Object.fromEntries(Object.entries(settings).filter(([, value]) => value)));
  // Bound after the settings are assigned, so that a change they might raise isn't written back to
  // the model.
  $(picker).on('change', () => write(picker.date));
  return { $el: $el.append(picker.el) };
};

/**
 * Serves both child types, which differ only in `parallelDetails`. The cell's class name is
 * repeated because the new one replaces it.
 */
const childRow: RowBuilder = ({ specifier, cell, openChild }) => {
  const { $el } = renderRow({
    ...cell,
    type: cellType.DETAILS,
    className: `${cell.className} child-row`,
    detailLabel: specifier.label,
    accessoryClassName: 'disclosure-icon',
    accessoryClassNameLeft: specifier.leftAccessoryView,
    parallelDetails: specifier.type === TYPE_PARALLEL_CHILD,
  });
  return { $el: openOnTap($el, openChild) };
};

/** How the row of each type is rendered and bound. */
export const FORM_ROWS: Record<string, RowBuilder | undefined> = {
  [SpecifierType.TYPE_TITLE]: titleRow,
  [SpecifierType.TYPE_TEXT]: textRow('text'),
  [SpecifierType.TYPE_EMAIL]: textRow('email'),
  [SpecifierType.TYPE_URL]: textRow('url'),
  [SpecifierType.TYPE_PHONE]: textRow('tel'),
  [SpecifierType.TYPE_PASSWORD]: textRow('password'),
  [SpecifierType.TYPE_TEXTAREA]: textareaRow,
  [SpecifierType.TYPE_NUMBER]: numberRow,
  [SpecifierType.TYPE_DATE]: dateRow,
  [SpecifierType.TYPE_RANGE]: rangeRow,
  [SpecifierType.TYPE_DATE_PICKER]: datePickerRow,
  [SpecifierType.TYPE_CHECKBOX]: checkboxRow,
  [SpecifierType.TYPE_RADIO]: radioRow,
  [SpecifierType.TYPE_MULTI]: multiRow,
  [SpecifierType.TYPE_BUTTON_BAR]: buttonBarRow,
  [SpecifierType.TYPE_BUTTON]: buttonRow,
  [SpecifierType.TYPE_INNER_BUTTON]: innerButtonRow,
  [SpecifierType.TYPE_CHILD]: childRow,
  [TYPE_PARALLEL_CHILD]: childRow,
  [TYPE_ITEM_VIEW]: () => {
    throw new Error('Not implemented');
  },
};
