import { Semaphore } from 'es-toolkit';
import { describeError, getLogger } from 'platform/logging';
import { HttpError, isUpToDate } from 'qv/api/http-error';
import { StorageAPI } from 'qv/api/storage-api';
import { Library } from 'qv/library/library';
import type { LibraryItem } from 'qv/library/library-item';
import type { DocumentIdentity } from 'qv/library/library-record';
import type { Content } from 'qv/storage/content';
import { type DocumentOwner, identityOf } from 'qv/storage/document-owner';
import { isUnusable } from 'qv/storage/download-failure';
import { ImportManager } from 'qv/storage/import-manager';
import type { ImportOperation } from 'qv/storage/import-operation';
import { serverFilterFunction } from 'qv/storage/server-filter-function';
import { folderUID, type SyncItem } from 'qv/storage/sync-item';
import { DeveloperOptions } from 'qv/veveravod/client/developer-options';

/** What a walk knows of earlier walks. Every call goes to storage, since walks overlap. */
export interface FolderMemory {
  /** The documents that came from the folder or its subfolders; undefined once it is no longer followed. */
  read(): Content[] | undefined;
  write(contents: Content[]): void;
  isRememberedElsewhere(document: Content): boolean;
}

export interface FolderListing {
  /** The documents in the folder and its subfolders. */
  documents: Content[];
  /** False when a subfolder gave no usable answer, so that a missing document may only have moved there. */
  isComplete: boolean;
}

/** The answers that a subfolder is closed to the account, or gone. */
const NOT_THERE_STATUSES = [403, 404];
/** Preparing hundreds of requests at once would hold the app up, and browsers send no more than these. */
const MOST_REQUESTS = 6;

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

const isUnreadable = ({ expired, recalled }: LibraryItem) => expired || recalled;

function isNotThere(failure: unknown): boolean {
  return failure instanceof HttpError && NOT_THERE_STATUSES.includes(failure.getStatus());
}

/** Calls back once a job has brought the server's version, or has found that the copy is no older. */
function whenCurrent({ promise }: ImportOperation, action: () => void): JQuery.Promise<LibraryItem> {
  return promise.done(action).fail((failure: unknown) => isUpToDate(failure) && action());
}

/** One pass over a followed folder: first ask the server what is in it, then make the library agree. */
export class FolderWalk {
  private readonly library = Library.getInstance();
  private readonly importManager = ImportManager.getInstance();
  private readonly visited = new Set<string | null>();
  private readonly requests = new Semaphore(MOST_REQUESTS);
  /** What has come since the server was asked may be missing from an answer that is late. */
  private readonly knownBefore: ReadonlySet<string>;

  constructor(
    private readonly folder: SyncItem,
    private readonly owner: DocumentOwner,
    private readonly memory: FolderMemory,
  ) {
    this.knownBefore = new Set(memory.read()?.map(({ uid }) => uid));
  }

  /** Fails when the folder itself cannot be listed. A subfolder that cannot is left out. */
  async list(uid = folderUID(this.folder)): Promise<FolderListing> {
    this.visited.add(uid);
    const entries = await this.request(uid);
    const subfolders = entries.filter(({ isFolder }) => isFolder).map(folderUID);
    const answers = await Promise.allSettled(
      subfolders.filter((child) => child && !this.visited.has(child)).map((child) => this.list(child)),
    );
    const below = answers.flatMap((answer) => (answer.status === 'fulfilled' ? answer.value.documents : []));
    return {
      documents: [...entries.filter((entry) => !entry.isFolder && serverFilterFunction(entry)), ...below],
      isComplete: answers.every((answer) =>
        answer.status === 'fulfilled' ? answer.value.isComplete : isNotThere(answer.reason),
      ),
    };
  }

  /** Resolves when the removals are done and the imports queued. */
  async apply({ documents, isComplete }: FolderListing): Promise<void> {
    const unreadable = await this.findUnreadable();
    const remembered = this.memory.read();
    if (!remembered) return;

    const listed = new Set(documents.map(({ uid }) => uid));
    const hasLeft = ({ uid }: Content) => this.knownBefore.has(uid) && !listed.has(uid);
    const departed = isComplete ? remembered.filter(hasLeft) : [];
    for (const gone of departed) {
      if (!this.memory.isRememberedElsewhere(gone)) await this.remove(gone);
      this.replaceRemembered(gone, []);
    }
    const knownDates = new Map(remembered.map(({ uid, dateModified }) => [uid, Number(dateModified)]));
    for (const document of documents) {
      const { uid, dateModified } = document;
      const isNews = !knownDates.has(uid) || Number(dateModified) > Number(knownDates.get(uid));
      if (isNews || unreadable.has(uid)) await this.fetch(document, () => this.replaceRemembered(document, [document]));
    }
  }

  /** The copies that have expired, or whose files went with a recall. What the server still lists may be fetched anew. */
  private async findUnreadable(): Promise<ReadonlySet<string>> {
    const { user, account } = this.owner;
    const items = await this.library.findByUserID(user.serverURL, String(user.uid), account.uid);
    return new Set(items.filter(isUnreadable).map(({ id }) => id));
  }

  private async request(uid: string | null): Promise<Content[]> {
    const { user, account } = this.owner;
    const types = DeveloperOptions.getInstance().documentTypes;
    await this.requests.acquire();
    try {
      return await StorageAPI.getContentsForSync(user, account, this.folder.portalUID, uid, types);
    } finally {
      this.requests.release();
    }
  }

  private identityOf({ uid, portalID }: Content): DocumentIdentity {
    const { user, account } = this.owner;
    return identityOf(user, account, { uid, portalID: portalID ?? this.folder.portalUID });
  }

  private async remove(document: Content): Promise<void> {
    const item = await this.library.findCopy(this.identityOf(document));
    if (!item) return;
    await this.library
      .removeItem(item)
      .catch((reason) => logger.warn(`Library item ${item.id} was not wholly removed: ${describeError(reason)}`));
  }

  /** Makes sure that the library gets this version, and calls back once it has it. */
  private async fetch(document: Content, onCurrent: () => void): Promise<void> {
    const identity = this.identityOf(document);
    const item = await this.library.findCopy(identity);
    // The account may have been wiped since the walk began.
    if (!this.memory.read()) return;
    const isReadable = item && !isUnreadable(item);
    if (isReadable && !item.isOlderThan(document)) {
      onCurrent();
      return;
    }
    const version = JSON.stringify([identity, document.dateModified]);
    if (isPaused(version)) return;
    const { importManager, owner } = this;
    const running = importManager.findJob(identity);
    if (running) {
      const report = (reason: unknown) =>
        logger.warn(`${document.uid} was not checked again: ${describeError(reason)}`);
      // It may have begun before this version was published.
      whenCurrent(running, () => void this.fetch(document, onCurrent).catch(report));
      return;
    }
    const job = item
      ? importManager.refresh(item, null, null, { content: document, unattended: true })
      : importManager.import(owner.user, owner.account, document, null, { unattended: true });
    whenCurrent(job, onCurrent).fail((failure: unknown) => isUnusable(failure) && pause(version));
  }

  private replaceRemembered({ uid }: Content, replacement: Content[]): void {
    const others = this.memory.read()?.filter((known) => known.uid !== uid);
    if (others) this.memory.write([...others, ...replacement]);
  }
}
