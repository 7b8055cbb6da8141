/** The kinds of storage that a shell may offer. The app keeps everything in the persistent one. */
export const FileSystemKind = { TEMPORARY: 0, PERSISTENT: 1 } as const;
export type FileSystemKind = (typeof FileSystemKind)[keyof typeof FileSystemKind];

/** What stands before an entry's `fullPath` in its address. */
export const PERSISTENT_ROOT_URL = 'cdvfile://localhost/persistent';

export type FileErrorCode = 'NOT_FOUND' | 'PATH_EXISTS' | 'TYPE_MISMATCH' | 'NOT_EMPTY' | 'INVALID_PATH';

/** Why the file system refused an operation. Failures of the storage itself, such as a full disk, are other errors. */
export class FileError extends Error {
  override readonly name = 'FileError';

  constructor(
    readonly code: FileErrorCode,
    path: string,
  ) {
    super(`${code}: ${path}`);
  }
}

export interface LookupOptions {
  /** Create the entry when it is missing. */
  create?: boolean;
  /** With `create`: fail with PATH_EXISTS when the name is taken. */
  exclusive?: boolean;
}

interface EntryBase {
  readonly name: string;
  /** The path from the root, with a leading "/". */
  readonly fullPath: string;
  toURL(): string;
  /** Removes a file or an empty folder. */
  remove(): Promise<void>;
}

/** A file's content at the time it was asked for. */
export interface DeviceFile extends File {
  fullPath: string;
  /** The address by which native services, the document engine among them, find the file. */
  localURL: string;
}

export interface FileWriter {
  /** Replaces the whole content. */
  write(data: BlobPart): Promise<void>;
  /** Makes a write that is under way fail, and leaves the content as it was. */
  abort(): void;
}

export interface FileEntry extends EntryBase {
  readonly isFile: true;
  readonly isDirectory: false;
  file(): Promise<File & Partial<DeviceFile>>;
  createWriter(): Promise<FileWriter>;
  /** Replaces a file of that name. On failure both files stay as they were. */
  moveTo(parent: DirectoryEntry, name: string): Promise<FileEntry>;
}

export interface DirectoryEntry extends EntryBase {
  readonly isFile: false;
  readonly isDirectory: true;
  getFile(name: string, options?: LookupOptions): Promise<FileEntry>;
  getDirectory(name: string, options?: LookupOptions): Promise<DirectoryEntry>;
  /** Every file and folder directly inside, ordered by name. */
  readEntries(): Promise<Entry[]>;
  removeRecursively(): Promise<void>;
}

export type Entry = FileEntry | DirectoryEntry;

export interface FileSystemPlugin {
  requestFileSystem(kind: FileSystemKind, size: number): Promise<{ root: DirectoryEntry }>;
  /** The entry at a "file://" address or at the address that an entry gave. */
  resolveLocalFileSystemURL(url: string): Promise<Entry>;
}
