/** Asks the engine to run an action. */
export interface Call {
  call: number;
  action: unknown;
  args: unknown;
}

/** Asks the page for a file's bytes, or with `bytes` to write them. */
export interface FileRequest {
  path: string;
  bytes?: Uint8Array<ArrayBuffer>;
}

/** The answer to a file request. The engine works on one message at a time, so it waits for at most one. */
export type FileAnswer = { file?: Blob } | { fileError: string };

export type CallAnswer = { call: number; reply: unknown } | { call: number; error: string };

/** Sent once, when the worker has loaded and begins to listen. */
export interface Greeting {
  isListening: true;
}

export type ToWorker = Call | FileAnswer;
export type FromWorker = Greeting | CallAnswer | FileRequest;
