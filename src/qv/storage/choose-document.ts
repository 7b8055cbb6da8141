import type { UserStorageEvent } from 'qv/events/user-storage-event';
import { Library } from 'qv/library/library';
import { identityOf } from 'qv/storage/document-owner';
import { seeThrough } from 'qv/storage/download-failure';
import { ImportManager } from 'qv/storage/import-manager';

/** Whoever uses a mouse may double-click a document to open it. The second click must not give the download up. */
const DOUBLE_CLICK_MS = 500;

/** Opens the library's copy of a server document if it is current. Otherwise it starts the download, or cancels it. */
export async function chooseDocument({ content, user, account }: UserStorageEvent): Promise<void> {
  const library = Library.getInstance();
  const identity = identityOf(user, account, content);
  const item = await library.findCopy(identity);
  if (item?.onDisk && !item.isOlderThan(content)) {
    library.openDocument(item);
    return;
  }

  const imports = ImportManager.getInstance();
  const running = imports.findJob(identity);
  if (running) {
    if (Date.now() - running.queuedAt > DOUBLE_CLICK_MS) running.cancel();
  } else seeThrough(imports.import(user, account, content));
}
