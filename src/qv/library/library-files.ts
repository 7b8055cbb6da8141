import { FilePaths } from 'qv/storage/file-paths';
import { FileUtil } from 'qv/utils/file-util';
import { UidUtil } from 'qv/utils/uid-util';

/** Where a document's file belongs. */
export interface FileLocation {
  directoryPath: string;
  fileName: string;
}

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
