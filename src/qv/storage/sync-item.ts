import { Content } from 'qv/storage/content';
import { ObjectUtil } from 'qv/utils/object-util';

/** A sync item as a server or the device's storage gives it. */
export type SyncItemData = Partial<Omit<SyncItem, 'contents' | 'updateContent'>> & {
  contents?: readonly Partial<FollowedDocument>[];
};

/** A document that came from a followed folder, as the server described it then. */
export interface FollowedDocument extends Content {
  /** When a sync first found it missing from the folder, in milliseconds. The next one may remove it. */
  missingSince?: number;
  /** When a sync first found the server back at this version, in milliseconds, while the device had a later one. */
  backSince?: number;
  /** The key of its copy, while a sync is removing that. Should the app be closed meanwhile, the next one goes on. */
  leavingCopy?: number;
}

/** A server folder that the device keeps in step with the library. */
export class SyncItem {
  /** Whether the user chose the folder, rather than a portal. */
  isManual = false;
  /** The documents found in the folder at the last sync. */
  contents: FollowedDocument[] = [];
  /** Null for the top of a portal. */
  uid?: string | null;
  /** Some servers give the folder's identifier under this name. */
  source_identifier?: string;
  title?: string;
  portalUID?: string;
  accountUID?: string;
  userUID?: string;
  serverURL?: string;

  static fromObject(data: SyncItemData): SyncItem {
    const item = ObjectUtil.apply(data, new SyncItem(), null, ['contents']);
    item.contents = (data.contents ?? []).map((entry) => ObjectUtil.deserialize(entry, Content));
    return item;
  }

  /** Replaces the entry that has the `uid` of `content`, if there is one. */
  updateContent(content: Pick<Content, 'uid'>, newContent: object): void {
    const index = this.contents.findIndex(({ uid }) => uid === content.uid);
    if (index < 0) return;
    this.contents[index] = newContent instanceof Content ? newContent : ObjectUtil.deserialize(newContent, Content);
  }
}

/** The identifier of a folder under either of its names; null for the top of a portal. */
export function folderUID({ uid, source_identifier }: Pick<SyncItem, 'uid' | 'source_identifier'>): string | null {
  return uid || source_identifier || null;
}

/** Tells an account's folders apart. Two portals may use the same uids, and their tops have none. */
export function folderKey(folder: Pick<SyncItem, 'uid' | 'source_identifier' | 'portalUID'>): string {
  return `${folder.portalUID}/${folderUID(folder) ?? ''}`;
}
