import { deviceStorage } from 'platform/device-storage';
import { describeError, getLogger } from 'platform/logging';
import type { SyncItemData } from 'qv/storage/sync-item';
import { parseJsonBody } from 'qv/utils/json-body';
import { StoredText } from 'qv/utils/stored-text';

export const SYNC_SETTINGS_KEY = 'OrlaniSyncItems';

/** What is stored about the folder sync. */
export interface SyncSettings {
  /** The followed folders, each with the documents that came from it. */
  included: readonly SyncItemData[];
  /** The folders that the user stopped following, which a portal cannot have followed again. */
  excluded: readonly SyncItemData[];
  /** Whether the sync waits for Wi-Fi, rather than use mobile data. */
  wifiOnly: boolean;
  /** Counts the changes. */
  revision: number;
}

const DEFAULTS: SyncSettings = { included: [], excluded: [], wifiOnly: true, revision: 0 };

const logger = getLogger('qv.library.SyncManager');

/**
 * The settings live in local storage, which all tabs of the hosted client share. This copy outlasts a kill of the browser:
 * without it, folders would be followed again, and documents that were deleted or withdrawn would be back.
 */
const copy = new StoredText('sync-settings.json');

const parse = (text: string | null) => parseJsonBody<SyncSettings>(text);

/** What has never been stored is as it is by default. */
export function readSyncSettings(): SyncSettings {
  return { ...DEFAULTS, ...parse(deviceStorage.getItem(SYNC_SETTINGS_KEY)) };
}

/** Stores some of the settings, and keeps the others. */
export function writeSyncSettings(changes: Partial<SyncSettings>): void {
  const settings = readSyncSettings();
  const text = JSON.stringify({ ...settings, ...changes, revision: settings.revision + 1 });
  deviceStorage.setItem(SYNC_SETTINGS_KEY, text);
  copy.save(text);
}

/** Brings back what the browser had yet to store when it was killed. Never fails. */
export async function restoreSyncSettings(): Promise<void> {
  try {
    const saved = await copy.read(parse);
    const isNewer = Number(saved?.revision) > readSyncSettings().revision;
    if (isNewer) deviceStorage.setItem(SYNC_SETTINGS_KEY, JSON.stringify(saved));
  } catch (reason) {
    logger.warn(`The copy of the sync settings could not be read: ${describeError(reason)}`);
  }
}
