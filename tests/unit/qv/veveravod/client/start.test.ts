/*
 * Checks how documents get into the library at start-up and by dropping a file, and how views are
 * loaded ahead. The tests share one library and one disk, so the samples are removed after each
 * test. Imported files are looked up under the samples account too, which is why one helper serves
 * both the sample and the drop tests.
 */
import { fileStore } from 'host/files/file-store';
import { native } from 'platform/native';
import { Library } from 'qv/library/library';
import { DOCUMENT_VIEWS, preloadDocumentViews } from 'qv/veveravod/client/document/document-views';
import { importDroppedFiles } from 'qv/veveravod/client/start/dropped-files';
import { loadSamples } from 'qv/veveravod/client/start/samples';
import { useDeviceHost } from 'support/device';
import { shop } from 'support/document-fixtures';
import { documentFile, storeDocument } from 'support/documents';
import { withFailingDisk } from 'support/failing-disk';
import { answerAlert, deviceFiles } from 'support/library';
import { loadStrings } from 'support/strings';
import { afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';

const samples = () => Library.getInstance().findByAccountID(Library.SAMPLES_ID);

useDeviceHost();
beforeAll(() => loadStrings());
afterEach(async () => {
  for (const item of await samples()) await Library.getInstance().removeItem(item);
});

test('samples are numbered by their place in the folder, added once, and passed over when unreadable', async () => {
  await fileStore.write('/app_samples/a-note.txt', new Blob(['hello']));
  await fileStore.write('/app_samples/b-damaged.zpx', new Blob(['hello']));
  // The folder order gives a-note 0, b-damaged 1 and c-shop 2, hence the id sample-2: skipped
  // files still use up a number. The capital extension must be accepted as well.
  await storeDocument(shop({ title: 'Shop' }), '/app_samples/c-shop.ZPX');
  await loadSamples();
  await loadSamples();
  expect((await samples()).map(({ id, title, isSample }) => [id, title, isSample])).toEqual([
    ['sample-2', 'Shop', true],
  ]);
});

test('a view that a bad connection kept back at the start is fetched with the next one', async () => {
  // Just the first call fails; later ones reach the real loader.
  const load = vi.spyOn(DOCUMENT_VIEWS, 'KIRVO').mockRejectedValueOnce(new Error('No network'));
  const reconnect = () => dispatchEvent(new Event('online'));
  preloadDocumentViews();
  // dispatchEvent returns true here, so the poll yields the call count. The event is repeated
  // because the failure may not have been handled yet when the first one fires.
  await expect.poll(() => reconnect() && load.mock.calls.length).toBe(2);
  // The second load has to finish before the next event, or that event could not show that a
  // loaded view is left alone.
  await load.mock.results[1].value;
  reconnect();
  expect(load).toHaveBeenCalledTimes(2);
});

describe('a dropped file', () => {
  const target = document.createElement('div');
  importDroppedFiles(target);

  /** Answers whether the app takes it. */
  function drop(name: string): boolean {
    const dataTransfer = new DataTransfer();
    dataTransfer.items.add(new File([documentFile(shop({ title: 'Shop' }))], name));
    // dispatchEvent returns false once a handler has called preventDefault, which works only on a
    // cancelable event.
    return !target.dispatchEvent(new DragEvent('drop', { dataTransfer, cancelable: true }));
  }

  beforeEach(() => {
    native.appinfo = { platform: 'browser' };
  });

  test('enters the library under its own title if it is a document, and is left to the browser if not', async () => {
    // Both files have the same content, so the name alone decides.
    expect(['shop.txt', 'shop.zpx'].map(drop)).toEqual([false, true]);
    await expect.poll(async () => (await samples()).map(({ title }) => title), { timeout: 15_000 }).toEqual(['Shop']);
  });

  // With 0 the very first write fails; with 3 the failure comes midway, when earlier writes may
  // have left something to clear away.
  test.each([0, 3])(
    'is refused in words, and leaves no file, when the disk is full after %i writes',
    async (allowed) => {
      await withFailingDisk('full', allowed, async () => {
        drop('shop.zpx');
        await answerAlert('OK');
        await expect.poll(() => document.querySelector('.alert')).toBeNull();
      });
      expect(await samples()).toEqual([]);
      expect((await deviceFiles()).filter((path) => path.includes('shop.zpx'))).toEqual([]);
    },
  );
});
