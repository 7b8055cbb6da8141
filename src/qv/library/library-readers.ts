import { deviceStorage } from 'platform/device-storage';
import { isSameServer } from 'qv/api/same-server';
import { type DocumentIdentity, isPrivate } from 'qv/library/library-record';
import { parseJsonBody } from 'qv/utils/json-body';

const READERS_KEY = 'OrlaniReaders';

/** This tab's own list. Another tab may have other users, and the stored list is for the next start. */
let readers: readonly Reader[] | undefined;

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
export function getReaders(): readonly Reader[] {
  if (!readers) {
    const stored = parseJsonBody<object>(deviceStorage.getItem(READERS_KEY));
    readers = Array.isArray(stored) ? stored : [];
  }
  return readers;
}

/**
 * Answers whether that changes anything. If not, nothing is stored either: a tab that has been left may name somebody who
 * has signed out since.
 */
export function storeReaders(users: readonly Reader[]): boolean {
  const next = users.map(({ uid, serverURL }) => ({ uid, serverURL }));
  const text = JSON.stringify(next);
  if (text === JSON.stringify(getReaders())) return false;
  readers = next;
  deviceStorage.setItem(READERS_KEY, text);
  return true;
}

/** The test for a document that may be shown. */
export function isReadable(): (document: DocumentIdentity) => boolean {
  const shown = getReaders();
  return (document) =>
    !isPrivate(document) || shown.some((reader) => reader.uid === document.userID && isSameServer(reader, document));
}
