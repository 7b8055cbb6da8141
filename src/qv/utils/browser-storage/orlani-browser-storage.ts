import { sha256 } from '@noble/hashes/sha2.js';
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js';
import { Document } from 'qv/veveravod/publisher/document';
import { CubeMetadata } from 'qv/veveravod/publisher/metadata/cube-metadata';
import { FormattedMetadata } from 'qv/veveravod/publisher/metadata/formatted-metadata';

/** A store that a publishing page may provide. */
export interface StorageWrapper {
  /** Until it is true, the wrapper has yet to raise "ready". */
  dbReady: boolean;
  on(type: 'ready', handler: () => void): unknown;
  getDocument(uid: string): PromiseLike<Document | null | undefined>;
  storeCurrentDocument(): PromiseLike<unknown>;
  get(uid: string): PromiseLike<unknown>;
  store(uid: string, value: unknown): PromiseLike<unknown>;
}

declare global {
  var OrlaniStorageWrapper: (new (options: { storeName: string; storageKey: string }) => StorageWrapper) | undefined;
}

const WRAPPER_OPTIONS = {
  document: { Document, CubeMetadata, FormattedMetadata, storeName: 'orlani_documents', storageKey: 'uid' },
  data: { storeName: 'orlani_data', storageKey: 'uid' },
};
type StoreType = keyof typeof WRAPPER_OPTIONS;

/** Its data attributes switch the caches on. */
const SWITCHES_ELEMENT_ID = 'ZP_browserStorage_cacheItems';
const OFF = ['', 'false', '0', 'null'];

function requireText(name: string, value: unknown): void {
  if (typeof value === 'string') return;
  throw new TypeError(`OrlaniBrowserStorage: Parameter '${name}' must be of type 'string'`);
}

function uidPart(parameter: unknown): string {
  if (typeof parameter === 'string') return parameter;
  if (typeof parameter === 'object' && parameter !== null) return JSON.stringify(Object.values(parameter).sort());
  throw new Error(`UID could not be created from given parameters: ${parameter} is neither a text nor an object`);
}

/** The publishing side's cache. Where the page provides no `OrlaniStorageWrapper`, every lookup and store is refused. */
export class OrlaniBrowserStorage {
  static readonly TYPE_DOCUMENT = 'document';
  static readonly TYPE_DATA = 'data';

  private static instance?: OrlaniBrowserStorage;

  private readonly wrappers: Partial<Record<StoreType, Promise<StorageWrapper>>> = {};
  private readonly missedUids = new Set<string>();

  static getInstance(): OrlaniBrowserStorage {
    OrlaniBrowserStorage.instance ??= new OrlaniBrowserStorage();
    return OrlaniBrowserStorage.instance;
  }

  get available(): boolean {
    return globalThis.OrlaniStorageWrapper !== undefined;
  }

  isCaching(cacheName: string): boolean {
    return this.available && !OFF.includes(document.getElementById(SWITCHES_ELEMENT_ID)?.dataset[cacheName] ?? '');
  }

  /** Whether a lookup under this uid found nothing, and nothing has been stored there since. */
  needsUpdatedCache(uid: string): boolean {
    return this.available && this.missedUids.has(uid);
  }

  /** Rejects unless a document with its time of update is stored. */
  async getDocument(uid: string): Promise<Document> {
    const stored = await (await this.open(OrlaniBrowserStorage.TYPE_DOCUMENT)).getDocument(uid);
    return stored?.updated ? stored : Promise.reject();
  }

  async storeCurrentDocument(updated: unknown): Promise<unknown> {
    Document.getInstance().updated = updated;
    return (await this.open(OrlaniBrowserStorage.TYPE_DOCUMENT)).storeCurrentDocument();
  }

  /** Rejects with the uid when nothing is stored. */
  getData(type: string, parameters: unknown): Promise<unknown> {
    requireText('type', type);
    const uid = this.createUid(type, parameters);
    return this.getDataForUid(uid).catch(() => {
      this.missedUids.add(uid);
      return Promise.reject({ uid });
    });
  }

  getDataForUid(uid: string): Promise<unknown> {
    requireText('uid', uid);
    return this.open(OrlaniBrowserStorage.TYPE_DATA).then(async (store) => (await store.get(uid)) ?? Promise.reject());
  }

  storeData(type: string, parameters: unknown, value: unknown): Promise<unknown> {
    requireText('type', type);
    return this.storeDataForUid(this.createUid(type, parameters), value);
  }

  async storeDataForUid(uid: string, value: unknown): Promise<unknown> {
    this.missedUids.delete(uid);
    return (await this.open(OrlaniBrowserStorage.TYPE_DATA)).store(uid, value);
  }

  /** A digest in which the order of the parameters counts, but neither the keys nor the order inside one of them. */
  createUid(type: string, ...parameters: unknown[]): string {
    return bytesToHex(sha256(utf8ToBytes(type + parameters.map(uidPart).join(''))));
  }

  private open(type: StoreType): Promise<StorageWrapper> {
    const Wrapper = globalThis.OrlaniStorageWrapper;
    if (!Wrapper) return Promise.reject();
    this.wrappers[type] ??= new Promise((resolve) => {
      const wrapper = new Wrapper(WRAPPER_OPTIONS[type]);
      if (wrapper.dbReady) resolve(wrapper);
      else wrapper.on('ready', () => resolve(wrapper));
    });
    return this.wrappers[type];
  }
}
