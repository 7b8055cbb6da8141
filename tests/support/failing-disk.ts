// A disk that gives out, beneath the real file store and the real library.
import { vi } from 'vitest';

/** A full disk still deletes. A page that is gone, as in a reload, changes nothing any more. */
const REFUSED_WRITES = { full: ['add', 'put'], gone: ['add', 'put', 'delete'] } as const;

export type DiskFault = keyof typeof REFUSED_WRITES;

const { add } = IDBObjectStore.prototype;

/** Like a lack of room, a broken constraint undoes the whole transaction with an error. */
function doom(store: IDBObjectStore): void {
  const twin = { [String(store.keyPath)]: 'twin' };
  for (const _ of [1, 2]) add.call(store, twin, store.keyPath === null ? 'twin' : undefined);
}

/** Runs the work on a disk that takes so many transactions and undoes the rest. Answers whether it undid any. */
export async function withFailingDisk(fault: DiskFault, allowed: number, work: () => unknown): Promise<boolean> {
  const transactions: IDBTransaction[] = [];
  const spies = REFUSED_WRITES[fault].map((method) => {
    const write = IDBObjectStore.prototype[method];
    return vi.spyOn(IDBObjectStore.prototype, method).mockImplementation(function (
      this: IDBObjectStore,
      ...args: unknown[]
    ) {
      const request = Reflect.apply(write, this, args);
      const isFirstWrite = !transactions.includes(this.transaction);
      if (isFirstWrite && transactions.push(this.transaction) > allowed) doom(this);
      return request;
    });
  });
  try {
    await work();
  } finally {
    for (const spy of spies) spy.mockRestore();
  }
  return transactions.length > allowed;
}
