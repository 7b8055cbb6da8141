/*
 * Exercises the document library through its public calls: querying, removing, recalling, opening
 * and watching documents by way of a collection. The tests share the one library object from the
 * support module and add records with addItem, which gives records the same id unless a test names
 * another, so many cases turn on telling copies apart. Queries pass through a LibraryFilters
 * object that is turned into JSON before findItems sees it. Removal and recall are judged twice,
 * by the files left on the device and by what the stored record then says.
 */
import { deviceStorage } from 'platform/device-storage';
import { AccountManager } from 'qv/accounts/account-manager';
import { Library } from 'qv/library/library';
import { LibraryCollection } from 'qv/library/library-collection';
import { type FilterState, LibraryFilters } from 'qv/library/library-filters';
import type { LibraryItem } from 'qv/library/library-item';
import { getReaders } from 'qv/library/library-readers';
import { LibrarySort } from 'qv/library/library-sort';
import { failureOf } from 'support/accounts';
import { withFailingDisk } from 'support/failing-disk';
import { addItem, deviceFiles, library, reload, useLibrary } from 'support/library';
import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';

const LIBRARY = '/__ORLANI_LIBRARY__';
const { SAMPLES_ID } = Library;

const titles = (items: LibraryItem[]) => items.map(({ title }) => title);

useLibrary();

describe('queries', () => {
  beforeEach(async () => {
    await AccountManager.getInstance().unlock();
    // Restricts what queries show to two users of one server. The sample belongs to neither, so it
    // appears in the table below just where the filter has samples: true.
    library.showDocumentsOf(['alex', 'sam'].map((uid) => ({ uid, serverURL: 'https://example.test' })));
    await addItem({ title: 'b (Q1)', userID: 'alex', accountID: 'harbor', viewType: 'ROVEN', favorite: true });
    await addItem({ title: 'A Q1.', userID: 'sam', accountID: 'juniper', viewType: 'KIRVO', openedAt: 5 });
    await addItem({ id: 's', title: 'Sample', userID: SAMPLES_ID, accountID: SAMPLES_ID, viewType: 'GRAVO' });
  });

  const harbor = { account: { uid: 'harbor' }, user: { uid: 'alex', serverURL: 'https://example.test' } };
  const elsewhere = { ...harbor, user: { uid: 'alex', serverURL: 'https://other.test' } };
  // The queries are matched as plain text without regard to case: "(q1" finds "b (Q1)" although a
  // bracket is special in a pattern, and "." finds the one title that contains a dot. The last row
  // keeps the uid alex but changes the server, so alex's document drops out and the sample, which
  // is not bound to that user, stays.
  test.each<[Partial<FilterState>, string[]]>([
    [{}, ['b (Q1)', 'A Q1.']],
    [{ samples: true, query: '(q1' }, ['b (Q1)']],
    [{ samples: true, query: '.' }, ['A Q1.']],
    [{ samples: true, unread: true }, ['b (Q1)', 'Sample']],
    [{ favorite: true }, ['b (Q1)']],
    [{ viewTypes: ['KIRVO', 'GRAVO'] }, ['A Q1.']],
    [harbor, ['b (Q1)']],
    [{ ...harbor, samples: true }, ['b (Q1)', 'Sample']],
    [{ ...elsewhere, samples: true }, ['Sample']],
  ])('the filters %j find %j', async (options, found) => {
    expect(titles(await library.findItems(new LibraryFilters(options).toDBJSON()))).toEqual(found);
  });

  // Two of the three records carry the id "shop", one for alex and one for sam. Without a server
  // the lookup stops at one of them; with the server it returns both.
  test('an id alone finds one copy, and with the server all', async () => {
    expect(await library.findByID('shop')).toHaveLength(1);
    expect(await library.findByID('shop', 'https://example.test')).toHaveLength(2);
  });

  test('sorts in either direction, by titles as a reader would', async () => {
    // The titles tell a reader's order from a comparison of character codes: by codes, descending,
    // the lower-case "b (Q1)" would come before "Sample".
    const found = await library.findItems(null, LibrarySort.create('title', LibrarySort.DESC));
    expect(titles(found)).toEqual(['Sample', 'b (Q1)', 'A Q1.']);
  });

  test("another tab's users change nothing here, and are not overwritten by a list that is known already", async () => {
    const users = getReaders();
    // Writes the stored list directly, as another tab would. The call after it passes the users
    // already known here, so it must not write them back, and the query still finds the three
    // documents.
    deviceStorage.setItem('OrlaniReaders', '[]');
    library.showDocumentsOf(users);
    expect(await library.findItems()).toHaveLength(3);
    expect(deviceStorage.getItem('OrlaniReaders')).toBe('[]');
  });

  test('stored filters hold no more of a user than the uid', () => {
    // The token rides along on the user object, so storing that object whole would put it into the
    // saved filters.
    const user = { uid: 'alex', oauthToken: { accessToken: 'secret' } };
    expect(JSON.stringify(new LibraryFilters({ user, account: { uid: 'harbor' } }))).not.toContain('secret');
  });
});

describe('removing and recalling', () => {
  // A second document's file, which must outlive each case. One case puts its own file in this
  // same folder, so deleting the folder of a path would take the bystander too.
  const BYSTANDER = `${LIBRARY}/other/other.zpx`;
  // The folder is given without a leading slash while the path has one, so the two spellings have
  // to be matched for the same place.
  const own = { directoryPath: '__ORLANI_LIBRARY__/own', path: `${LIBRARY}/own/a.zpx` };
  const cases = [
    { kind: 'a download', fields: own, kept: [] },
    { kind: 'an expired download', fields: { ...own, metadata: '{"expires":1}' }, kept: [] },
    { kind: 'an item without a folder', fields: { path: `${LIBRARY}/other/mine.zpx` }, kept: [] },
    { kind: 'an item whose file is in a later folder', fields: { ...own, path: `${LIBRARY}/later/a.zpx` }, kept: [] },
    ...['', '/', '__ORLANI_LIBRARY__', '__ORLANI_LIBRARY__/./', '__ORLANI_LIBRARY__/x/..', undefined].map((folder) => ({
      kind: `a sample with the folder "${folder}"`,
      fields: { directoryPath: folder, path: '/app_samples/a.zpx' },
      kept: ['/app_samples/a.zpx'],
    })),
  ];

  test.each(cases)('removing $kind deletes its own files only', async ({ fields, kept }) => {
    await addItem({ title: 'Other', path: BYSTANDER });
    await library.removeItem(await addItem(fields));
    expect(await deviceFiles()).toEqual([BYSTANDER, ...kept]);
    expect(titles(await library.findItems())).toEqual(['Other']);
  });

  test.each(cases)('recalling $kind deletes its own files only, and marks it', async ({ fields, kept }) => {
    await addItem({ path: BYSTANDER });
    const item = await addItem(fields);
    await library.removeFiles(item);
    expect(await deviceFiles()).toEqual([BYSTANDER, ...kept]);
    expect(await reload(item)).toMatchObject({ recalled: true, onDisk: false });
  });

  test('a recall deletes the files on a full device too, and marks the document once there is room', async () => {
    const item = await addItem({ path: BYSTANDER });
    // With no write allowed, the record cannot be marked, yet the files must be gone. The second
    // removeFiles therefore meets files that are already deleted and still has to set the mark.
    await withFailingDisk('full', 0, () => failureOf(library.removeFiles(item)));
    expect(await deviceFiles()).toEqual([]);
    const later = await reload(item);
    await library.removeFiles(later);
    expect(await reload(item)).toMatchObject({ recalled: true, onDisk: false });
  });

  test('closes the open document, but not for another copy of it', async () => {
    // Both items have the same id, so the check that decides whether to close must compare
    // records, not ids.
    const [open, other] = [await addItem(), await addItem()];
    const onClose = vi.fn();
    library.on(Library.EVENT_CLOSE_DOCUMENT, onClose);
    onTestFinished(() => void library.off(Library.EVENT_CLOSE_DOCUMENT, onClose));
    library.openDocument(open);
    await library.removeItem(other);
    expect(onClose).not.toHaveBeenCalled();
    // Removal is asked for through a reloaded item rather than the variable that was opened, and
    // the listener still has to be told of the opened document.
    await library.removeItem(await reload(open));
    expect(onClose).toHaveBeenCalledExactlyOnceWith(expect.anything(), true, open);
    expect(library.openLibraryItem).toBeNull();
  });
});

describe('a collection', () => {
  function collectionOf(filtersOptions: Partial<FilterState> = {}): LibraryCollection {
    const collection = new LibraryCollection({ library, filtersOptions });
    onTestFinished(() => void collection.destroy());
    return collection;
  }

  test('answers all requests made during a query by one more, with the latest filters', async () => {
    for (const title of ['North', 'South']) await addItem({ title });
    const collection = collectionOf();
    const queries = vi.spyOn(library, 'findItems');
    // Not awaited on purpose: the three changes of the query must fall while this first query is
    // running. They share one follow-up that uses "sou", so findItems runs twice in total, and the
    // first promise still resolves with the unfiltered titles.
    const first = collection.fetch();
    for (const query of ['s', 'so', 'sou']) collection.filters.query = query;
    expect(queries).toHaveBeenCalledOnce();
    expect(titles(await collection.fetch())).toEqual(['South']);
    expect(titles(await first)).toEqual(['North', 'South']);
    expect(queries).toHaveBeenCalledTimes(2);
  });

  test('passes an update to the object of the same record, not of the same id', async () => {
    const first = await addItem({ title: 'Harbor' });
    await addItem({ title: 'Juniper' });
    // The collection's own objects are held here and never fetched again, so the new title can
    // reach them only through the save of the other object. Both records share an id; matching by
    // it could rename "Juniper" as well.
    const held = await collectionOf().fetch();
    first.title = 'Renamed';
    await first.save();
    expect(titles(held)).toEqual(['Renamed', 'Juniper']);
  });

  test('of favourites loses one that is no longer marked', async () => {
    const item = await addItem({ favorite: true });
    const collection = collectionOf({ favorite: true });
    expect(await collection.fetch()).toHaveLength(1);
    item.favorite = false;
    // The change reaches the collection after the assignment has returned, so the length is polled
    // instead of read once.
    await expect.poll(() => collection.length).toBe(0);
  });
});
