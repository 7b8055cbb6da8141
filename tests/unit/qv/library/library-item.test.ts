/*
 * Covers a library item from its own record and rules to the way it is saved. The first tests use
 * items that belong to no library and look at parsing, expiry and the selected file. The later
 * ones add items to a real store, change them and load them again, because only a second object
 * shows what was written. Saving runs in the background and merges with what others have stored,
 * so many checks poll until the record has caught up.
 */
import { setProperties } from 'platform/set-properties';
import { ParameterSet } from 'qv/data/parameters/parameter-set';
import { rejected } from 'qv/execution/settled';
import { Library } from 'qv/library/library';
import { LibraryItem } from 'qv/library/library-item';
import { addItem, deviceFiles, library, reload, useLibrary } from 'support/library';
import { describe, expect, onTestFinished, test, vi } from 'vitest';

const DAY = 86_400_000;
/**
 * A fixed moment in the past, so that opening times can be placed just before or after it and
 * short periods have surely run out.
 */
const DOWNLOADED = Date.UTC(2024, 0, 10);
const FOLDER = '/__ORLANI_LIBRARY__/own';

const unbound = (fields = {}) => new LibraryItem({ id: 'a', serverURL: 's', downloadedAt: DOWNLOADED, ...fields });
const file = (name: string) => ({ name, fullPath: `${FOLDER}/${name}` });

useLibrary();

test('needs a server and an id, and a known view type', () => {
  expect(() => new LibraryItem({ id: 'a' })).toThrow('Library item must define: id, serverURL');
  expect(() => unbound({ viewType: 'PIE' })).toThrow('InvalidType');
});

test('survives its own record, and damaged metadata', () => {
  // The favorite flag is given as text and must come out as a boolean.
  const item = unbound({ content: { uid: 'a', displayName: 'Sales', versionUid: 'v1' }, favorite: 'true' });
  item.addFile(file('a.zpx'));
  const copy = new LibraryItem(item.toJSON());
  expect(copy.toJSON()).toEqual(item.toJSON());
  expect(copy).toMatchObject({ title: 'Sales', versionUID: 'v1', favorite: true, path: `${FOLDER}/a.zpx` });
  // Metadata that cannot be parsed counts as empty, so the item still opens, with no files and a
  // minimal content made from its id.
  expect(unbound({ metadata: '{oops' })).toMatchObject({ files: [], content: { uid: 'a', extension: 'zpx' } });
});

// An item is new while it is on disk and has not been opened since its download; an opening 1 ms
// before the download does not count. Recalled, expired and template items are not on disk, so
// they cannot be new.
test.each([
  { fields: {}, onDisk: true, isNew: true },
  { fields: { openedAt: DOWNLOADED + 1 }, onDisk: true, isNew: false },
  { fields: { openedAt: DOWNLOADED - 1 }, onDisk: true, isNew: true },
  { fields: { metadata: '{"recalled":true}' }, onDisk: false, isNew: false },
  { fields: { metadata: '{"expires":1}' }, onDisk: false, isNew: false },
  { fields: { metadata: '{"templates":[{"path":"/t.zpt"}]}' }, onDisk: false, isNew: false },
])('with $fields it is on disk: $onDisk, and new: $isNew', ({ fields, ...state }) => {
  expect(unbound(fields)).toMatchObject(state);
});

test('expires after its period, or never', () => {
  const item = unbound({ expirationTime: 2, expirationUnit: 'WEEKS' });
  expect(item.metadataObject.expires).toBe(DOWNLOADED + 14 * DAY);
  // The refused unit must leave the period as it was, which the next line relies on.
  expect(() => Object.assign(item, { expirationUnit: 'YEARS' })).toThrow('Expiration unit: YEARS not supported.');
  expect(item.expired).toBe(true);
  item.expirationUnit = 'OFF';
  expect(item.expired).toBe(false);
});

test('keeps its selection on the same file when another is removed', () => {
  const item = unbound();
  for (const name of ['a', 'b', 'c']) item.addFile(file(name));
  item.selectedFileIndex = 2;
  // 'c' moves from index 2 to 1, and the index must follow it. When 'c' itself goes, the selection
  // falls back to the last file left.
  item.removeFile(`${FOLDER}/a`);
  expect(item.fileName).toBe('c');
  item.removeFile(`${FOLDER}/c`);
  expect(item.fileName).toBe('b');
});

describe('saving', () => {
  test('a burst of changes is one write', async () => {
    const item = await addItem();
    const [onChange, onUpdate] = [vi.fn(), vi.fn()];
    library.on(Library.COLLECTION_CHANGE, onUpdate);
    // The library is shared by the tests in this file, so a listener left on it would also count
    // their changes.
    onTestFinished(() => void library.off(Library.COLLECTION_CHANGE, onUpdate));
    item.on(LibraryItem.EVENT_CHANGE, onChange);
    Object.assign(item, { favorite: true, title: 'Renamed', recalled: true });
    await expect.poll(() => reload(item)).toMatchObject({ favorite: true, title: 'Renamed', recalled: true });
    // Each of the three setters raises its own change event, but the library is updated once for
    // all of them.
    expect([onChange.mock.calls.length, onUpdate.mock.calls.length]).toEqual([3, 1]);
  });

  test('a change during a write, and one after a failed write, are both stored', async () => {
    const item = await addItem();
    item.title = 'First';
    item.save();
    // The first write is under way and no longer carries this title, so the item has to write once
    // more.
    item.title = 'Second';
    await expect.poll(async () => (await reload(item)).title).toBe('Second');

    // Just one write fails. The favorite flag must stay marked as unsaved, so that the write
    // caused by the next change stores both.
    const failing = vi.spyOn(library, 'patchItem').mockReturnValueOnce(rejected('full'));
    item.favorite = true;
    await expect.poll(() => failing).toHaveBeenCalled();
    item.title = 'Third';
    await expect.poll(() => reload(item)).toMatchObject({ title: 'Third', favorite: true });
  });

  test('an old object saves its own change only, and catches up with the rest', async () => {
    const old = await addItem({ downloadedAt: DOWNLOADED });
    const fresh = await reload(old);
    fresh.downloadedAt = DOWNLOADED + DAY;
    fresh.addFile(file('new.zpx'));
    // The store is now newer than `old`, which still has the earlier download date and no file.
    await library.updateItem(fresh);

    old.widgetPreferences = '{}';
    old.parameterSets = [setProperties(new ParameterSet(), { name: 'West' })];
    // Only the two fields changed on `old` may be written. Writing the whole object would bring
    // back the old download date and lose the new file.
    await old.save();
    const expected = { widgetPreferences: '{}', parameterSets: [{ name: 'West' }], path: `${FOLDER}/new.zpx` };
    // The saving object must have taken over the stored values too, not just the record.
    for (const item of [old, await reload(old)]) {
      expect(item).toMatchObject(expected);
      expect(item.downloadedAt?.valueOf()).toBe(DOWNLOADED + DAY);
    }
  });

  test('a replaced file goes once the record has let go of it, unless the new one took its path', async () => {
    const item = await addItem({ path: `${FOLDER}/a.zpx` });
    item.addFile(file('a.zpx'));
    // The new file has the same path as the one it replaces, so deleting the old path would delete
    // the new file.
    item.replaceFileAt(0, file('a.zpx'));
    await item.save();
    expect(await deviceFiles()).toEqual([`${FOLDER}/a.zpx`]);
    item.replaceFileAt(0, file('b.zpx'));
    // The stored record still names the old file at this moment. If it were deleted now and the
    // write then failed, the record would point to nothing.
    expect(await deviceFiles()).toEqual([`${FOLDER}/a.zpx`]);
    await expect.poll(deviceFiles).toEqual([]);
  });
});

// Bookmarks are dropped when a replaced file holds different content. The version decides if it is
// known: the same 'v1' keeps them despite another date. Without versions the date decides, and
// equal dates keep them despite another size. The size counts only when there is nothing else. If
// the file is not replaced, they stay even when the version differs.
test.each([
  { held: { versionUid: 'v1', dateModified: 1 }, latest: { versionUid: 'v2', dateModified: 1 }, kept: [] },
  { held: { versionUid: 'v1', dateModified: 1 }, latest: { versionUid: 'v1', dateModified: 2 }, kept: [1] },
  { held: { dateModified: 1, fileSize: 5 }, latest: { dateModified: 2, fileSize: 5 }, kept: [] },
  { held: { dateModified: 1, fileSize: 5 }, latest: { dateModified: 1, fileSize: 6 }, kept: [1] },
  { held: { fileSize: 5 }, latest: { fileSize: 6 }, kept: [] },
  { held: { versionUid: 'v1' }, latest: { versionUid: 'v2' }, isSameFile: true, kept: [1] },
])('the bookmarks of $held, replaced by $latest, are $kept', async ({ held, latest, isSameFile, kept }) => {
  const content = { uid: 'a', displayName: 'Sales' };
  const item = await addItem({ content: { ...content, ...held }, widgetPreferences: '{"bookmarks":[1]}' });
  item.content = { ...content, ...latest };
  // New content alone does not mean a new file; replacing the file is what puts the bookmarks at
  // risk.
  if (!isSameFile) item.replaceFileAt(0, file('latest.zpx'));
  await item.save();
  expect((await reload(item)).widgetPreferences).toBe(JSON.stringify({ bookmarks: kept }));
});

// A held date that cannot be read must count as older, so that the item can still be updated. A
// different version that carries the date '0' also makes the held one older.
test.each([
  { held: { versionUid: 'v2', dateModified: '2' }, latest: { versionUid: 'v1', dateModified: '1' }, isOlder: false },
  { held: { versionUid: 'v1', dateModified: '1' }, latest: { versionUid: 'v2', dateModified: '0' }, isOlder: true },
  { held: { dateModified: 'unknown' }, latest: { dateModified: '1' }, isOlder: true },
])('whether $held is older than $latest: $isOlder', ({ held, latest, isOlder }) => {
  const content = { uid: 'a', displayName: 'Sales' };
  // No id is passed, so the item has to take it from the content's uid.
  const item = new LibraryItem({ serverURL: 'https://example.test', content: { ...content, ...held } });
  expect(item.isOlderThan({ ...content, ...latest })).toBe(isOlder);
});

test('two tabs that show a document keep, change and delete bookmarks without undoing each other’s work', async () => {
  // The uid is the name in lower case, so 'A' is the bookmark 'a' renamed and not a new one.
  const textOf = (...names: string[]) =>
    JSON.stringify({ bookmarks: names.map((name) => ({ uid: name.toLowerCase(), name })) });
  const start = textOf('a', 'b', 'c');
  const first = await addItem({ widgetPreferences: start });
  // Loaded before either side changes anything, so both tabs start from the same bookmarks.
  const second = await reload(first);
  // The second argument is the text this tab started from. Comparing the two shows what it did:
  // rename 'a', delete 'b' and add 'first'.
  first.savePreferences(textOf('A', 'c', 'first'), start);
  await first.save();
  // This tab still lists 'a' and 'b', but has not changed them since the start, so it must not
  // undo the other tab's work. Its own changes are the deletion of 'c' and the new 'second'.
  second.savePreferences(textOf('a', 'b', 'second'), start);
  await second.save();
  // Both deletions hold, the new name 'A' survives, and both additions are kept, with those of the
  // tab that saved last in front.
  expect((await reload(first)).widgetPreferences).toBe(textOf('A', 'second', 'first'));
});
