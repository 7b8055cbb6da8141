import { FileError, PERSISTENT_ROOT_URL } from 'platform/native/file-system';

export const ROOT = '/';

/** The one spelling of a path or a file's address: "/a/b". Refuses a path that steps out of a folder. */
export function toFullPath(pathOrURL: string): string {
  const prefix = [PERSISTENT_ROOT_URL, 'file://'].find((candidate) => pathOrURL.startsWith(candidate)) ?? '';
  const segments = pathOrURL.slice(prefix.length).split('/');
  if (segments.includes('..')) throw new FileError('INVALID_PATH', pathOrURL);
  return ROOT + segments.filter((segment) => segment !== '' && segment !== '.').join('/');
}

export function nameOf(fullPath: string): string {
  return fullPath.slice(fullPath.lastIndexOf('/') + 1);
}

export function parentOf(fullPath: string): string {
  return fullPath.slice(0, fullPath.lastIndexOf('/')) || ROOT;
}
