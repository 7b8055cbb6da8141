import { clamp } from 'es-toolkit';
import type { HttpError } from 'qv/api/http-error';
import { HttpMethod } from 'qv/api/http-method';
import type { RequestFields, RequestSettings } from 'qv/api/network-operation';
import { originOf, resolveAddress } from 'qv/utils/addresses';
import { parseJsonBody } from 'qv/utils/json-body';

/** Whatever a server says: it would be asked at the pace of the network, or a timer would overflow and run at once. */
const MIN_DELAY_SECONDS = 1;
const MAX_DELAY_SECONDS = 3600;
const REDIRECTS = [301, 302, 303];
const REFRESH_FIELDS = ['refresh', 'last_refresh_date'];
const CREDENTIALS = ['access_token', 'authorization', 'x-csrf-token'];

/** The request with which a download goes on. */
export interface DownloadRetry {
  settings: RequestSettings;
  delaySeconds: number;
  /** A line for the log. */
  reason: string;
}

interface JobBody {
  job: { retry_after?: number; status_uri?: string };
}

/** How to go on after an answer that is a step on the way to the file; undefined when it is the end. */
export function downloadRetry(settings: RequestSettings, error: HttpError): DownloadRetry | undefined {
  const status = error.getStatus();
  const location = error.getResponseHeader('Location');
  if (status === 200) return followTask(settings, error);
  if (status === 201) return fetchWhole(settings);
  if (status === 202) return pollJob(settings, error);
  if (REDIRECTS.includes(status) && location) return moveTo(settings, location, HttpMethod.GET);
  return undefined;
}

function fieldsOf({ data }: RequestSettings): RequestFields {
  return typeof data === 'object' ? data : {};
}

function without<T>(record: Readonly<Record<string, T>>, names: string[]): Record<string, T> {
  return Object.fromEntries(Object.entries(record).filter(([name]) => !names.includes(name.toLowerCase())));
}

/** Credentials do not follow a request to another origin. */
function moveTo(settings: RequestSettings, address: string, type: HttpMethod, seconds?: unknown): DownloadRetry {
  const url = resolveAddress(address, settings.url)?.href ?? address;
  const next = { ...settings, url, type };
  if (originOf(url) !== originOf(settings.url)) {
    next.data = without(fieldsOf(settings), CREDENTIALS);
    next.headers = without(settings.headers ?? {}, CREDENTIALS);
  }
  const delaySeconds = clamp(Number.parseFloat(String(seconds)) || 0, MIN_DELAY_SECONDS, MAX_DELAY_SECONDS);
  return { settings: next, delaySeconds, reason: `Retry after: ${delaySeconds} seconds.` };
}

function pollJob(settings: RequestSettings, error: HttpError): DownloadRetry | undefined {
  if (!error.getResponseHeader('Content-Type')?.includes('application/json')) {
    const address = error.getResponseHeader('Location') ?? settings.url;
    return moveTo(settings, address, HttpMethod.POST, error.getResponseHeader('Retry-After'));
  }
  const job = parseJsonBody<JobBody>(error.getResponseText())?.job;
  if (!job?.status_uri) return undefined;
  return moveTo(settings, originOf(settings.url) + job.status_uri, HttpMethod.GET, job.retry_after);
}

/** The server cannot refresh the copy and wants to be asked for the whole file. */
function fetchWhole(settings: RequestSettings): DownloadRetry {
  const data = without(fieldsOf(settings), REFRESH_FIELDS);
  return { settings: { ...settings, data }, delaySeconds: 0, reason: 'File needs to be refreshed.' };
}

function followTask(settings: RequestSettings, error: HttpError): DownloadRetry | undefined {
  const body = new DOMParser().parseFromString(error.getResponseText() ?? '', 'text/xml');
  const task = body.querySelector('TaskId')?.textContent;
  if (!task) return undefined;
  const url = settings.url.slice(0, settings.url.lastIndexOf('/') + 1) + task;
  const data = { zpx_only: true, access_token: fieldsOf(settings).access_token };
  const delaySeconds = url === settings.url ? MIN_DELAY_SECONDS : 0;
  return { settings: { ...settings, url, data }, delaySeconds, reason: 'Retry using job ID.' };
}
