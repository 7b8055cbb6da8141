// Servers take tokens in the query, and the browser prints the address of a page's failed request in the console. It
// prints none for a worker's, so such requests are made by one. It also keeps tokens from following a redirect to another
// server.

import { startConfinedWorker } from 'platform/discreet-fetch/confined-worker';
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

const START = {
  dedicated: (options: WorkerOptions) => new Worker(workerURL, options),
  shared: (options: WorkerOptions) => new SharedWorker(workerURL, options),
  confined: startConfinedWorker,
};

type RelayKind = keyof typeof START;

const relays: Partial<Record<RelayKind, Relay>> = {};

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
  const relay = relayFor(request.login ? 'confined' : kindFor(url));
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
function kindFor({ origin }: URL): RelayKind {
  return origin !== location.origin && 'SharedWorker' in globalThis ? 'shared' : 'dedicated';
}

function relayFor(kind: RelayKind): Relay {
  if (!relays[kind] || relays[kind].lost.aborted) relays[kind] = startRelay(kind);
  return relays[kind];
}

function startRelay(kind: RelayKind): Relay {
  const worker = START[kind]({ type: 'module', name: 'requests' });
  const loss = new AbortController();
  worker.onerror = () => loss.abort(new TypeError('The worker for requests could not be loaded'));
  return { port: 'port' in worker ? worker.port : worker, lost: loss.signal };
}
