import { FilePaths } from 'qv/storage/file-paths';
import { FileUtil } from 'qv/utils/file-util';

/** Throws the downloaded themes away, so that they are downloaded again when they are next needed. */
export class ThemeManagerMigration {
  readonly name = 'ThemeManagerMigration';

  async migrate(): Promise<void> {
    const failedAt = (step: string) => (cause: unknown) => {
      throw new Error(`${this.name} ${step} failed`, { cause });
    };
    const folder = await Promise.resolve(FileUtil.getDirectoryEntry(FilePaths.THEMES_PATH)).catch(
      failedAt('FileUtil.getDirectoryEntry'),
    );
    await folder.removeRecursively().catch(failedAt('directoryEntry.removeRecursively'));
  }
}
