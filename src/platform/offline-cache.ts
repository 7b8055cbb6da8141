import { delay } from 'es-toolkit';

/** Over https, on a host of three labels, with neither port nor query. */
const CLIENT_PAGE = /^https:\/\/\w*(-\w*)?\.\w*\.\w*\/chrome\/client(\.html)?$/;
/** These files have addresses that no other release has, so they are the same for whoever asks. */
const OF_ONE_RELEASE = /^\/(assets|release-\w+)\//;
/** A server may accept a connection and then stay silent. */
const PATIENCE_MS = 3000;

/**
 * The app's own start page shares the origin, and so the worker, but needs its server in order to load. Where a site cuts
 * all referrers to the origin, the client's page looks like it.
 */
function servesStartPage({ destination, url, referrer }: Request): boolean {
  // Its links may lead to the client's page. Frames are its own.
  const page = destination === 'document' ? url : referrer.split('?')[0];
  return page === `${location.origin}/`;
}

/** A request that a service worker has been asked to answer. */
export interface InterceptedRequest {
  request: Request;
  respondWith(response: Promise<Response>): void;
}

/** One address, or several of which a server may know only some: not every one finds "page.html" as "page" too. */
export type Asset = string | string[];

async function knownAddresses(asset: Asset): Promise<string[]> {
  if (typeof asset === 'string') return [asset];
  const answers = await Promise.all(asset.map((address) => fetch(address)));
  const known = asset.filter((_, index) => answers[index].ok);
  if (known.length === 0) throw new Error(`The server knows none of ${asset.join(', ')}`);
  return known;
}

/** One release's files in the browser's response cache. */
export class OfflineCache {
  constructor(
    private readonly version: string,
    private readonly assets: readonly Asset[],
  ) {}

  /** Stores all files or, when one cannot be had, none. */
  async install(): Promise<void> {
    const cache = await caches.open(this.version);
    const addresses = (await Promise.all(this.assets.map(knownAddresses))).flat();
    // The HTTP cache may hold an earlier release's file under the same name.
    await cache.addAll(addresses.map((address) => new Request(address, { cache: 'no-cache' })));
  }

  /** Deletes the caches of all other releases. */
  async activate(): Promise<void> {
    const others = (await caches.keys()).filter((name) => name !== this.version);
    await Promise.all(others.map((name) => caches.delete(name)));
  }

  /**
   * What the start page may want newer is left to the browser, and so is a request with a query, or one that sends
   * something. No cache holds its answer, and if it failed in the worker, the console would print its address with any
   * token in it.
   */
  intercept(event: InterceptedRequest): void {
    const { request } = event;
    const { pathname, search } = new URL(request.url);
    const isOurs = OF_ONE_RELEASE.test(pathname) || !servesStartPage(request);
    if (isOurs && request.method === 'GET' && !search) event.respondWith(this.answer(request));
  }

  /**
   * From the cache, else from the network. It is the other way round for the client's page, whose files have addresses
   * that no other release has. No answer is stored: a newer release's page would not find its files here.
   */
  private async answer(request: Request): Promise<Response> {
    // A page asks for its scripts with an Origin header, and the installation without.
    const found = await caches.match(request, { ignoreVary: true }).catch(() => undefined);
    // A server may have redirected the installation, and a browser shows no page that comes with a redirect.
    const cached = found?.redirected ? new Response(found.body, found) : found;
    if (!cached || !CLIENT_PAGE.test(request.url)) return cached ?? fetch(request);
    return Promise.race([fetch(request).catch(() => cached), delay(PATIENCE_MS).then(() => cached)]);
  }
}
