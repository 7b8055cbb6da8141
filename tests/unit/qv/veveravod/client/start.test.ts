import { fileStore } from 'host/files/file-store';
import { native } from 'platform/native';
import { Library } from 'qv/library/library';
import { importDroppedFiles } from 'qv/veveravod/client/start/dropped-files';
import { loadSamples } from 'qv/veveravod/client/start/samples';
import { useDeviceHost } from 'support/device';
import { shop } from 'support/document-fixtures';
import { documentFile, storeDocument } from 'support/documents';
import { afterEach, expect, test } from 'vitest';

const samples = () => Library.getInstance().findByAccountID(Library.SAMPLES_ID);

useDeviceHost();
afterEach(async () => {
  for (const item of await samples()) await Library.getInstance().removeItem(item);
});

test('samples are numbered by their place in the folder, added once, and passed over when unreadable', async () => {
  await fileStore.write('/app_samples/a-note.txt', new Blob(['hello']));
  await fileStore.write('/app_samples/b-damaged.zpx', new Blob(['hello']));
  await storeDocument(shop({ title: 'Shop' }), '/app_samples/c-shop.ZPX');
  await loadSamples();
  await loadSamples();
  expect((await samples()).map(({ id, title, isSample }) => [id, title, isSample])).toEqual([
    ['sample-2', 'Shop', true],
  ]);
});

test('a dropped document enters the library under its own title; any other file is left to the browser', async () => {
  native.appinfo = { platform: 'browser' };
  const target = document.createElement('div');
  importDroppedFiles(target);
  const isTaken = (name: string) => {
    const dataTransfer = new DataTransfer();
    dataTransfer.items.add(new File([documentFile(shop({ title: 'Shop' }))], name));
    return !target.dispatchEvent(new DragEvent('drop', { dataTransfer, cancelable: true }));
  };

  expect(['shop.txt', 'shop.zpx'].map(isTaken)).toEqual([false, true]);
  await expect.poll(async () => (await samples()).map(({ title }) => title), { timeout: 15_000 }).toEqual(['Shop']);
});
