/*
 * Leaves a transaction running on one connection, announces that the page is being hidden but
 * kept, and checks that a new connection can still write to the same store.
 */
import { openDatabase } from 'platform/device-storage';
import { completionOf, resultOf } from 'platform/idb-request';
import { expect, test, vi } from 'vitest';

const NAME = 'kept-page';

function connect(opening: IDBOpenDBRequest): Promise<IDBDatabase> {
  opening.onupgradeneeded = () => opening.result.createObjectStore(NAME);
  return resultOf(opening);
}

test('what a page was writing when Safari kept it does not hold up the next page', async () => {
  vi.spyOn(navigator, 'vendor', 'get').mockReturnValue('Apple Computer, Inc.');
  const database = await connect(openDatabase(NAME));
  const write = () => database.transaction(NAME, 'readwrite').objectStore(NAME);
  await resultOf(write().put(new Blob(['a']), 1));
  expect(await resultOf(write().get(1))).toBeInstanceOf(Blob);
  await expect(resultOf(write().add('b', 1))).rejects.toBeInstanceOf(DOMException);

  const unfinished = write();
  // Each answer asks the next question, so the transaction stays active and holds its lock on the
  // store; the writing below cannot start before it ends.
  const goOn = () => {
    unfinished.get(1).onsuccess = goOn;
  };
  goOn();
  dispatchEvent(new PageTransitionEvent('pagehide', { persisted: true }));
  const writing = (await connect(indexedDB.open(NAME))).transaction(NAME, 'readwrite');
  writing.objectStore(NAME).put('c', 1);
  await completionOf(writing);
});
