import { Semaphore } from 'es-toolkit';
import { getLogger } from 'platform/logging';
import { APIError, apiErrorIn } from 'qv/api/api-error';
import { HttpError } from 'qv/api/http-error';
import { StorageAPI } from 'qv/api/storage-api';
import { Library } from 'qv/library/library';
import type { LibraryItem } from 'qv/library/library-item';
import { type Content, isNewer } from 'qv/storage/content';
import { type DocumentOwner, identityOf } from 'qv/storage/document-owner';
import { isUnusable } from 'qv/storage/download-failure';
import { ImportManager } from 'qv/storage/import-manager';
import { serverFilterFunction } from 'qv/storage/server-filter-function';
import { type FollowedDocument, folderKey, folderUID, type SyncItem } from 'qv/storage/sync-item';
import { DeveloperOptions } from 'qv/veveravod/client/developer-options';

/**
 * Changes what is remembered of the documents in each of an account's followed folders. It reads and writes all of the
 * settings, so call it once for many documents. Resolves when the change is sure to outlast the app.
 */
export type UpdateMemory = (change: (folder: SyncItem) => FollowedDocument[]) => Promise<unknown>;

export interface FolderListing {
  folder: SyncItem;
  /** The documents in the folder and its subfolders. */
  documents: Content[];
  /** False when a subfolder gave no usable answer, so that a missing document may only have moved there. */
  isComplete: boolean;
}

const NOT_FOUND = 404;
/** Preparing hundreds of requests at once would hold the app up, and browsers send no more than these. */
const MOST_REQUESTS = 6;
/** Several syncs may follow at once, as when the app starts. One odd moment of the server must not pass for two. */
const BETWEEN_MISSES_MS = 60_000;

/** A server may send rubbish for once, so what could not be read is fetched again, but each time after twice as long. */
const FIRST_PAUSE_MS = 30_000;
/** A server that sent rubbish all day may be well again, and then the device should soon have its documents. */
const LONGEST_PAUSE_MS = 15 * 60_000;
/** The current pause of each version that could not be read, by `Date.now`, which goes on while the device sleeps. */
const pauses = new Map<string, { start: number; end: number }>();

function pause(version: string): void {
  const last = pauses.get(version);
  const length = last ? Math.min(2 * (last.end - last.start), LONGEST_PAUSE_MS) : FIRST_PAUSE_MS;
  const start = Date.now();
  pauses.set(version, { start, end: start + length });
}

/** A clock that was set back ends the pause. */
function isPaused(version: string): boolean {
  const { start, end } = pauses.get(version) ?? { start: 0, end: 0 };
  return start <= Date.now() && Date.now() < end;
}

const logger = getLogger('qv.library.SyncManager');

const copyKey = (portalID: string | undefined, uid: string) => `${portalID}/${uid}`;

/** Whether the server says that a subfolder is gone, or closed to the account. A locked device hears a refusal too. */
function isNotThere(failure: unknown): boolean {
  if (!(failure instanceof HttpError)) return false;
  return failure.getStatus() === NOT_FOUND || apiErrorIn(failure).code === APIError.ACCESS_DENIED;
}

/** One pass over an account's followed folders: first ask the server what is in them, then make the library agree. */
export class FolderWalk {
  private readonly importManager = ImportManager.getInstance();
  private readonly requests = new Semaphore(MOST_REQUESTS);
  private readonly startedAt = Date.now();

  constructor(
    private readonly owner: DocumentOwner,
    private readonly updateMemory: UpdateMemory,
  ) {}

  /** Fails when the folder itself cannot be listed. A subfolder that cannot is left out. */
  async list(folder: SyncItem): Promise<FolderListing> {
    const visited = new Set<string | null>();
    const walk = async (uid: string | null): Promise<FolderListing> => {
      visited.add(uid);
      const entries = await this.request(folder.portalUID, uid);
      const subfolders = entries.filter(({ isFolder }) => isFolder).map(folderUID);
      const answers = await Promise.allSettled(subfolders.filter((child) => child && !visited.has(child)).map(walk));
      const below = answers.flatMap((answer) => (answer.status === 'fulfilled' ? answer.value.documents : []));
      return {
        folder,
        documents: [...entries.filter((entry) => !entry.isFolder && serverFilterFunction(entry)), ...below],
        isComplete: answers.every((answer) =>
          answer.status === 'fulfilled' ? answer.value.isComplete : isNotThere(answer.reason),
        ),
      };
    };
    return walk(folderUID(folder));
  }

  /** Resolves when the removals are done and the imports queued. */
  async apply(listings: readonly FolderListing[]): Promise<void> {
    const library = Library.getInstance();
    const { user, account } = this.owner;
    const items = await library.findByUserID(user.serverURL, String(user.uid), account.uid);
    const copies = new Map(items.map((item) => [copyKey(item.portalID, item.id), item]));
    const listed = new Map(listings.map((listing) => [folderKey(listing.folder), listing]));
    const stillThere = new Set(listings.flatMap(({ documents }) => documents.map(({ uid }) => uid)));
    const departed: LibraryItem[] = [];

    const stored = this.updateMemory((folder) => {
      const listing = listed.get(folderKey(folder));
      const copyOf = ({ portalID, uid }: Content) => copies.get(copyKey(portalID ?? folder.portalUID, uid));
      const contents = listing ? this.compare(folder, listing, copyOf) : folder.contents;
      const kept = new Set(contents.map(({ uid }) => uid));
      for (const uid of kept) stillThere.add(uid);
      departed.push(...folder.contents.filter(({ uid }) => !kept.has(uid)).flatMap((gone) => copyOf(gone) ?? []));
      return contents;
    });
    // What is removed while it is remembered would pass for a document that the user has deleted, and never come back.
    await stored;
    for (const item of departed.filter(({ id }) => !stillThere.has(id))) {
      await library
        .removeItem(item)
        .catch((reason) => logger.warn(`Library item ${item.id} was not wholly removed`, reason));
    }
  }

  /** What to remember of a folder from now on. Starts to fetch what the library lacks. */
  private compare(
    folder: SyncItem,
    { documents, isComplete }: FolderListing,
    copyOf: (document: Content) => LibraryItem | undefined,
  ): FollowedDocument[] {
    const contents = new Map(folder.contents.map((known) => [known.uid, known]));
    const listed = new Set(documents.map(({ uid }) => uid));
    for (const known of isComplete ? folder.contents : []) {
      if (listed.has(known.uid)) continue;
      const now = Date.now();
      // The clock may have been set back.
      const missingSince = Math.min(known.missingSince ?? now, now);
      if (this.startedAt - missingSince < BETWEEN_MISSES_MS) contents.set(known.uid, { ...known, missingSince });
      else contents.delete(known.uid);
    }
    for (const document of documents) {
      const copy = copyOf(document);
      const known = contents.get(document.uid);
      const isReadable = copy && !copy.expired && !copy.recalled;
      if (isReadable && !copy.isOlderThan(document)) {
        contents.set(document.uid, document);
        continue;
      }
      if (known) contents.set(document.uid, { ...known, missingSince: undefined });
      // The user has deleted what is known but not there, and won't want it back until there is another version.
      if (copy || !known || isNewer(document, known)) this.fetch(folder, document, copy);
    }
    return [...contents.values()];
  }

  private async request(portalUID: string | undefined, uid: string | null): Promise<Content[]> {
    const { user, account } = this.owner;
    const types = DeveloperOptions.getInstance().documentTypes;
    await this.requests.acquire();
    try {
      return await StorageAPI.getContentsForSync(user, account, portalUID, uid, types);
    } finally {
      this.requests.release();
    }
  }

  /** Has the library get this version, and remembers it then. */
  private fetch(folder: SyncItem, document: Content, copy: LibraryItem | undefined): void {
    const { importManager } = this;
    const { user, account } = this.owner;
    const identity = identityOf(user, account, { ...document, portalID: document.portalID ?? folder.portalUID });
    const version = JSON.stringify([identity, document.versionUid, document.dateModified]);
    if (isPaused(version)) return;
    const running = importManager.findJob(identity);
    if (running) {
      // It may have begun before this version was published.
      running.promise.done((item) => {
        if (item.isOlderThan(document)) this.fetch(folder, document, item);
        else this.remember(folder, document);
      });
      return;
    }
    const job = copy
      ? importManager.refresh(copy, null, null, { content: document, unattended: true })
      : importManager.import(user, account, document, null, { unattended: true });
    job.promise
      .done(() => this.remember(folder, document))
      .fail((failure: unknown) => isUnusable(failure) && pause(version));
  }

  private remember(folder: SyncItem, document: Content): void {
    const others = ({ contents }: SyncItem) => contents.filter(({ uid }) => uid !== document.uid);
    this.updateMemory((item) => (folderKey(item) === folderKey(folder) ? [...others(item), document] : item.contents));
  }
}
