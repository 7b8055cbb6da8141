import { invert } from 'es-toolkit';
import { requirePlugin } from 'platform/native';
import {
  type DeviceFile,
  type DirectoryEntry,
  type Entry,
  type FileEntry,
  FileError,
  FileSystemKind,
  type FileWriter,
} from 'platform/native/file-system';
import { Environment } from 'qv/environment/environment';
import { toDeferred } from 'qv/execution/to-deferred';

/** What each read type yields. */
interface Contents {
  TEXT: string;
  ARRAY_BUFFER: ArrayBuffer;
  BINARY_STRING: string;
  DATA_URL: string;
}
export type ReadType = keyof Contents;

/** Accepted for the caller's own clarity. Everything lives in the persistent file system. */
type Kind = FileSystemKind | null;

const DIRECTORY_DELIMITER = '/';
const ENCODING_DELIMITER = '_';

const ENTITY_NAMES: Record<string, string> = {
  '.': 'DOT',
  '/': 'SLASH',
  '\\': 'BACKSLASH',
  ':': 'COLON',
  '?': 'QUESTIONMARK',
  '"': 'DOUBLEQUOTE',
  "'": 'SINGLEQUOTE',
  '<': 'LESSTHAN',
  '>': 'GREATERTHAN',
  '|': 'PIPE',
  '%': 'PERCENT',
  _: 'UNDERSCORE',
  '*': 'ASTERISK',
};
const ENTITY_CHARACTERS = new Map(Object.entries(invert(ENTITY_NAMES)));

const READERS: { [Type in ReadType]: (file: File) => Promise<Contents[Type]> } = {
  TEXT: (file) => file.text(),
  ARRAY_BUFFER: (file) => file.arrayBuffer(),
  BINARY_STRING: (file) => readWith((reader) => reader.readAsBinaryString(file)),
  DATA_URL: (file) => readWith((reader) => reader.readAsDataURL(file)),
};

function readWith(start: (reader: FileReader) => void): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(String(reader.result));
    reader.onerror = () => reject(reader.error);
    start(reader);
  });
}

/** A path's folder and its last name. */
export function splitPath(path: string): { directory: string; name: string } {
  const cut = path.lastIndexOf(DIRECTORY_DELIMITER);
  return { directory: path.slice(0, Math.max(cut, 0)), name: path.slice(cut + 1) };
}

/** The names along a path. Some come from servers, so none may step out of its folder. */
function namesOf(path: string): string[] {
  if (path.split(/[/\\]/).includes('..')) throw new FileError('INVALID_PATH', path);
  return path.split(DIRECTORY_DELIMITER).filter((name) => name !== '' && name !== '.');
}

async function reachDirectory(path: string, create = true): Promise<DirectoryEntry> {
  const names = namesOf(path);
  let { root: folder } = await requirePlugin('fileSystem').requestFileSystem(FileSystemKind.PERSISTENT, 0);
  for (const name of names) folder = await folder.getDirectory(name, { create });
  return folder;
}

/** The folder of a file, created when missing, and the file's name. */
async function reachParent(path: string): Promise<[folder: DirectoryEntry, name: string]> {
  const { directory, name } = splitPath(path);
  if (namesOf(name).length === 0) throw new FileError('INVALID_PATH', path);
  return [await reachDirectory(directory), name];
}

async function reachFile(path: string, create = true): Promise<FileEntry> {
  const [folder, name] = await reachParent(path);
  return folder.getFile(name, { create });
}

async function openFile(path: string): Promise<DeviceFile> {
  const entry = await reachFile(path);
  const file = await entry.file();
  return Object.assign(file, { fullPath: file.fullPath || entry.fullPath, localURL: file.localURL || entry.fullPath });
}

async function read<Type extends ReadType>(path: string, readType: Type): Promise<Contents[Type]> {
  if (!Object.hasOwn(READERS, readType)) throw new Error(`Unknown readType: ${readType}`);
  return READERS[readType](await openFile(path));
}

async function write(path: string, data: BlobPart): Promise<string> {
  const writer = await (await reachFile(path)).createWriter();
  await writer.write(Environment.isChrome() ? new Blob([data], { type: 'text/plain' }) : data);
  return path;
}

async function move(source: string, target: string): Promise<FileEntry> {
  const file = await reachFile(source, false);
  return file.moveTo(...(await reachParent(target)));
}

async function removeDirectory(path: string, recursive: boolean): Promise<void> {
  if (namesOf(path).length === 0) throw new FileError('INVALID_PATH', path);
  const folder = await reachDirectory(path);
  return recursive ? folder.removeRecursively() : folder.remove();
}

/** Files on the device, by slash-separated paths from its root. Folders on the way are created as needed. */
export const FileUtil = {
  DIRECTORY_DELIMITER,
  ENCODING_DELIMITER,
  READ_TYPE_TEXT: 'TEXT',
  READ_TYPE_ARRAY_BUFFER: 'ARRAY_BUFFER',
  READ_TYPE_BINARY_STRING: 'BINARY_STRING',
  READ_TYPE_DATA_URL: 'DATA_URL',

  getDirectoryEntry(path: string, _kind?: Kind, create = true): JQuery.Promise<DirectoryEntry> {
    return toDeferred(reachDirectory(path, create));
  },

  getFileEntry(path: string, _kind?: Kind, create = true): JQuery.Promise<FileEntry> {
    return toDeferred(reachFile(path, create));
  },

  getFileWriter(path: string, _kind?: Kind): JQuery.Promise<FileWriter> {
    return toDeferred(reachFile(path).then((entry) => entry.createWriter()));
  },

  /** A missing file is created empty. */
  getFile(path: string, _kind?: Kind): JQuery.Promise<DeviceFile> {
    return toDeferred(openFile(path));
  },

  /** The content, as text by default. A missing file is created, and reads as empty. */
  read<Type extends ReadType = 'TEXT'>(path: string, _kind?: Kind, readType?: Type): JQuery.Promise<Contents[Type]> {
    return toDeferred(read(path, readType ?? ('TEXT' as Type)));
  },

  /** Replaces the content, and answers the path. */
  write(path: string, _kind?: Kind, data: BlobPart = ''): JQuery.Promise<string> {
    return toDeferred(write(path, data));
  },

  readDirectory(path: string, _kind?: Kind, create = true): JQuery.Promise<Entry[]> {
    return toDeferred(reachDirectory(path, create).then((folder) => folder.readEntries()));
  },

  /** Replaces a file at the target. Fails, and leaves the target alone, when the source is missing. */
  moveFile(source: string, target: string): JQuery.Promise<FileEntry> {
    return toDeferred(move(source, target));
  },

  /** Fails when the file is missing. */
  removeFileByPath(path: string): JQuery.Promise<void> {
    return toDeferred(reachFile(path, false).then((entry) => entry.remove()));
  },

  /** A missing folder counts as removed. The root is never removed. */
  removeDirectory(path: string, _kind?: Kind, recursive = false): JQuery.Promise<void> {
    return toDeferred(removeDirectory(path, recursive));
  },

  /** Makes any text fit for a file name: "a.b" becomes "a_DOT_b". */
  escape(text: string): string {
    return text.replace(/[./\\:?"<>|%_*]/g, (found) => ENCODING_DELIMITER + ENTITY_NAMES[found] + ENCODING_DELIMITER);
  },

  /** Undoes `escape`. What only looks like an entity stays. */
  unescape(text: string): string {
    return text.replace(/_([^_]*)_/g, (entity, name: string) => ENTITY_CHARACTERS.get(name) ?? entity);
  },
} as const;
