/*
 * Runs the document engine in its worker, on documents stored in the device's files, and checks
 * how calls end when a file or the worker itself fails. The first tests go through OrlaniData,
 * with titleAt opening a document by its path; the last two make an EngineWorker of their own and
 * stop it when they finish.
 */
import type { FromWorker } from 'engine/worker-messages';
import { EngineWorker } from 'host/engine-worker';
import { fileStore } from 'host/files/file-store';
import { PERSISTENT_ROOT_URL } from 'platform/native/file-system';
import { OrlaniData } from 'qv/data/orlani-data';
import { useDeviceHost } from 'support/device';
import { SHOP_CSV, shop, shopTemplate } from 'support/document-fixtures';
import { openDocument, storeDocument } from 'support/documents';
import { expect, onTestFinished, test, vi } from 'vitest';

useDeviceHost();

const titleAt = async (path: string) => (await OrlaniData.getDocumentByPath(path)).title;

test('a sample answers through the bridge, the worker and the device files', async () => {
  const { reportID, document } = await openDocument('STRAVEL');
  const [first] = await OrlaniData.children(reportID, null, 0, 1, ['sales']);

  expect(document.viewType).toBe('STRAVEL');
  expect(first).toMatchObject({ title: 'Northwest', depth: 1, count: 12, leafCount: 144 });
  expect(first.data?.sales.fields[0].values[0]).toBeGreaterThan(0);
});

test('every spelling of a path opens the file that is there now', async () => {
  await storeDocument(shop({ title: 'Old' }), '/library/a.zpx');
  expect(await titleAt('/library/a.zpx')).toBe('Old');

  await storeDocument(shop({ title: 'New' }), '/library/a.zpx');
  // Without the leading slash, with doubled slashes and as a full file address, the path has to
  // lead to the same file, and to its second content rather than to what was opened earlier.
  for (const path of ['library/a.zpx', '//library//a.zpx', `${PERSISTENT_ROOT_URL}/library/a.zpx`]) {
    expect(await titleAt(path)).toBe('New');
  }
});

test('missing and damaged files fail with a message, and open reports go on working', async () => {
  const { reportID } = await openDocument(shop());
  await fileStore.write('/broken.zpx', new Blob(['PK not really']));

  await expect(titleAt('/missing.zpx')).rejects.toContain('/missing.zpx');
  await expect(titleAt('/broken.zpx')).rejects.toContain('not a ZIP archive');
  expect(await OrlaniData.children(reportID)).toHaveLength(2);
});

test('a filled-in template is written to the device', async () => {
  const report = await OrlaniData.openReport(await storeDocument(shopTemplate('/sales.csv')));
  await OrlaniData.import(report, '/library/new/filled.zpx');
  // The template's data is handed in by the test; once this call has ended, the filled document is
  // expected at the path given to import.
  const response = { httpResponse: { url: '/sales.csv', headers: {}, statusCode: 200 } };
  await OrlaniData.httpResponse(report, response, SHOP_CSV);

  expect(await titleAt('/library/new/filled.zpx')).toBe('Shop');
});

test('a worker that falls silent is given up, and the next opening gets a new one', async () => {
  const engine = new EngineWorker();
  onTestFinished(() => {
    engine.stop();
    vi.useRealTimers();
  });
  const path = await storeDocument(shop());
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  vi.stubGlobal(
    'Worker',
    class {
      /**
       * Reports itself as listening as soon as it is given a listener, and swallows what is
       * posted, so the call stays unanswered.
       */
      set onmessage(listener: (event: { data: FromWorker }) => void) {
        listener({ data: { isListening: true } });
      }
      postMessage() {}
      terminate() {}
    },
  );
  const unanswered = engine.execute('openReport', [path]);
  // The worker has been made by now, within execute, so the stub can go; the later call then gets
  // a real one.
  vi.unstubAllGlobals();

  vi.advanceTimersByTime(60_000);
  await expect(unanswered).rejects.toThrow('The document engine stopped: it was silent');
  expect(await engine.execute('openReport', [path])).toBeTruthy();
  // The watch for silence ends with the last call; an interval left over would be counted here.
  expect(vi.getTimerCount()).toBe(0);
});

test('a stopped worker fails the calls under way, and the next call starts a new one', async () => {
  const engine = new EngineWorker();
  onTestFinished(() => engine.stop());
  const path = await storeDocument(shop());

  const interrupted = engine.execute('openReport', [path]);
  // Stops within the same turn, before the worker can answer; the reason ends up in the message of
  // the failed call.
  engine.stop('out of memory');

  await expect(interrupted).rejects.toThrow('The document engine stopped: out of memory');
  expect(await engine.execute('openReport', [path])).toBeTruthy();
});
