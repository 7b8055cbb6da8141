import { deviceStorage } from 'platform/device-storage';
import type { SyncItemData } from 'qv/storage/sync-item';
import { parseJsonBody } from 'qv/utils/json-body';

export const SYNC_SETTINGS_KEY = 'OrlaniSyncItems';

/** What local storage holds about the folder sync. */
export interface SyncSettings {
  /** The followed folders, each with the documents that came from it. */
  included: readonly SyncItemData[];
  /** The folders that the user stopped following, which a portal cannot have followed again. */
  excluded: readonly SyncItemData[];
  /** Whether the sync waits for Wi-Fi, rather than use mobile data. */
  wifiOnly: boolean;
}

const DEFAULTS: SyncSettings = { included: [], excluded: [], wifiOnly: true };

/** What has never been stored is as it is by default. */
export function readSyncSettings(): SyncSettings {
  return { ...DEFAULTS, ...parseJsonBody<Partial<SyncSettings>>(deviceStorage.getItem(SYNC_SETTINGS_KEY)) };
}

/** Stores some of the settings, and keeps the others. */
export function writeSyncSettings(changes: Partial<SyncSettings>): void {
  deviceStorage.setItem(SYNC_SETTINGS_KEY, JSON.stringify({ ...readSyncSettings(), ...changes }));
}
