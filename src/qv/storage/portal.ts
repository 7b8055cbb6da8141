import { SyncItem, type SyncItemData } from 'qv/storage/sync-item';
import { ObjectUtil } from 'qv/utils/object-util';

/** A portal as a server or the device's storage gives it. */
export type PortalData = Partial<Omit<Portal, 'sync_folders'>> & { sync_folders?: readonly SyncItemData[] };

/** A publishing space on a server, with the folders that an account follows there. */
export class Portal {
  description = '';
  enabled = false;
  organizationUid = '';
  persistence = true;
  _public = true;
  session = { username: '' };
  sort = 1;
  sso = false;
  title = '';
  uid = '';
  sync_folders: SyncItem[] = [];

  static fromObject(data: PortalData): Portal {
    const portal = ObjectUtil.apply(data, new Portal(), null, ['sync_folders']);
    portal.sync_folders = (data.sync_folders ?? []).map(SyncItem.fromObject);
    return portal;
  }
}
