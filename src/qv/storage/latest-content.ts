import { StorageAPI } from 'qv/api/storage-api';
import { ResourceType } from 'qv/api/v2/resource-type';
import type { Content } from 'qv/storage/content';
import type { DocumentOwner } from 'qv/storage/document-owner';
import { folderUID } from 'qv/storage/sync-item';

const DOCUMENT_TYPES = ['zpx', 'zpt'];

/** The server's record of a document as it is now, or nothing if it cannot be had. Version 1 has no such request. */
export async function askForContent(
  { user, account }: DocumentOwner,
  { portalID, uid }: Content,
  unattended: boolean,
): Promise<Content | undefined> {
  try {
    return await StorageAPI.getResourceInfo(user, account, portalID, ResourceType.DOCUMENT, uid, unattended);
  } catch {
    return undefined;
  }
}

/** Like `askForContent`, but otherwise searches the portal's folders, level by level, which may take long. */
export async function latestContent(
  owner: DocumentOwner,
  document: Content,
  unattended: boolean,
): Promise<Content | undefined> {
  const record = await askForContent(owner, document, unattended);
  // A listing would have a visitor sign in.
  if (record || owner.user.isPublic) return record;
  return searchPortal(owner, document, unattended).catch(() => undefined);
}

async function searchPortal(
  { user, account }: DocumentOwner,
  { portalID, uid }: Content,
  unattended: boolean,
): Promise<Content | undefined> {
  const visited = new Set<string | null>();
  let level: (string | null)[] = [null];
  while (level.length > 0) {
    for (const folder of level) visited.add(folder);
    const listings = level.map((folder) =>
      StorageAPI.getContents(user, account, portalID, folder, DOCUMENT_TYPES, undefined, undefined, unattended),
    );
    const entries = (await Promise.all(listings)).flat();
    const found = entries.find((entry) => !entry.isFolder && entry.uid === uid);
    if (found) return found;
    level = entries
      .filter(({ isFolder }) => isFolder)
      .map(folderUID)
      .filter((folder) => !visited.has(folder));
  }
  return undefined;
}
