import { deviceStorage } from 'platform/device-storage';
import { PUBLIC_USER_PREFIX } from 'qv/accounts/user';
import { isSameServer } from 'qv/api/same-server';
import { type DocumentIdentity, SAMPLES_ID } from 'qv/library/library-record';
import { parseJsonBody } from 'qv/utils/json-body';

const READERS_KEY = 'OrlaniReaders';

/** A signed-in user, as far as documents name one. */
export interface Reader {
  uid?: string;
  serverURL: string;
}

/**
 * Whose private documents may be shown. The hosted client's users come and go with the site's session, in a browser that
 * others may use, so the documents of whoever is signed out stay hidden until they are back. The servers' last word counts
 * offline too. On a device, users take their documents along, unless the list of accounts was damaged: its locks and its
 * passcode policy are lost then, and so the documents are hidden until their user signs in again.
 */
export function getReaders(): Reader[] {
  const stored = parseJsonBody<object>(deviceStorage.getItem(READERS_KEY));
  return Array.isArray(stored) ? stored : [];
}

/** Answers whether that changes anything. */
export function storeReaders(readers: readonly Reader[]): boolean {
  const text = JSON.stringify(readers.map(({ uid, serverURL }) => ({ uid, serverURL })));
  if (text === deviceStorage.getItem(READERS_KEY)) return false;
  deviceStorage.setItem(READERS_KEY, text);
  return true;
}

/** The test for a document that may be shown. */
export function isReadable(): (document: DocumentIdentity) => boolean {
  const readers = getReaders();
  return ({ userID, serverURL }) =>
    !userID ||
    userID === SAMPLES_ID ||
    userID.startsWith(PUBLIC_USER_PREFIX) ||
    readers.some((reader) => reader.uid === userID && isSameServer(reader, { serverURL }));
}
