import { fileStore, type StoredEntry } from 'host/files/file-store';
import { nameOf, ROOT, toFullPath } from 'host/files/paths';
import {
  type DirectoryEntry,
  type Entry,
  type FileEntry,
  FileError,
  type FileSystemPlugin,
  type FileWriter,
  PERSISTENT_ROOT_URL,
} from 'platform/native/file-system';

function entryBase(fullPath: string) {
  return {
    name: nameOf(fullPath),
    fullPath,
    toURL: () => PERSISTENT_ROOT_URL + fullPath,
    remove: () => fileStore.remove(fullPath),
  };
}

function fileWriter(fullPath: string): FileWriter {
  let writing: AbortController | undefined;
  return {
    write(data) {
      writing = new AbortController();
      return fileStore.write(fullPath, data instanceof Blob ? data : new Blob([data]), writing.signal);
    },
    abort: () => writing?.abort(),
  };
}

/** The handle of a file, as plugins give it to the app. */
export function fileEntry(path: string): FileEntry {
  const fullPath = toFullPath(path);
  return {
    ...entryBase(fullPath),
    isFile: true,
    isDirectory: false,
    file: async () => Object.assign(await fileStore.read(fullPath), { localURL: PERSISTENT_ROOT_URL + fullPath }),
    createWriter: async () => fileWriter(fullPath),
    async moveTo(parent, name) {
      const target = `${parent.fullPath}/${name}`;
      await fileStore.move(fullPath, target);
      return fileEntry(target);
    },
  };
}

function directoryEntry(fullPath: string): DirectoryEntry {
  return {
    ...entryBase(fullPath),
    isFile: false,
    isDirectory: true,
    getFile: async (name, options) => fileEntry((await fileStore.lookUp(`${fullPath}/${name}`, 'file', options)).path),
    getDirectory: async (name, options) =>
      directoryEntry((await fileStore.lookUp(`${fullPath}/${name}`, 'directory', options)).path),
    readEntries: async () => (await fileStore.list(fullPath)).map(toEntry),
    removeRecursively: () => fileStore.remove(fullPath, { recursive: true }),
  };
}

function toEntry({ kind, path }: StoredEntry): Entry {
  return kind === 'file' ? fileEntry(path) : directoryEntry(path);
}

/** A file system that survives reloads. It has one root, whatever kind is asked for. */
export const fileSystem: FileSystemPlugin = {
  requestFileSystem: async () => ({ root: directoryEntry(ROOT) }),

  async resolveLocalFileSystemURL(url) {
    const entry = await fileStore.stat(url);
    if (!entry) throw new FileError('NOT_FOUND', url);
    return toEntry(entry);
  },
};
