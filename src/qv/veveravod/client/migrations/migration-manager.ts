import { deviceStorage } from 'platform/device-storage';
import { native } from 'platform/native';
import { SyncManagerMigration } from 'qv/veveravod/client/migrations/sync-manager-migration';
import { ThemeManagerMigration } from 'qv/veveravod/client/migrations/theme-manager-migration';

/** A change to stored data. */
export interface Migration {
  readonly name: string;
  migrate(): PromiseLike<unknown>;
}

/** The changes that one version of the app brought. */
export interface MigrationEntry {
  version: string;
  migrations: (new () => Migration)[];
}

const VERSION_KEY = 'ORLANI_VERSION';

const MIGRATIONS: readonly MigrationEntry[] = [
  { version: '1.0.10', migrations: [ThemeManagerMigration] },
  { version: '1.0.12', migrations: [SyncManagerMigration] },
];

/** A component that `than` lacks decides nothing. */
function isNewer(version: string, than: string): boolean {
  const others = than.split('.');
  const differences = version.split('.').map((component, index) => Number(component) - Number(others[index]));
  return (differences.find(Boolean) ?? 0) > 0;
}

function raise(message: string, cause: unknown): void {
  const error = new Error(message, { cause });
  if (cause instanceof Error) error.stack = cause.stack;
  reportError(error);
}

/** Brings the stored data up to the running version. A migration that fails is reported, and the rest go on. */
export class MigrationManager {
  constructor(private readonly entries = MIGRATIONS) {}

  static migrate(): Promise<void> {
    return new MigrationManager().checkForMigrations();
  }

  async checkForMigrations(): Promise<void> {
    const stored = deviceStorage.getItem(VERSION_KEY);
    const running = native.appinfo?.versionName;

    for (const { version, migrations } of this.entries) {
      if (!isNewer(version, stored ?? running ?? '0.0.0.0')) continue;
      await Promise.all(migrations.map((Step) => this.run(new Step(), stored ?? '0.0.0', version)));
    }
    // Stored last, so that an interrupted start repeats the migrations.
    if (running) deviceStorage.setItem(VERSION_KEY, running);
  }

  private run(migration: Migration, from: string, to: string): PromiseLike<unknown> | undefined {
    try {
      return migration
        .migrate()
        .then(undefined, (cause) =>
          raise(`${migration.name} failed to migrate from version: ${from} to version ${to}`, cause),
        );
    } catch (cause) {
      const kind = cause instanceof Error ? cause.name : 'Unknown';
      raise(`${kind} error occured while trying to upgrade Orlani from version ${from} to version ${to}`, cause);
      return undefined;
    }
  }
}
