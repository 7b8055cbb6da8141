// The hosted client's service worker. The build writes the two constants in: see tools/hosted-client-plugin.ts.
import { type Asset, type InterceptedRequest, OfflineCache } from 'platform/offline-cache';

declare const APP_VERSION: string;
declare const APP_ASSETS: Asset[];

// The project is checked against the page's types, which do not know a service worker's.
interface WorkerEvents {
  install: { waitUntil(work: Promise<unknown>): void };
  activate: WorkerEvents['install'];
  fetch: InterceptedRequest;
}
declare function addEventListener<Type extends keyof WorkerEvents>(
  type: Type,
  listener: (event: WorkerEvents[Type]) => void,
): void;

const cache = new OfflineCache(APP_VERSION, APP_ASSETS);

addEventListener('install', (event) => event.waitUntil(cache.install()));
addEventListener('activate', (event) => event.waitUntil(cache.activate()));
addEventListener('fetch', (event) => cache.intercept(event));
