/*
 * Checks when a URL field reports its text and when Enter counts as a submit. Changes and submits
 * go into one log, so their relative order is tested too.
 */
import { $ } from 'platform/page';
import { setProperties } from 'platform/set-properties';
import { UrlSpecifier } from 'qv/data/settings/url-specifier';
import { PropertyChangeEvent } from 'qv/events/property-change-event';
import { TextInputView } from 'qv/ui/settingsViewClasses/text-input-view';
import { useFrames } from 'support/frames';
import { useStage } from 'support/screens';
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';

useFrames();

function open() {
  const view = new TextInputView({ specifier: setProperties(new UrlSpecifier(), { key: 'server' }) });
  const log: unknown[] = [];
  view.on(PropertyChangeEvent.PROPERTY_CHANGE, (_event, { path, value }) => log.push(`${path}=${value}`));
  view.on(TextInputView.EVENT_SUBMIT, () => log.push('submit'));
  const $stage = useStage().append(view.el);
  view.validate();
  return { $stage, $field: view.$el.find('input[type=url]'), log };
}

test('the text is reported before a quick Enter submits, and after clearing', async () => {
  const { $stage, $field, log } = open();
  $field[0].focus();
  await userEvent.keyboard('ab{Enter}');
  // Lets pending timers run out before clearing, so a delayed second report of ab would show up in
  // the log.
  vi.advanceTimersByTime(300);
  $stage.find('.clear-button').trigger('tap');
  expect(log).toEqual(['server=a', 'server=ab', 'submit', 'server=']);
});

test('an Enter that works a button, or confirms a word of an input method, submits nothing', async () => {
  const { $stage, $field, log } = open();
  const [button] = $('<button>')
    .on('click', () => $field[0].focus())
    .appendTo($stage);
  button.focus();
  // The button is activated on keydown and moves the focus, so the keyup of the same Enter lands
  // in the field, which must ignore it.
  await userEvent.keyboard('{Enter}');
  expect(document.activeElement).toBe($field[0]);
  // Key code 229 marks a keydown taken by an input method. The keyup looks like a plain Enter, so
  // only the keydown tells them apart.
  $field.trigger($.Event('keydown', { key: 'Enter', which: 229 })).trigger($.Event('keyup', { key: 'Enter' }));
  expect(log).toEqual([]);
});
