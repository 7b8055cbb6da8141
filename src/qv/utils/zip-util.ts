import { getLogger } from 'platform/logging';
import { type DirectoryEntry, type Entry, FileError } from 'platform/native/file-system';
import { toDeferred } from 'qv/execution/to-deferred';
import { FileUtil, splitPath } from 'qv/utils/file-util';
import { NativeCallUtil } from 'qv/utils/native-call-util';

const PLUGIN_NAME = 'ExtractZipFile';
const logger = getLogger('qv.utils.ZipUtil');

/** Callers get a fixed reason, or none; the real one goes to the log. */
async function orFailWith<T>(step: PromiseLike<T>, reason?: string): Promise<T> {
  try {
    return await step;
  } catch (cause) {
    logger.warn('Unzip failed', cause);
    throw reason;
  }
}

function nativePath(entry: Entry): string {
  return entry.fullPath.replace(/^(file:\/\/|C:\\\\)/, '');
}

async function unzip(archivePath: string, destinationPath: string): Promise<void> {
  const archive = await orFailWith(
    FileUtil.getFileEntry(archivePath, null, false),
    'Unzip failure.  Zip file does not exist.',
  );
  const destination = await orFailWith(
    FileUtil.getDirectoryEntry(destinationPath),
    'Unzip failure.  Destination directory does not exist.',
  );
  await orFailWith(NativeCallUtil.call(PLUGIN_NAME, 'unzip', nativePath(archive), nativePath(destination)));
}

async function createUnusedFolder(path: string): Promise<DirectoryEntry> {
  const { directory, name } = splitPath(path);
  const parent = await orFailWith(FileUtil.getDirectoryEntry(directory));
  for (let attempt = 0; ; attempt++) {
    try {
      return await parent.getDirectory(attempt === 0 ? name : `${name} ${attempt}`, { create: true, exclusive: true });
    } catch (error) {
      if (!(error instanceof FileError && error.code === 'PATH_EXISTS')) throw error;
    }
  }
}

/** Unpacks archives on the device. */
export const ZipUtil = {
  PLUGIN_NAME,

  /** Unpacks into a folder, which is created when missing; by default next to the archive. */
  unzip(archivePath: string, destinationPath?: string | null): JQuery.Promise<void> {
    return toDeferred(unzip(archivePath, destinationPath ?? splitPath(archivePath).directory));
  },

  /** Creates a folder at the path or, when that is taken, at the first free one of "path 1", "path 2", ... */
  _nextAvailableDestination(path: string): JQuery.Promise<DirectoryEntry> {
    return toDeferred(createUnusedFolder(path));
  },
};
