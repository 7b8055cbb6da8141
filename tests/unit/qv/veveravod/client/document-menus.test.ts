/*
 * Goes through the menus around an open document: More, bookmarks, sharing, the creator's card and
 * help. Each screen is put into a navigation controller on the test stage and used as a person
 * would, by tapping rows found by their text. Delegates and callbacks are mocks, so that the tests
 * see what a tap reports and how often.
 */
import { toMailtoLink } from 'host/email-composer';
import { native } from 'platform/native';
import { $ } from 'platform/page';
import { WidgetBookmark } from 'qv/data/bookmarks/widget-bookmark';
import { NavigationController } from 'qv/ui/navigation-controller';
import type { ViewController } from 'qv/ui/view-controller';
import { BookmarksViewController } from 'qv/veveravod/client/bookmarks/bookmarks-view-controller';
import { NewBookmarkViewController } from 'qv/veveravod/client/bookmarks/new-bookmark-view-controller';
import { CreatorViewController } from 'qv/veveravod/client/overflow/creator-view-controller';
import { HelpViewController } from 'qv/veveravod/client/overflow/help-view-controller';
import { OverflowViewController } from 'qv/veveravod/client/overflow/overflow-view-controller';
import { shareMessage } from 'qv/veveravod/client/overflow/share-message';
import { useDeviceHost } from 'support/device';
import { useStage } from 'support/screens';
import { expect, onTestFinished, test, vi } from 'vitest';

useDeviceHost();

/**
 * Destroying the navigation at the end of the test keeps its rows from being around in the next
 * one.
 */
function show(rootViewController: ViewController): JQuery {
  const navigation = new NavigationController({ rootViewController });
  onTestFinished(() => navigation.destroy());
  return navigation.$el.appendTo(useStage());
}

/**
 * Rows that are in the page but hidden do not count, so a deleted row drops out once it is no
 * longer visible.
 */
const rowsOf = ($screen: JQuery) =>
  $screen.find('.table-cell').filter((_, cell) => cell.checkVisibility({ visibilityProperty: true }));

/**
 * Waits until exactly one visible row contains the text. Two matches also keep it waiting, so
 * texts should be unique on the screen.
 */
function row($screen: JQuery, text: string): Promise<JQuery> {
  return vi.waitFor(() => {
    const $row = rowsOf($screen).filter(`:contains(${text})`);
    expect($row).toHaveLength(1);
    return $row;
  }, 10_000);
}

test('More runs an item inside the menu, unless it is disabled, and marks the items that open a screen', async () => {
  const callback = vi.fn();
  const items = [
    { label: 'Share', enabled: false, callback },
    { label: 'Refresh', action: true, callback },
  ];
  const $screen = show(new OverflowViewController({ items }));
  const $share = (await row($screen, 'Share')).trigger('tap');
  const $refresh = (await row($screen, 'Refresh')).trigger('tap');

  // One call for two taps: the disabled Share did not run, and Refresh did.
  expect(callback).toHaveBeenCalledExactlyOnceWith(null, true);
  expect($share.hasClass('state-disabled')).toBe(true);
  // Share has an arrow because it is not marked as an action; Refresh is, and has none.
  expect([$share, $refresh].map(($row) => $row.find('.chevron').length)).toEqual([1, 0]);
});

test('a tap on the arrow of a row in More counts for the row', async () => {
  const callback = vi.fn();
  const $screen = show(new OverflowViewController({ items: [{ label: 'Info', callback }] }));
  // The tap starts on the arrow and bubbles up to the row. It must run the callback once, not once
  // for each element.
  (await row($screen, 'Info')).find('.chevron').trigger('tap');
  expect(callback).toHaveBeenCalledOnce();
});

test('deleting a bookmark edits the document’s own list, and the rows that are left still lead to theirs', async () => {
  const bookmarks = ['First', 'Second', 'Third'].map((name) => new WidgetBookmark(1, { name }));
  const delegate = { bookmarkSelected: vi.fn(), bookmarkDeleted: vi.fn(), newBookmarkButtonTouchUpInside: vi.fn() };
  const $screen = show(new BookmarksViewController({ delegate, bookmarks }));

  (await row($screen, 'Second')).find('[data-part-id="delete-button"]').trigger('tap');
  // The array passed in is itself changed, not a copy, as the document goes on using it.
  expect(bookmarks.map(({ name }) => name)).toEqual(['First', 'Third']);
  expect(delegate.bookmarkDeleted).toHaveBeenCalledOnce();

  // The deleted row may remain visible for a moment, so the count is polled before the next tap.
  await expect.poll(() => rowsOf($screen).length).toBe(2);
  (await row($screen, 'Third')).trigger('tap');
  // Third has moved from index 2 to 1. A row that remembered its old index would now lead nowhere.
  expect(delegate.bookmarkSelected.mock.calls[0][0].data).toBe(bookmarks[1]);

  // Edit mode is switched on once and has to last through both deletions.
  const $edit = $screen.find('.part-action-edit').trigger('tap');
  for (const name of ['First', 'Third']) {
    expect($edit.is(':enabled')).toBe(true);
    (await row($screen, name)).find('[data-part-id="delete-button"]').trigger('tap');
  }
  // With the list empty there is nothing left to edit, so the button is disabled and also no
  // longer pressed.
  expect([$edit.is(':enabled'), $edit.attr('aria-pressed')]).toEqual([false, 'false']);
});

// An empty field falls back on the suggested name, while typed text is kept as it is, spaces
// included.
test.each([
  { typed: '', name: 'Suggested' },
  { typed: ' West ', name: ' West ' },
])('typing "$typed" and Enter names a bookmark "$name"', ({ typed, name }) => {
  const delegate = { newBookmarkCreated: vi.fn(), newBookmarkCancelled: vi.fn() };
  const $screen = show(new NewBookmarkViewController({ delegate, defaultBookmarkName: 'Suggested' }));
  // Both key events are sent, as a real key press would do, and together they may create just one
  // bookmark.
  $screen
    .find('input')
    .val(typed)
    .trigger($.Event('keydown', { key: 'Enter' }))
    .trigger($.Event('keyup', { key: 'Enter' }));
  expect(delegate.newBookmarkCreated).toHaveBeenCalledExactlyOnceWith(name);
});

test.each(['Android', 'browser'])('the share e-mail of %s reads as paragraphs, with the title as it is', (platform) => {
  Object.assign(native.device ?? {}, { platform });
  // Title and address contain characters that are special in HTML and in URLs, to show that they
  // arrive neither escaped nor cut off.
  const title = '<img src=x> & co';
  const address = 'https://a.example/?x="><img>';
  // Parsing the finished link undoes its percent-encoding, so the checks see what a mail program
  // would.
  const { searchParams } = new URL(toMailtoLink(shareMessage({ title }, address)));

  expect(searchParams.get('subject')).toBe(title);
  // A run of line breaks of either kind counts as one paragraph break, so the platforms may differ
  // in it.
  const paragraphs = searchParams.get('body')?.split(/[\r\n]+/) ?? [];
  expect(paragraphs).toEqual(expect.arrayContaining([title, address]));
  expect(paragraphs.at(-1)).toMatch(/^Publish your own .*https:\/\/orlani\.example$/);
});

test('the creator’s card shows only what is known', () => {
  const $screen = show(
    new CreatorViewController({ model: { name: 'Dana', title: 'CFO', department: 'Finance', email: 'd@x.example' } }),
  );
  expect($screen.text()).toMatch(/Dana\s*CFO - Finance[\s\S]*work\s*d@x.example/);
  // The label main belongs to a detail that the model does not have, so it must be missing along
  // with the value.
  expect($screen.text()).not.toContain('main');
});

test.each([
  ['KIRVO', 'Kirvo Tips'],
  ['STRAVEL', 'Stravel Tips'],
  ['CAROUSEL', 'Roven Tips'],
])('help for %s is the page "%s"', async (viewType, title) => {
  // The address is relative, so the slash makes it start at the root of the test server and not at
  // the test page.
  const page = await fetch(`/${new HelpViewController({ viewType }).model.sourceUrl}`);
  expect(await page.text()).toContain(`<title>${title}</title>`);
});
