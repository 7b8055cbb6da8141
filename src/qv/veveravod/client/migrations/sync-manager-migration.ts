/*
 * Reads the sync settings and writes them straight back in the writer's form.
 */
import { readSyncSettings, writeSyncSettings } from 'qv/storage/sync-settings';

/** Completes the stored sync settings. */
export class SyncManagerMigration {
  readonly name = 'SyncManagerMigration';

  async migrate(): Promise<void> {
    writeSyncSettings(readSyncSettings());
  }
}
