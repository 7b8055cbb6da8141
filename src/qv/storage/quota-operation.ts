import { Operation } from 'qv/execution/operation';

/** The browser's grant of persistent storage, where it has one. */
interface StorageQuota {
  queryUsageAndQuota(success: (usage: number, quota: number) => void, failure: (reason: unknown) => void): void;
  requestQuota(bytes: number, success: (granted: number) => void, failure: (reason: unknown) => void): void;
}

export const MEGABYTE = 1024 * 1024;
/** Asked for on top of what is needed, so that the user isn't asked again at every download. */
const HEADROOM = 1024 * MEGABYTE;

/** Makes sure that the browser grants enough storage. Resolves with the free or granted bytes. */
export class QuotaOperation extends Operation<number> {
  override name = 'quota-operation';
  requestedSpace = 6 * MEGABYTE;

  constructor() {
    super();
    this.executionFunction = () => {
      const storage: StorageQuota | undefined = Reflect.get(navigator, 'webkitPersistentStorage');
      return storage ? this.reserve(storage) : 0;
    };
  }

  private reserve(storage: StorageQuota): Promise<number> {
    return new Promise((resolve, reject) => {
      storage.queryUsageAndQuota((usage, quota) => {
        if (quota - usage > this.requestedSpace) resolve(quota - usage);
        else storage.requestQuota(this.requestedSpace + HEADROOM, resolve, reject);
      }, reject);
    });
  }
}
