import { Semaphore } from 'es-toolkit';
import { getLogger } from 'platform/logging';
import { APIError, apiErrorIn } from 'qv/api/api-error';
import { HttpError } from 'qv/api/http-error';
import { StorageAPI } from 'qv/api/storage-api';
import { Library } from 'qv/library/library';
import type { Content } from 'qv/storage/content';
import { type DocumentOwner, identityOf } from 'qv/storage/document-owner';
import { isUnusable } from 'qv/storage/download-failure';
import { type DueDocument, type FolderListing, planSync } from 'qv/storage/folder-plan';
import { ImportManager } from 'qv/storage/import-manager';
import { serverFilterFunction } from 'qv/storage/server-filter-function';
import { folderKey, folderUID, type SyncItem } from 'qv/storage/sync-item';
import { DeveloperOptions } from 'qv/veveravod/client/developer-options';

/**
 * Changes the `contents` of an account's followed folders, and answers what `change` does. It reads and writes all the
 * settings, so call it once for many documents. `stored` resolves when the change is sure to outlast the app.
 */
export type ChangeMemory = <Result>(change: (folders: SyncItem[]) => Result) => {
  result: Result;
  stored: Promise<unknown>;
};

const NOT_FOUND = 404;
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
    private readonly changeMemory: ChangeMemory,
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
    const { user, account } = this.owner;
    const items = await Library.getInstance().findByUserID(user.serverURL, String(user.uid), account.uid);
    const { result: plan, stored } = this.changeMemory((folders) => planSync(folders, listings, items, this.startedAt));
    for (const due of plan.due) this.fetch(due);
    await stored;
    for (const item of plan.leaving) {
      await Library.getInstance()
        .removeItem(item)
        .catch((reason) => logger.warn(`Library item ${item.id} was not wholly removed`, reason));
    }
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
  private fetch({ folder, document, copy }: DueDocument): void {
    const { importManager } = this;
    const { user, account } = this.owner;
    const identity = identityOf(user, account, { ...document, portalID: document.portalID ?? folder.portalUID });
    const version = JSON.stringify([identity, document.versionUid, document.dateModified]);
    if (isPaused(version)) return;
    const running = importManager.findJob(identity);
    if (running) {
      // It may have begun before this version was published.
      running.promise.done((item) => {
        if (item.isOlderThan(document)) this.fetch({ folder, document, copy: item });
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
    this.changeMemory((folders) => {
      for (const item of folders.filter((other) => folderKey(other) === folderKey(folder))) {
        item.contents = [...item.contents.filter(({ uid }) => uid !== document.uid), document];
      }
    });
  }
}
