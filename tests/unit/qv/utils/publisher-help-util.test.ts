/*
 * Renders the help button through the template helper and checks which address it opens. The
 * strings are real ones with a small help section laid over them, so a topic can have an address
 * or lack one.
 */
import { $ } from 'platform/page';
import 'qv/utils/global-template-util';
import { LocalizationStringHandler } from 'qv/utils/localization-string-handler';
import { loadStrings } from 'support/strings';
import { expect, onTestFinished, test } from 'vitest';

test.each([
  ['View', 'https://help/view?a=1&b=2'],
  ['Filters', 'https://help/'],
])('the help button for %s leads to %s', async (topic, address) => {
  await loadStrings();
  const strings = LocalizationStringHandler.getInstance();
  const { keys } = strings;
  // The handler is a shared instance, so its keys are put back for whatever runs next.
  onTestFinished(() => void Object.assign(strings, { keys }));
  // The entry for Filters is merely a reference to its own key, which counts as no address and
  // leads to the default.
  const help = {
    view_url: 'https://help/view?a=1&b=2',
    filters_url: 't(help.filters_url)',
    default_url: 'https://help/',
  };
  strings.keys = { ...keys, veveravod_publisher: { help } };

  const markup = $.templates('{{:~getVeveravodHelpButton(topic)}}').render({ topic });
  const [button] = $(markup);
  expect(button).toMatchObject({ href: address, target: '_blank', ariaLabel: 'Help' });
});
