import type { Service } from 'host/bridge';
import { openDatabase } from 'platform/device-storage';
import { completionOf, resultOf } from 'platform/idb-request';

const DATABASE = 'orlani-secure';
const STORE = 'entries';
const CIPHER = 'AES-GCM';
const KEY_BITS = 256;
const IV_BYTES = 12;

/** An encrypted text. Its key can be used from this origin, but no script can read the key out. */
interface SealedText {
  key: CryptoKey;
  iv: Uint8Array<ArrayBuffer>;
  data: ArrayBuffer;
}

let lastAction: Promise<unknown> = Promise.resolve();

/** Encrypting takes its own time, so actions wait for each other to take effect in the order of the calls. */
function inTurn<T>(action: () => Promise<T>): Promise<T> {
  const result = lastAction.then(action, action);
  lastAction = result;
  return result;
}

async function transact<T>(mode: IDBTransactionMode, ask: (store: IDBObjectStore) => IDBRequest<T>): Promise<T> {
  const opening = openDatabase(DATABASE);
  opening.onupgradeneeded = () => opening.result.createObjectStore(STORE);
  const database = await resultOf(opening);
  try {
    const transaction = database.transaction(STORE, mode);
    const request = ask(transaction.objectStore(STORE));
    await completionOf(transaction);
    return request.result;
  } finally {
    database.close();
  }
}

async function seal(text: string): Promise<SealedText> {
  const key = await crypto.subtle.generateKey({ name: CIPHER, length: KEY_BITS }, false, ['encrypt', 'decrypt']);
  const iv = crypto.getRandomValues(new Uint8Array(IV_BYTES));
  return { key, iv, data: await crypto.subtle.encrypt({ name: CIPHER, iv }, key, new TextEncoder().encode(text)) };
}

async function unseal({ key, iv, data }: SealedText): Promise<string> {
  return new TextDecoder().decode(await crypto.subtle.decrypt({ name: CIPHER, iv }, key, data));
}

/** Named texts, encrypted at rest. Browsers offer the cipher only to pages served by https or from the same machine. */
export const secureStorage: Service = {
  get: (name) =>
    inTurn(async () => {
      const sealed: SealedText | undefined = await transact('readonly', (store) => store.get(String(name)));
      return sealed ? unseal(sealed) : null;
    }),

  set: (name, text) =>
    inTurn(async () => {
      const sealed = await seal(String(text));
      await transact('readwrite', (store) => store.put(sealed, String(name)));
    }),

  remove: (name) => inTurn(() => transact('readwrite', (store) => store.delete(String(name)))),
};
