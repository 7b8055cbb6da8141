/*
 * Builds the rows in which a setting is picked from given choices: one of them, several of them,
 * or one button of a bar. The choices of a specifier are first brought to one shape, which then
 * feeds either a row that just names what is chosen or a list inside the row. What the user picks
 * goes from the list's "change" event to the context. Values of the model come back through
 * `show`, after a small function has turned them into an array of chosen values.
 */
import { $ } from 'platform/page';
import { DRILL_DOWN_EVENT, List } from 'qv/ui/list';
import {
  type FormRow,
  openOnTap,
  type RowBuilder,
  type RowContext,
  renderRow,
} from 'qv/ui/settingsViewClasses/form-row';
import type { ChoiceTitle, Specifier } from 'qv/ui/settingsViewClasses/specifier';
import { cellType } from 'qv/ui/tableViewClasses/cell-type';
import type { CellRecord } from 'qv/ui/tableViewClasses/table-view-cell';
import choiceListTemplate from 'templates/qv/ui/settings/choice-list.html';
import cellTemplate from 'templates/qv/ui/table-view/cells/table-cell.html';
import listTemplate from 'templates/qv/ui/table-view/cells/table-cell-list.html';
import tabBarTemplate from 'templates/qv/ui/table-view/cells/table-cell-tab-bar.html';
import tabBarButtonTemplate from 'templates/qv/ui/table-view/cells/table-cell-tab-bar-button.html';

const DISCLOSURE = 'disclosure-icon';

/**
 * Anything but an array counts as nothing chosen, so a stray single value selects no item.
 */
const asList = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);

/** Also writes `options` back into the specifier's two lists. */
function choicesOf(specifier: Specifier) {
  // Object keys are strings, with integer-like ones first in ascending order: `{ b: 'B', 2: 'Two'
  // }` gives the values "2" and "b". A model that holds the number 2 doesn't match "2" in a drill
  // row, as `includes` compares without conversion.
  if (specifier.options) {
    specifier.values = Object.keys(specifier.options);
    specifier.titles = Object.values(specifier.options);
  }
  // Values and titles belong together by index. A value without a title gets an empty label.
  return (specifier.values ?? []).map((value, index) => {
    const title: ChoiceTitle | undefined = specifier.titles?.[index];
    const record = typeof title === 'object' ? title : undefined;
    return { value, label: record?.title ?? String(title ?? ''), record };
  });
}

/** A row that names what is chosen, and opens the choices on a screen of their own. */
function drillRow({ specifier, cell, openChoices }: RowContext, chosenIn: (value: unknown) => unknown[]): FormRow {
  const choices = choicesOf(specifier);
  const { $el } = renderRow({ ...cell, type: cellType.DETAILS, accessoryClassName: DISCLOSURE });
  const show = (value: unknown) => {
    // Filtering the choices, not the value, keeps their order: for choices a, b, c with the labels
    // A, B, C, the value ['c', 'a'] reads "A,C".
    const labels = choices.filter((choice) => chosenIn(value).includes(choice.value)).map(({ label }) => label);
    $el.find('.detail').text(labels.join(',') || ' ');
  };
  return { $el: openOnTap($el, openChoices), show };
}

function fillList(list: List, { specifier }: RowContext, chosenIn: (value: unknown) => unknown[]) {
  list.enabled = !specifier.readonly;
  const show = (value: unknown) => {
    list.selectedItems = chosenIn(value);
    list.validate();
  };
  return { show, destroy: () => list.destroy() };
}

function inlineList(context: RowContext, type: string): { $el: JQuery; list: List } {
  const { $el } = renderRow({ type: cellType.CUSTOM, tmpl: choiceListTemplate });
  const list = new List({ tmpl: listTemplate });
  list.itemTmpl = cellTemplate;
  list.data = choicesOf(context.specifier).map(({ value, label, record }) => {
    // Only a choice whose title is a record gets an arrow, which `multiRow` listens to.
    const arrow: CellRecord = record ? { accessoryRightClassName: DISCLOSURE } : {};
    return { ...arrow, type, value, label };
  });
  // A null clears the attribute for an item that has no key.
  $el.find('.type-inline-group').append(list.$el.attr('data-part-id', context.specifier.key ?? null));
  return { $el, list };
}

export const radioRow: RowBuilder = (context) => {
  if (context.specifier.drill) return drillRow(context, (value) => [value]);
  const { $el, list } = inlineList(context, cellType.RADIO);
  // The value is written before `chosen` is called, so that whoever reacts to the choice can
  // already read it.
  $(list).on('change', (_event, _index, value) => {
    context.write(value);
    context.chosen();
  });
  return { $el, ...fillList(list, context, (value) => [value]) };
};

export const multiRow: RowBuilder = (context) => {
  if (context.specifier.drill) return drillRow(context, asList);
  const { $el, list } = inlineList(context, cellType.CHECKBOX);
  list.multipleSelectionEnabled = true;
  let isDrillingDown = false;
  // A tap on an arrow marks the list's next "change" as a drill-down. The mark isn't set while the
  // list is disabled, so that it can't linger and swallow a later choice.
  list.$el.on('tap', '.accessory-view.right', () => {
    isDrillingDown = list.enabled !== false;
    $(document).trigger(DRILL_DOWN_EVENT);
  });
  $(list).on('change', (_event, index: number) => {
    const child = choicesOf(context.specifier)[index].record?.childViewController;
    // A marked change leaves the model alone, even if the choice has no child screen to open.
    // Otherwise the whole selection is written, not just the tapped item.
    if (!isDrillingDown) context.write(list.selectedItems);
    else if (child) context.open(child);
    isDrillingDown = false;
  });
  return { $el, ...fillList(list, context, asList) };
};

export const buttonBarRow: RowBuilder = (context) => {
  const { specifier } = context;
  const list = new List({ tmpl: tabBarTemplate, tmplModel: { id: specifier.key, className: 'state-uncollapsed' } });
  list.itemTmpl = tabBarButtonTemplate;
  // Class names are matched by position too, so with `options` they follow the order of its keys.
  list.data = choicesOf(specifier).map((choice, index) => ({ ...choice, cssClass: specifier.classNames?.[index] }));
  $(list).on('change', (_event, _index, value) => context.write(value));
  return { $el: list.$el, ...fillList(list, context, (value) => [value]) };
};
