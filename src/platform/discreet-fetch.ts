// Servers take tokens in the query, and the browser prints the address of a page's failed request in the console. It
// prints none for a worker's, so such requests are made by one. It also keeps tokens from following a redirect to another
// server, except where a request answers a login prompt.

import type { AnswerPart, RelayedRequest } from 'platform/discreet-fetch/messages';
import workerURL from 'platform/discreet-fetch/worker?worker&url';

export type DiscreetResponse = Pick<
  Response,
  'status' | 'statusText' | 'headers' | 'url' | 'redirected' | 'body' | 'text'
>;

interface Relay {
  port: Worker | MessagePort;
  /** Aborted when the worker could not be loaded. */
  lost: AbortSignal;
}

const relays: { dedicated?: Relay; shared?: Relay } = {};

/** Whether an address, or a form or JSON that is sent, holds a secret. */
export function carriesToken(text: string): boolean {
  return /(^|[?&"])((access|refresh|oauth)_token|client_secret)["=]/.test(text);
}

/** Like `fetch`, but a failure leaves no line in the page's console. */
export function discreetFetch(
  request: Omit<RelayedRequest, 'referrer'>,
  signal: AbortSignal,
): Promise<DiscreetResponse> {
  const url = new URL(request.url, location.href);
  const relay = relayFor(url);
  const { port1: port, port2 } = new MessageChannel();
  const relayed: RelayedRequest = { ...request, url: url.href, referrer: location.href };
  relay.port.postMessage(relayed, [port2]);

  return new Promise((resolve, reject) => {
    let pieces: ReadableStreamDefaultController<Uint8Array<ArrayBuffer>>;
    const body = new ReadableStream<Uint8Array<ArrayBuffer>>({
      start(controller) {
        pieces = controller;
      },
    });
    const text = () => new Response(body).text();
    const stopped = AbortSignal.any([signal, relay.lost]);
    const finish = (failure?: unknown) => {
      stopped.onabort = null;
      port.close();
      if (!failure) return pieces.close();
      pieces.error(failure);
      reject(failure);
    };
    stopped.onabort = () => {
      port.postMessage('abort');
      finish(stopped.reason);
    };
    port.onmessage = ({ data: part }: MessageEvent<AnswerPart>) => {
      if ('piece' in part) pieces.enqueue(part.piece);
      else if ('end' in part) finish(part.end === 'failed' && new TypeError('Failed to fetch'));
      else resolve({ ...part.head, headers: new Headers(part.head.headers), body, text });
    };
  });
}

/**
 * A dedicated worker shares the page's login dialogs and network conditions, but its refusals by CORS still reach the
 * page's console. Those of a shared worker don't.
 */
function relayFor({ origin }: URL): Relay {
  const kind = origin !== location.origin && 'SharedWorker' in globalThis ? 'shared' : 'dedicated';
  if (!relays[kind] || relays[kind].lost.aborted) relays[kind] = startRelay(kind);
  return relays[kind];
}

function startRelay(kind: keyof typeof relays): Relay {
  const options = { type: 'module', name: 'requests' } as const;
  const worker = kind === 'shared' ? new SharedWorker(workerURL, options) : new Worker(workerURL, options);
  const loss = new AbortController();
  worker.onerror = () => loss.abort(new TypeError('The worker for requests could not be loaded'));
  return { port: 'port' in worker ? worker.port : worker, lost: loss.signal };
}
