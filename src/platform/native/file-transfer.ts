import type { FileEntry } from 'platform/native/file-system';

export interface DownloadOptions {
  /** GET when absent. */
  httpMethod?: string;
  headers?: Readonly<Record<string, unknown>>;
  /** Fields, which a GET sends as its query and other methods as a form; or a finished body. */
  body?: Readonly<Record<string, unknown>> | string;
  crossOrigin?: boolean;
}

/** Byte counts. */
export interface TransferProgress {
  loaded: number;
  total: number;
}

export const TransferErrorCode = { FILE: 1, CONNECTION: 3, ABORTED: 4, NOT_A_FILE: 5 } as const;

/** Why no file was written. Any answer but a 200 that holds a file is reported this way. */
export interface TransferFailure {
  code: number;
  source: string;
  target: string;
  /** Absent when no whole answer arrived. */
  http_status?: number;
  body?: string;
  /** The JSON text of the answer's headers by name. */
  headers?: string;
  errorThrown?: string;
}

/** One download. The target is written whole or not touched at all. */
export interface FileTransfer {
  onprogress?: (progress: TransferProgress) => void;
  download(
    source: string,
    target: string,
    success: (entry: FileEntry) => void,
    failure: (report: TransferFailure) => void,
    trustAllHosts: boolean,
    options: DownloadOptions,
  ): void;
  /** Makes the download fail with `ABORTED`. */
  abort(): void;
}

export interface FileTransferPlugin {
  create(): FileTransfer;
}
