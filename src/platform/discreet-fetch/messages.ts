/** One request, sent to the worker with a port for its answer. Any further message on that port aborts it. */
export interface RelayedRequest extends Pick<RequestInit, 'method' | 'cache' | 'credentials'> {
  url: string;
  /** The page's address. Servers would otherwise take the worker's script for what asks. */
  referrer: string;
  headers: Record<string, string>;
  body?: string;
  /** For a server that challenges with Basic or Digest. */
  login?: { username: string; password?: string };
}

export interface AnswerHead extends Pick<Response, 'status' | 'statusText' | 'url' | 'redirected'> {
  headers: [name: string, value: string][];
}

/** An answer comes as its head, the pieces of its body and an end. */
export type AnswerPart = { head: AnswerHead } | { piece: Uint8Array<ArrayBuffer> } | { end: 'complete' | 'failed' };
