import { StorageAPI } from 'qv/api/storage-api';
import { ResourceType } from 'qv/api/v2/resource-type';
import type { Content } from 'qv/storage/content';
import type { DocumentOwner } from 'qv/storage/document-owner';
import { folderUID } from 'qv/storage/sync-item';

const DOCUMENT_TYPES = ['zpx', 'zpt'];

/**
 * The server's record of a document as it is now, or nothing if it cannot be had. A version-1 server answers no question
 * about a single document, so there the portal's folders are searched, level by level.
 */
export async function latestContent(
  owner: DocumentOwner,
  document: Content,
  unattended: boolean,
): Promise<Content | undefined> {
  const { user, account } = owner;
  const { portalID, uid } = document;
  try {
    return await StorageAPI.getResourceInfo(user, account, portalID, ResourceType.DOCUMENT, uid, unattended);
  } catch {
    // A listing would have a visitor sign in.
    return user.isPublic ? undefined : searchPortal(owner, document, unattended).catch(() => undefined);
  }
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
