/*
 * Lays out sample buttons, button bars, checkboxes and search fields, one card for each kind.
 * `row` puts the elements of a card in one wrapping container, and `bar` builds a bar whose first
 * button is selected. Ordinary, disabled, selected and prefilled states appear side by side for
 * comparison.
 */
import { section } from 'dev/specimen';
import { $ } from 'platform/page';
import { setProperties } from 'platform/set-properties';
import { Button } from 'qv/ui/button';
import { ButtonBar } from 'qv/ui/button-bar';
import { Checkbox } from 'qv/ui/checkbox';
import { TextInput } from 'qv/ui/text-input';
import { ButtonFactory } from 'qv/utils/button-factory';
import searchTemplate from 'templates/qv/ui/search-input.html';

const row = (...content: JQuery[]) => $('<div class="dev-actions">').append(content);

/**
 * Needs at least one button, since the first becomes the selection. The 100% flex basis gives the
 * bar a whole line of the wrapping row, so two bars stack instead of sharing a line.
 */
function bar(...buttons: Button<string>[]): JQuery {
  const buttonBar = new ButtonBar<string>();
  for (const button of buttons) buttonBar.addChild(button);
  buttonBar.selected = buttons[0];
  return buttonBar.$el.css('flex', '1 0 100%');
}

export function show(holder: HTMLElement): void {
  const types = ['back', 'edit', 'done', 'plus', 'search', 'help'];
  row(
    ...types.map((type) => ButtonFactory.create(type)),
    ButtonFactory.create({ type: 'save', enabled: false }),
    new Button({ label: 'Filter', icon: 'filter-icon', iconPosition: 'left' }).$el,
  ).appendTo(section(holder, 'Buttons'));

  // The second bar has icons without text, so the value doubles as the accessible label: 'next'
  // gives the icon class 'next-icon' and the label 'next'.
  row(
    bar(...['Day', 'Week', 'Month'].map((label) => new Button({ label, value: label }))),
    bar(...['next', 'previous'].map((value) => new Button({ icon: `${value}-icon`, value, ariaLabel: value }))),
  ).appendTo(section(holder, 'Button bars'));

  const states = [{ checked: true }, { checked: false }, { checked: true, enabled: false }];
  row(...states.map((state) => setProperties(new Checkbox(), state).$el)).appendTo(section(holder, 'Switches'));

  // Both fields use the search template. The first stays empty and the second starts with text, so
  // the two looks can be compared.
  const fields = ['', 'Regional'].map((value) => setProperties(new TextInput({ tmpl: searchTemplate }), { value }));
  row(...fields.map(({ $el }) => $el.css('flex', '1 0 100%'))).appendTo(section(holder, 'Search field'));
}
