/*
 * Covers how the view for an opened document is chosen, and how a link names the selection to
 * start with. Links are parsed from text alone, while the view choice runs on a real opened
 * document and its filters. Malformed links must give undefined and not throw.
 */
import { OrlaniData } from 'qv/data/orlani-data';
import { LibraryItem } from 'qv/library/library-item';
import { chooseView, selectedTitleOf } from 'qv/veveravod/client/document/view-choice';
import { useDeviceHost } from 'support/device';
import { openDocument } from 'support/documents';
import { expect, test } from 'vitest';

useDeviceHost();

// Of the two keys in the first selection, the value of the later one, Market, is the title. The
// ampersand in it must be escaped, or it would end the parameter.
test.each([
  { defaults: '{"selections":[{"Region":"West","Market":"Reno & Tahoe"}]}', title: 'Reno & Tahoe' },
  { defaults: '{"selections":[]}', title: undefined },
  { defaults: '{"selections":[null]}', title: undefined },
  { defaults: '{"selections":', title: undefined },
])('a link whose defaults are $defaults selects $title', ({ defaults, title }) => {
  expect(selectedTitleOf(`orlani://host?type=document&defaults=${encodeURIComponent(defaults)}`)).toBe(title);
});

test('a link with a broken escape selects nothing', () => {
  // The last escape has one digit too few, which makes decodeURIComponent throw.
  expect(selectedTitleOf('orlani://host?defaults=%E0%A4%A')).toBeUndefined();
});

test('a dashboard with two levels opens on its first leaf, and a grid gets no filter list', async () => {
  const { reportID, document } = await openDocument('ROVEN');
  const libraryItem = new LibraryItem({ id: 'sales', serverURL: 'https://harbor.example' });
  const open = {
    reportID,
    document,
    libraryItem,
    filters: await OrlaniData.children(reportID),
    title: '',
    appServiceResource: null,
  };
  const [firstLeaf] = await OrlaniData.leaves(reportID);

  expect(await chooseView(open)).toMatchObject(['ROVEN', { selectedFilter: { title: firstLeaf.title } }]);
  // The empty array stands in for a missing choice, so that the expectation fails and not the
  // destructuring.
  const [name, options] = (await chooseView({ ...open, document: { ...document, viewType: 'GRAVO' } })) ?? [];
  expect([name, options?.viewType, options?.filters]).toEqual(['STRAVEL', 'GRAVO', undefined]);
});
