/*
 * Types into a real search screen while the test decides when each search is answered. The search
 * method parks its resolve function under the text it was asked for, so answers can be given in
 * the wrong order.
 */
import { $ } from 'platform/page';
import { SearchViewController } from 'qv/data/MenuFramework/search-view-controller';
import { showScreen, tapText, textsOf } from 'support/option-screens';
import { loadStrings } from 'support/strings';
import { beforeAll, expect, test, vi } from 'vitest';

beforeAll(() => loadStrings());

test('the latest text decides the results, and only real results can be picked', async () => {
  const answers = new Map<string, (results: object[]) => void>();
  const picked = vi.fn();
  const screen = new SearchViewController<object, number>().on('cellTapped', (_event, row) => picked(row));
  screen.searchMethod = (text) => new Promise((resolve) => answers.set(text, resolve));
  showScreen(screen);
  const type = (text: string) => {
    $('.search-header input').val(text).trigger('input');
    // Waits until the screen has asked for this text, which it passes on in lower case.
    return vi.waitUntil(() => answers.get(text.toLowerCase()), 10_000);
  };

  const [early, late] = [await type('O'), await type('OX')];
  late([]);
  // This answer belongs to an outdated text and must not replace the empty result for 'OX'.
  early([{ name: 'Oslo', data: 1 }]);
  await tapText('No Results');
  expect(textsOf('.table-cell .title')).toEqual(['No Results']);

  (await type('Os'))([{ name: 'Oslo', details: 'North', data: 1 }]);
  await tapText('Oslo');
  expect(picked.mock.calls).toEqual([[{ label: 'Oslo', detailLabel: 'North', data: 1 }]]);
});
