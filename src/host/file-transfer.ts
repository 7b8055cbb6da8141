import { fileEntry } from 'host/files/entries';
import { fileStore } from 'host/files/file-store';
import { carriesToken, type DiscreetResponse, discreetFetch } from 'platform/discreet-fetch';
import { fetchDiscreetly } from 'platform/discreet-fetch/redirects';
import {
  type DownloadOptions,
  type FileTransfer,
  type FileTransferPlugin,
  TransferErrorCode,
  type TransferFailure,
} from 'platform/native/file-transfer';
import { $ } from 'platform/page';

/** Options of other transports, which arrive among the headers. */
const NOT_HEADERS = ['responseType', 'withCredentials'];
/** A body that only names a task is far shorter than this. */
const MAX_TASK_BYTES = 16_384;
/** Twice as much as a device can open. All of it is held in memory until it is stored. */
const MAX_FILE_MEGABYTES = 512;
const MEGABYTE = 2 ** 20;
/** The status for a body that is longer than its receiver takes. */
const TOO_LARGE = 413;
const TASK = /^\s*<[\s\S]*\bTaskId\b/;

type Answer = Pick<TransferFailure, 'http_status' | 'body' | 'headers' | 'errorThrown'>;

function send(source: string, { httpMethod = 'GET', headers = {}, body }: DownloadOptions, signal: AbortSignal) {
  const url = new URL(source, location.href);
  const sent = new Headers();
  for (const [name, value] of Object.entries(headers)) {
    if (value != null && !NOT_HEADERS.includes(name)) sent.set(name, String(value));
  }
  const given = Object.entries(body ?? {}).filter(([, value]) => value !== undefined);
  const form = typeof body === 'string' ? body : $.param(Object.fromEntries(given));
  const isGet = httpMethod === 'GET';
  if (isGet) url.search = [url.search.slice(1), form].filter(Boolean).join('&');
  else if (!sent.has('Content-Type')) sent.set('Content-Type', 'application/x-www-form-urlencoded; charset=UTF-8');
  const request = {
    method: httpMethod,
    headers: Object.fromEntries(sent),
    body: isGet ? undefined : form,
    cache: 'no-store',
  } as const;
  if (carriesToken(url.href)) return discreetFetch({ ...request, url: url.href }, signal);
  return (carriesToken(form) ? fetchDiscreetly : fetch)(url.href, { ...request, signal });
}

function isPage(response: DiscreetResponse): boolean {
  return response.headers.get('Content-Type')?.includes('text/html') ?? false;
}

/** `fetch` hides redirects, so one that ends at a page, other than a failing server's, is reported as a single 302 to it. */
function describe(response: DiscreetResponse, body: string): Answer {
  if (response.redirected && isPage(response) && response.status < 500) {
    return {
      http_status: 302,
      body: '',
      headers: JSON.stringify({ Location: response.url, 'Content-Type': 'text/html' }),
    };
  }
  const headers = JSON.stringify(Object.fromEntries(response.headers));
  return { http_status: response.status, body, headers, errorThrown: response.statusText };
}

/** A download through `fetch`. The body is gathered first and stored in one step. */
class BrowserTransfer implements FileTransfer {
  onprogress?: FileTransfer['onprogress'];

  private readonly aborter = new AbortController();

  download(...[source, target, success, failure, , options]: Parameters<FileTransfer['download']>): void {
    const { signal } = this.aborter;
    const fail = (code: number, answer: Answer) =>
      failure({ code: signal.aborted ? TransferErrorCode.ABORTED : code, source, target, ...answer });
    const store = (file: Blob) =>
      fileStore.write(target, file, signal).then(
        () => success(fileEntry(target)),
        (error) => fail(TransferErrorCode.FILE, { errorThrown: String(error) }),
      );

    this.receive(source, options).then(
      (received) => (received instanceof Blob ? store(received) : fail(TransferErrorCode.NOT_A_FILE, received)),
      (error) => {
        const http_status = error instanceof RangeError ? TOO_LARGE : undefined;
        fail(TransferErrorCode.CONNECTION, { http_status, errorThrown: String(error) });
        // The rest of a file that is too large would still arrive.
        this.aborter.abort();
      },
    );
  }

  abort(): void {
    this.aborter.abort();
  }

  /** The file, or the answer that came in its place. */
  private async receive(source: string, options: DownloadOptions): Promise<Blob | Answer> {
    const response = await send(source, options, this.aborter.signal);
    if (response.status !== 200 || isPage(response)) return describe(response, await response.text());
    const file = await this.readBody(response);
    const text = file.size <= MAX_TASK_BYTES ? await file.text() : '';
    return TASK.test(text) ? describe(response, text) : file;
  }

  private async readBody({ body, headers }: DiscreetResponse): Promise<Blob> {
    const announced = Number(headers.get('Content-Length'));
    const reader = body?.getReader();
    const pieces: BlobPart[] = [];
    let loaded = 0;
    for (let piece = await reader?.read(); piece?.value; piece = await reader?.read()) {
      pieces.push(piece.value);
      loaded += piece.value.length;
      if (Math.max(announced, loaded) > MAX_FILE_MEGABYTES * MEGABYTE) {
        throw new RangeError(`A file may have at most ${MAX_FILE_MEGABYTES} MB`);
      }
      // A compressed body grows past its announced length.
      this.onprogress?.({ loaded, total: announced && Math.max(announced, loaded) });
    }
    return new Blob(pieces);
  }
}

/** Downloads into the device's file system. */
export const fileTransfer: FileTransferPlugin = { create: () => new BrowserTransfer() };
