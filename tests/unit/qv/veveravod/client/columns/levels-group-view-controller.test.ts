/*
 * Drives the screen for choosing columns by taps and checks which members of a group are selected
 * when the group is opened.
 */
import { $ } from 'platform/page';
import { ColumnsModel } from 'qv/veveravod/client/columns/columns-model';
import { LevelsGroupViewController } from 'qv/veveravod/client/columns/levels-group-view-controller';
import { showScreen, tapText, textsOf } from 'support/option-screens';
import { loadStrings } from 'support/strings';
import { beforeAll, expect, test } from 'vitest';

beforeAll(() => loadStrings());

// Tapping another column leaves the group's own selection alone. Tapping the group off and on
// again selects every member, including the one that was hidden.
test.each([
  { taps: ['Sales'], members: ['Units'] },
  { taps: ['Stock', 'Stock'], members: ['Value', 'Units'] },
])('after taps on $taps, a group with a hidden member opens with $members shown', async ({ taps, members }) => {
  const subcolumns = [
    { title: 'Value', isVisible: false },
    { title: 'Units', isVisible: true },
  ];
  const columns = [
    { title: 'Sales', isVisible: true },
    { title: 'Stock', isVisible: true, subcolumns },
  ];
  showScreen(new LevelsGroupViewController({ columnsModel: new ColumnsModel({ columns }) }));
  await tapText(...taps);
  $('.type-disclosure .accessory-view.right').trigger('tap');
  // Polled because the group's screen does not have to be there as soon as the tap returns.
  await expect.poll(() => textsOf('.state-selected .title'), { timeout: 10_000 }).toEqual(members);
});
