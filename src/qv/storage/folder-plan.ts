import { partition } from 'es-toolkit';
import type { LibraryItem } from 'qv/library/library-item';
import { type Content, isNewer, isOther } from 'qv/storage/content';
import { type FollowedDocument, folderKey, type SyncItem } from 'qv/storage/sync-item';

export interface FolderListing {
  folder: SyncItem;
  /** The documents in the folder and its subfolders. */
  documents: Content[];
  /** False when a subfolder gave no usable answer, so that a missing document may only have moved there. */
  isComplete: boolean;
}

/** A version to fetch, and the copy that it replaces. */
export interface DueDocument {
  folder: SyncItem;
  document: Content;
  copy?: LibraryItem;
}

export interface SyncPlan {
  due: DueDocument[];
  /** The copies to remove. */
  leaving: Set<LibraryItem>;
}

/** Several syncs may follow at once, as when the app starts. One odd moment of the server must not pass for two. */
const BETWEEN_MISSES_MS = 60_000;
/** A part of the server may be behind for minutes, and the bookmarks of a later version would go with it. */
const BETWEEN_RETURNS_MS = 10 * 60_000;

const copyKey = (portalID: string | undefined, uid: string) => `${portalID}/${uid}`;

/**
 * Compares an account's followed folders with its copies. What to remember of a folder becomes its `contents`. `startedAt`
 * is when the server was first asked.
 */
export function planSync(
  folders: readonly SyncItem[],
  listings: readonly FolderListing[],
  items: readonly LibraryItem[],
  startedAt: number,
): SyncPlan {
  const plan: SyncPlan = { due: [], leaving: new Set() };
  const copies = new Map(items.map((item) => [copyKey(item.portalID, item.id), item]));
  const listed = new Map(listings.map((listing) => [folderKey(listing.folder), listing]));
  const sorted = folders.map((folder) => {
    const keyOf = ({ uid }: Content) => copyKey(folder.portalUID, uid);
    // What has been removed is forgotten, so that it may come back. The user may also have fetched it by hand since.
    const remembered = folder.contents.filter(
      (known) => !known.leavingCopy || known.leavingCopy === copies.get(keyOf(known))?._dbID,
    );
    const listing = listed.get(folderKey(folder));
    const [staying, gone] = listing ? sortOut(remembered, listing, startedAt) : [remembered, []];
    return { folder, documents: listing?.documents ?? [], staying, gone, keyOf };
  });
  const stillThere = new Set(sorted.flatMap(({ documents, staying, keyOf }) => [...documents, ...staying].map(keyOf)));

  for (const { folder, documents, staying, gone, keyOf } of sorted) {
    const contents = new Map(staying.map((known) => [known.uid, known]));
    for (const known of gone) {
      const copy = copies.get(keyOf(known));
      if (!copy || stillThere.has(keyOf(known))) continue;
      plan.leaving.add(copy);
      contents.set(known.uid, { ...known, leavingCopy: copy._dbID });
    }
    for (const document of documents) {
      const copy = copies.get(keyOf(document));
      const known = contents.get(document.uid);
      const isReadable = copy && !copy.expired && !copy.recalled;
      const backSince = isReadable ? findReturn(copy, document, known) : undefined;
      const isTakenBack = backSince !== undefined && startedAt - backSince >= BETWEEN_RETURNS_MS;
      const isCurrent = isReadable && !copy.isOlderThan(document) && !isTakenBack;
      if (isCurrent) contents.set(document.uid, { ...document, backSince });
      // The user has deleted what is known but not there, and won't want it back until there is another version.
      else if (copy || !known || isNewer(document, known)) plan.due.push({ folder, document, copy });
    }
    folder.contents = [...contents.values()];
  }
  return plan;
}

/**
 * When a sync first found the server back at an earlier version than the copy's. It takes two syncs to tell, since one may
 * have met a part of the server that is behind.
 */
function findReturn({ content }: LibraryItem, document: Content, known?: FollowedDocument): number | undefined {
  if (!isOther(document, content)) return undefined;
  const now = Date.now();
  const since = isOther(document, known) ? undefined : known?.backSince;
  return Math.min(since ?? now, now);
}

/** Tells what a folder remembers and still has, or may have, from what two syncs have missed. */
function sortOut(remembered: readonly FollowedDocument[], { documents, isComplete }: FolderListing, startedAt: number) {
  const listed = new Set(documents.map(({ uid }) => uid));
  const now = Date.now();
  const seen = remembered.map((known): FollowedDocument => {
    if (listed.has(known.uid)) return { ...known, missingSince: undefined, leavingCopy: undefined };
    // The clock may have been set back.
    return isComplete ? { ...known, missingSince: Math.min(known.missingSince ?? now, now) } : known;
  });
  return partition(seen, ({ missingSince = startedAt }) => !isComplete || startedAt - missingSince < BETWEEN_MISSES_MS);
}
