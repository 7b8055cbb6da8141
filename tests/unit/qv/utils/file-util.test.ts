/*
 * Runs the file and archive utilities against a simulated device whose files live in IndexedDB.
 * The tests write through FileUtil, act, and then list folders or read contents to prove both the
 * effect and the absence of side effects. The archive tests store a zip with the same functions
 * and unpack it from there, so they depend on the behaviour checked in the first group.
 */
import { range } from 'es-toolkit';
import { strToU8, zipSync } from 'fflate';
import { FilePaths } from 'qv/storage/file-paths';
import { FileUtil } from 'qv/utils/file-util';
import { ZipUtil } from 'qv/utils/zip-util';
import { useDeviceHost } from 'support/device';
import { describe, expect, test, vi } from 'vitest';

useDeviceHost();

const namesIn = async (path: string) => (await FileUtil.readDirectory(path)).map((entry) => entry.name);
/**
 * The utilities promise no more than something thenable, so the result is turned into a native
 * promise before its rejection is examined.
 */
const failureOf = (promise: PromiseLike<unknown>) => expect(Promise.resolve(promise)).rejects;

describe('files', () => {
  test('a file written into new folders, shortened and moved over another reads back exactly', async () => {
    expect(await FileUtil.write('a/b/c.txt', null, 'a rather long text')).toBe('a/b/c.txt');
    // Shorter than the first text, so leftovers of the old content would show at the end. It takes
    // 7 bytes for 6 characters, as "ü" needs two in UTF-8, and the size below counts bytes.
    await FileUtil.write('a/b/c.txt', null, 'kürzer');
    await FileUtil.write('d/target.txt', null, 'old');

    expect(await FileUtil.moveFile('a/b/c.txt', 'd/target.txt')).toMatchObject({ fullPath: '/d/target.txt' });

    expect(await FileUtil.read('d/target.txt')).toBe('kürzer');
    // Moving the last file away leaves its folder behind, empty.
    expect(await namesIn('a/b')).toEqual([]);
    const { size, localURL, fullPath } = await FileUtil.getFile('d/target.txt');
    expect([size, localURL, fullPath]).toEqual([7, 'cdvfile://localhost/persistent/d/target.txt', '/d/target.txt']);
  });

  test('bytes read as each type', async () => {
    await FileUtil.write('bytes', null, new Uint8Array([0, 200, 65]));
    expect([...new Uint8Array(await FileUtil.read('bytes', null, 'ARRAY_BUFFER'))]).toEqual([0, 200, 65]);
    // A binary string has one character per byte, so 200 becomes U+00C8 without any text decoding.
    expect(await FileUtil.read('bytes', null, 'BINARY_STRING')).toBe('\u0000\u00c8A');
    expect(await FileUtil.read('bytes', null, 'DATA_URL')).toMatch(/^data:.*;base64,AMhB$/);
    await failureOf(FileUtil.read('bytes', null, 'WORDS' as never)).toThrow('Unknown readType: WORDS');
  });

  test('a missing file reads as empty and exists afterwards, but cannot be removed or moved', async () => {
    // Reading creates the missing file, which is why none.json is listed below. Removing and
    // moving do not create theirs, and a failed move leaves the target's content alone.
    expect(await FileUtil.read('library/none.json')).toBe('');
    await FileUtil.write('library/kept', null, 'kept');

    await failureOf(FileUtil.removeFileByPath('library/missing')).toThrow('NOT_FOUND');
    await failureOf(FileUtil.moveFile('library/missing', 'library/kept')).toThrow('NOT_FOUND');

    expect(await namesIn('library')).toEqual(['kept', 'none.json']);
    expect(await FileUtil.read('library/kept')).toBe('kept');
  });

  test('a browser that stores no blobs keeps their bytes', async () => {
    // The real method is taken before the spy replaces it, so that entries without a blob can
    // still be stored. It needs the original object store as its this.
    const { put } = IDBObjectStore.prototype;
    vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(function (this: IDBObjectStore, entry) {
      // Refuses an entry as a browser without blob storage would. Both the write and the move have
      // to recover by storing the bytes in another form.
      if (entry.content instanceof Blob) throw new DOMException('No blobs', 'DataCloneError');
      return put.call(this, entry);
    });
    await FileUtil.write('private/file', null, 'words');
    await FileUtil.moveFile('private/file', 'private/moved');
    expect(await FileUtil.read('private/moved')).toBe('words');
  });

  test('an aborted write leaves the content as it was', async () => {
    await FileUtil.write('file', null, 'before');
    const writer = await FileUtil.getFileWriter('file');
    const writing = writer.write('after');
    // Aborts in the same turn, before the write has been awaited: the promise must reject and the
    // old content must survive.
    writer.abort();
    await expect(writing).rejects.toThrow();
    expect(await FileUtil.read('file')).toBe('before');
  });

  test('removing a folder takes only that folder, however its path is spelled', async () => {
    // The neighbours share the prefix "library/x". A space sorts before the slash and "0" directly
    // after it, so a range of keys drawn too widely would take one of them along.
    for (const path of ['library/x/deep/a', 'library/x 1/b', 'library/x0/c']) await FileUtil.write(path);
    await failureOf(FileUtil.removeDirectory('library/x')).toThrow('NOT_EMPTY');

    // Extra slashes are ignored, and true allows removing a folder with content, which the call
    // above refused. Removing a folder that does not exist succeeds.
    await FileUtil.removeDirectory('/library//x/', null, true);
    await FileUtil.removeDirectory('library/never-there');

    expect(await namesIn('library')).toEqual(['x 1', 'x0']);
    expect(await namesIn('library/x0')).toEqual(['c']);
    expect(await namesIn('library/x')).toEqual([]);
  });

  // These spellings come down to the root, with either kind of slash. Even the recursive flag must
  // not let them through, or the whole storage would be emptied.
  test.each(['', '/', './', 'library/..', 'library\\..'])('the folder "%s" is never removed', async (path) => {
    await FileUtil.write('library/a');
    await failureOf(FileUtil.removeDirectory(path, null, true)).toThrow('INVALID_PATH');
    expect(await namesIn('library')).toEqual(['a']);
  });

  // A ".." is refused even where the path would stay inside the root, and so is a path without a
  // file name. The empty listing shows that no parent folder was created before the refusal.
  test.each(['library/../a', 'library/..', 'library/'])('nothing is written to "%s"', async (path) => {
    await failureOf(FileUtil.write(path)).toThrow('INVALID_PATH');
    expect(await namesIn('')).toEqual([]);
  });

  test('escaped names come back as they were', () => {
    expect(FileUtil.escape("a.b_c's")).toBe("a_DOT_b_UNDERSCORE_c's");
    // The literal "_DOT_" at the end is the hard case. With its underscores escaped it contains
    // the marker for a dot again, so unescaping in the wrong order would give a dot instead.
    const text = 'https://host:80/\\?"<>|%*_DOT_';
    expect(FileUtil.escape(text)).toMatch(/^\w+$/);
    expect(FileUtil.unescape(FileUtil.escape(text))).toBe(text);
  });

  test.each([
    ['file:', 'file:///android_asset/www/help/'],
    ['ms-appx:', 'ms-appx:///www/help/'],
    ['https:', 'https://host/www/help/'],
    ['other:', 'www/help/'],
  ])('on a %s page an asset is at %s', (protocol, address) => {
    expect(FilePaths.relativeToAbsolute('www/help/', { protocol, origin: 'https://host' })).toBe(address);
    // An https address stays absolute on the way back; the other forms return to the relative
    // path.
    expect(FilePaths.absoluteToRelative(address)).toBe(protocol === 'https:' ? address : 'www/help/');
  });
});

describe('archives', () => {
  const writeZip = (files: Parameters<typeof zipSync>[0]) =>
    FileUtil.write('themes/t.zip', null, zipSync(files).slice());

  test('an archive unpacks next to itself or into a new folder', async () => {
    // The empty folder is included because it has no file whose path would create it on the way.
    await writeZip({ 'theme.json': strToU8('{}'), images: { 'logo.svg': strToU8('<svg/>') }, empty: {} });
    await ZipUtil.unzip('themes/t.zip');
    await ZipUtil.unzip('themes/t.zip', 'other/place');
    expect(await namesIn('themes')).toEqual(['empty', 'images', 't.zip', 'theme.json']);
    expect(await FileUtil.read('other/place/images/logo.svg')).toBe('<svg/>');
  });

  test.each(['../evil', 'a/../../evil', '..\\evil', '/evil', 'good/evil'])(
    'the entry "%s" fails it whole',
    async (name) => {
      await writeZip({ good: strToU8('1'), [name]: strToU8('2') });
      await failureOf(ZipUtil.unzip('themes/t.zip')).toBeUndefined();
      // "good" comes first in the archive, yet it must not remain either: one bad name leaves
      // nothing unpacked. In the last row "good" would have to be a file and a folder at once.
      expect([await namesIn(''), await namesIn('themes')]).toEqual([['themes'], ['t.zip']]);
    },
  );

  // One excess per row: 20 MiB from a single entry, 10,000 nested folders, or 2000 files. In the
  // first, theme.json is harmless by itself but must not be left behind.
  test.each<[what: string, entries: Parameters<typeof zipSync>[0]]>([
    ['inflates without end', { 'theme.json': strToU8('{}'), 'logo.png': new Uint8Array(20 * 2 ** 20) }],
    ['nests folders without end', { [`${'a/'.repeat(10_000)}logo.png`]: strToU8('') }],
    ['has files without end', Object.fromEntries(range(2000).map((n) => [`${n}.png`, strToU8('')]))],
  ])('an archive that %s is refused', async (_what, entries) => {
    await writeZip(entries);
    await failureOf(ZipUtil.unzip('themes/t.zip')).toBeUndefined();
    expect(await namesIn('themes')).toEqual(['t.zip']);
  });

  test('a missing or damaged archive fails', async () => {
    await failureOf(ZipUtil.unzip('t.zip')).toBe('Unzip failure.  Zip file does not exist.');
    // Looking for the archive must not create it, unlike read(), which creates a missing file.
    expect(await namesIn('')).toEqual([]);
    await FileUtil.write('t.zip', null, 'not an archive');
    await failureOf(ZipUtil.unzip('t.zip')).toBeUndefined();
  });

  test('folders that are asked for at once get names of their own', async () => {
    // The requests overlap, so a name must be claimed in the same step that finds it free;
    // otherwise two callers could both get "Theme". Sorting removes the order in which they
    // finish.
    const folders = await Promise.all([1, 2, 3].map(() => ZipUtil._nextAvailableDestination('themes/Theme')));
    expect(folders.map((folder) => folder.name).sort()).toEqual(['Theme', 'Theme 1', 'Theme 2']);
  });
});
