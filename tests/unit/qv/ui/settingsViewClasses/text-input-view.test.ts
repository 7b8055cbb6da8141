import { $ } from 'platform/page';
import { UrlSpecifier } from 'qv/data/settings/url-specifier';
import { PropertyChangeEvent } from 'qv/events/property-change-event';
import { TextInputView } from 'qv/ui/settingsViewClasses/text-input-view';
import { useFrames } from 'support/frames';
import { expect, test, vi } from 'vitest';

useFrames();

test('the text is reported before a quick Enter submits, and after clearing', () => {
  const view = new TextInputView({ specifier: Object.assign(new UrlSpecifier(), { key: 'server' }) });
  const log: unknown[] = [];
  view.on(PropertyChangeEvent.PROPERTY_CHANGE, (_event, { path, value }) => log.push(`${path}=${value}`));
  view.on(TextInputView.EVENT_SUBMIT, () => log.push('submit'));
  const { $el } = view;
  view.validate();
  for (const [text, key] of [
    ['a', 'a'],
    ['ab', 'b'],
    ['ab', 'Enter'],
  ]) {
    $el.find('input[type=url]').val(text).trigger($.Event('keyup', { key }));
  }
  vi.advanceTimersByTime(300);
  $el.find('.clear-button').trigger('tap');
  expect(log).toEqual(['server=a', 'server=ab', 'submit', 'server=']);
});
