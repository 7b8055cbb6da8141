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
  wifiOnly: boolean;
}

const DEFAULTS: SyncSettings = { included: [], excluded: [], wifiOnly: true };

const readStored = () => parseJsonBody<SyncSettings>(deviceStorage.getItem(SYNC_SETTINGS_KEY));

/** The stored settings, as far as there are any. */
export function readSyncSettings(): Partial<SyncSettings> {
  return readStored() ?? {};
}

/** Stores some of the settings, and keeps the others. */
export function writeSyncSettings(changes: Partial<SyncSettings>): void {
  deviceStorage.setItem(SYNC_SETTINGS_KEY, JSON.stringify({ ...(readStored() ?? DEFAULTS), ...changes }));
}
