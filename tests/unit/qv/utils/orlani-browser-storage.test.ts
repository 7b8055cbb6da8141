/*
 * Checks that documents and calculated data go through the storage class to the wrapper and back,
 * with an in-memory wrapper in place of the real one. Each test gets a new storage object, which
 * finds the wrapper class through a global, so the stub has to be set before the constructor runs.
 * Reads that miss are rejected promises, and the uid made from a name and its parameters decides
 * which entry is hit.
 */
import { OrlaniBrowserStorage, type StorageWrapper } from 'qv/utils/browser-storage/orlani-browser-storage';
import { Document } from 'qv/veveravod/publisher/document';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

/** What the publishing page would provide. It becomes ready a little later. */
class MemoryWrapper implements StorageWrapper {
  /**
   * Static, so that a test can see which store names were opened, though it never holds a wrapper
   * itself.
   */
  static readonly stores = new Map<string, Map<string, unknown>>();
  dbReady = false;
  private readonly values = new Map<string, unknown>();

  constructor({ storeName }: { storeName: string }) {
    MemoryWrapper.stores.set(storeName, this.values);
  }

  on(_type: 'ready', handler: () => void): void {
    // Deferred, so that the handler runs after the constructor that registers it has returned.
    setTimeout(handler);
  }

  get = async (uid: string) => this.values.get(uid);
  store = async (uid: string, value: unknown) => this.values.set(uid, value);
  getDocument = async (uid: string) => this.values.get(uid) as Document | undefined;
  storeCurrentDocument = () => this.store(String(Document.getInstance().uid), { ...Document.getInstance() });
}

let storage: OrlaniBrowserStorage;

beforeEach(() => {
  vi.stubGlobal('OrlaniStorageWrapper', MemoryWrapper);
  storage = new OrlaniBrowserStorage();
});

afterEach(() => vi.unstubAllGlobals());

test('a document is found once it has been stored with the time of its update', async () => {
  Document.getInstance().clear();
  Document.getInstance().assign({ uid: 'q1', title: 'Quarter' });
  await storage.storeCurrentDocument(undefined);
  // A store without an update time leaves nothing to find, and the miss rejects with no reason.
  await expect(storage.getDocument('q1')).rejects.toBeUndefined();
  await storage.storeCurrentDocument(5);
  expect(await storage.getDocument('q1')).toMatchObject({ title: 'Quarter', updated: 5 });
  expect([...MemoryWrapper.stores.keys()]).toEqual(['orlani_documents']);
});

test('data is missed until it is stored under its parameters, in whatever order these are', async () => {
  const uid = storage.createUid('levels', { a: 'x', b: 'y' });
  await expect(storage.getData('levels', { a: 'x', b: 'y' })).rejects.toEqual({ uid });
  expect(storage.needsUpdatedCache(uid)).toBe(true);
  // Stored as the list y, x but read back below as a: x, b: y. Neither the keys nor the order
  // count, so both lead to the same uid.
  await storage.storeData('levels', ['y', 'x'], 7);
  expect(storage.needsUpdatedCache(uid)).toBe(false);
  expect(await storage.getData('levels', { a: 'x', b: 'y' })).toBe(7);
});

// The parameters are spread into separate arguments. Two arguments a and b therefore differ from
// one list holding both.
test.each([
  { parameters: [['b', 'a']], isSame: true },
  { parameters: [{ 1: 'b', 2: 'a' }], isSame: true },
  { parameters: ['a', 'b'], isSame: false },
  { parameters: [['a'], ['b']], isSame: false },
])('the uid of the parameters $parameters is that of one list of a and b: $isSame', ({ parameters, isSame }) => {
  const uid = storage.createUid('levels', ['a', 'b']);
  expect(uid).toMatch(/^[0-9a-f]{64}$/);
  expect(storage.createUid('levels', ...parameters) === uid).toBe(isSame);
});
