import { deviceStorage } from 'platform/device-storage';
import { getLogger } from 'platform/logging';
import type { SyncItemData } from 'qv/storage/sync-item';
import { parseJsonBody } from 'qv/utils/json-body';
import { type Counted, LastingRecord } from 'qv/utils/lasting-record';

export const SYNC_SETTINGS_KEY = 'OrlaniSyncItems';

/** What is stored about the folder sync. */
export interface SyncSettings extends Counted {
  /** The followed folders, each with the documents that came from it. */
  included: readonly SyncItemData[];
  /** The folders that the user stopped following, which a portal cannot have followed again. */
  excluded: readonly SyncItemData[];
  /** Whether the sync waits for Wi-Fi, rather than use mobile data. */
  wifiOnly: boolean;
}

const DEFAULTS: SyncSettings = { included: [], excluded: [], wifiOnly: true, revision: 0 };

const logger = getLogger('qv.library.SyncManager');

/**
 * All tabs of the hosted client share the settings. Without those of the last seconds, folders would be followed again, and
 * documents that were deleted or withdrawn would be back.
 */
const settings = new LastingRecord<SyncSettings>('sync-settings.json', {
  read: () => ({ ...DEFAULTS, ...parseJsonBody<SyncSettings>(deviceStorage.getItem(SYNC_SETTINGS_KEY)) }),
  write: (content) => deviceStorage.setItem(SYNC_SETTINGS_KEY, JSON.stringify(content)),
});

/** What has never been stored is as it is by default. */
export function readSyncSettings(): SyncSettings {
  return settings.read();
}

/** Stores some of the settings, and keeps the others. Resolves when they are sure to outlast a kill. Never fails. */
export function writeSyncSettings(changes: Partial<SyncSettings>): Promise<void> {
  return settings.write(changes);
}

/** Brings back what the browser had yet to store when it was killed. Never fails. */
export async function restoreSyncSettings(): Promise<void> {
  try {
    await settings.restore();
  } catch (reason) {
    logger.warn('The copy of the sync settings could not be read', reason);
  }
}
