import type { FileEntry } from 'platform/native/file-system';
import { FilePaths } from 'qv/storage/file-paths';
import { FileUtil } from 'qv/utils/file-util';
import { UidUtil } from 'qv/utils/uid-util';

/** Where a document's file belongs. */
export interface FileLocation {
  directoryPath: string;
  fileName: string;
}

/** Files may be larger than what a phone can hold twice. */
const PIECE_SIZE = 2 ** 20;

const namesOf = (path?: string | null) => (path ?? '').split(/[/\\]/).filter((name) => name !== '' && name !== '.');

/** Whether a file or folder lies strictly inside the library folder. Nothing else is the library's to delete. */
export function isInLibrary(path: string | null | undefined): path is string {
  const names = namesOf(path);
  return names[0] === FilePaths.LIBRARY_PATH && names.length > 1 && !names.includes('..');
}

/** A folder and a name that no document has yet. */
export function newLocation(): FileLocation {
  const uid = UidUtil.generateUID();
  return { directoryPath: `${FilePaths.LIBRARY_PATH}/${uid}`, fileName: uid };
}

/** The folder and name of a file, if it lies in a subfolder of the library folder. */
export function locationOf(path: string): FileLocation | undefined {
  const names = namesOf(path);
  const directoryPath = names.slice(0, -1).join('/');
  return isInLibrary(path) && isInLibrary(directoryPath)
    ? { directoryPath, fileName: names[names.length - 1] }
    : undefined;
}

/** Deletes a file that is of no further use and may be gone already. Never fails. */
export async function discardFile(path: string): Promise<void> {
  await Promise.allSettled([FileUtil.removeFileByPath(path)]);
}

/** The file at `path` if it holds the same bytes as the other. There may be none. */
export async function findSameFile(path: string | null | undefined, other: string): Promise<FileEntry | undefined> {
  const entry = await Promise.resolve(FileUtil.getFileEntry(path ?? '', null, false)).catch(() => undefined);
  if (!entry) return undefined;
  const files = [await entry.file(), await FileUtil.getFile(other)];
  const [{ size }] = files;
  if (size !== files[1].size) return undefined;
  for (let start = 0; start < size; start += PIECE_SIZE) {
    const [bytes, others] = await Promise.all(
      files.map(async (file) => new Uint8Array(await file.slice(start, start + PIECE_SIZE).arrayBuffer())),
    );
    // Calling a function for each byte takes several times as long.
    for (let index = 0; index < bytes.length; index++) if (bytes[index] !== others[index]) return undefined;
  }
  return entry;
}

/** Deletes a document's folder, and those of its files that lie elsewhere in the library folder. */
export async function eraseDocument(directoryPath: string | undefined, paths: readonly string[]): Promise<void> {
  const folder = isInLibrary(directoryPath) ? namesOf(directoryPath).join('/') : undefined;
  if (folder) await FileUtil.removeDirectory(folder, null, true);
  const strays = paths.filter((path) => isInLibrary(path) && !(folder && locationOf(path)?.directoryPath === folder));
  for (const path of new Set(strays)) {
    // Asking for the file creates it if it is missing, so that only a real refusal counts as a failure.
    await (await FileUtil.getFileEntry(path)).remove();
  }
}
