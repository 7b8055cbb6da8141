/*
 * Checks which requests the offline cache answers, and whether from the network or from storage.
 * ask plays the service worker's fetch event: it sets what the network gives, hands the request to
 * intercept and turns the outcome into a text. Stored and fetched answers have different texts, so
 * a result tells its source. The caches are the browser's own and are deleted after each test.
 */
import { OfflineCache } from 'platform/offline-cache';
import { afterEach, expect, test, vi } from 'vitest';

const PAGE = 'https://eu-1.orlani.example/chrome/client';
const cache = new OfflineCache('test-2', ['/icon.svg']);

afterEach(async () => {
  for (const name of await caches.keys()) await caches.delete(name);
});

/** Asks while the network gives that response or, without one, is down. */
async function ask(address: string, network?: Response | 'silence', options?: RequestInit): Promise<string> {
  vi.spyOn(window, 'fetch').mockImplementation(async () => {
    if (network === 'silence') return new Promise(() => {});
    return network ?? Promise.reject(new TypeError('offline'));
  });
  const answers: Promise<Response>[] = [];
  cache.intercept({
    request: new Request(address, options),
    respondWith: (response) => answers.push(response),
  });
  const [answer] = answers;
  // A service worker has to answer while the event is being handled, so an empty list here means
  // that the browser makes the request itself.
  if (!answer) return 'left to the browser';
  const response = await answer.catch(() => Response.error());
  return response.type === 'error' ? 'failed' : response.text();
}

test("a release's files are served from the cache, and its activation deletes the other caches", async () => {
  await caches.open('test-1');
  await cache.install();
  await cache.activate();
  expect(await caches.keys()).toEqual(['test-2']);
  expect(await ask('/icon.svg', new Response('newer'))).toContain('<svg');
});

test('one missing file fails the installation', async () => {
  await expect(new OfflineCache('test-3', ['/icon.svg', '/missing.png']).install()).rejects.toThrow();
  // This lookup goes through all caches, so the icon, which could be fetched, must not have been
  // kept either.
  expect(await caches.match('/icon.svg')).toBeUndefined();
});

test('of several addresses for one file, those that the server knows are stored', async () => {
  await expect(new OfflineCache('test-4', [['/missing.png', '/lost.png']]).install()).rejects.toThrow('knows none');
  // A list holds alternatives, and one known address is enough. The installation comes before ask,
  // which replaces fetch with a network that is down.
  await new OfflineCache('test-3', [['/missing.png', '/icon.svg']]).install();
  expect(await Promise.all(['/icon.svg', '/missing.png'].map((address) => ask(address)))).toEqual([
    expect.stringContaining('<svg'),
    'failed',
  ]);
});

test.each([PAGE, `${PAGE}.html`])(
  "%s comes from the network, and without an answer from the worker's own release",
  async (url) => {
    expect(await ask(url)).toBe('failed');
    await (await caches.open('test-2')).put(url, new Response('stored'));
    expect(await ask(url, new Response('newer'))).toBe('newer');
    // Had the newer answer been stored, it would come back here. Silence, in the next line, counts
    // as no answer after a wait.
    expect(await ask(url)).toBe('stored');
    expect(await ask(url, 'silence')).toBe('stored');
  },
);

test.each([
  `${PAGE}/`,
  'https://a.b.orlani.example/chrome/client',
  'https://eu.orlani.example:8443/chrome/client',
  'http://eu.orlani.example/chrome/client',
])('%s is an ordinary request, and comes from the cache', async (address) => {
  expect(await ask(address, new Response('page'))).toBe('page');
  expect(await ask(address)).toBe('failed');
  await (await caches.open('test-2')).put(address, new Response('stored'));
  expect(await ask(address, new Response('newer'))).toBe('stored');
});

test('what a site that cuts referrers asks for comes from the cache, unless the start page may want it newer', async () => {
  const stored = await caches.open('test-2');
  const askFrom = async (referrer: string, address: string) => {
    await stored.put(address, new Response('stored'));
    return ask(address, new Response('newer'), { referrer });
  };
  expect(await askFrom('/', '/assets/main-1a2b.js')).toBe('stored');
  expect(await askFrom('/', '/release-1a2b/plist.json')).toBe('stored');
  // With the path cut off, a request from another page looks like one from the start page. This
  // address carries no release mark and is left alone, while those with 1a2b come from the cache.
  expect(await askFrom('/', '/login/home.html')).toBe('left to the browser');
  expect(await askFrom('/chrome/client', '/login/home.html')).toBe('stored');
});

test.each([
  ['GET', '/api/2/user?access_token=secret'],
  ['GET', `${PAGE}?a=1`],
  ['POST', PAGE],
])('%s %s never passes through the worker', async (method, address) => {
  expect(await ask(address, new Response('page'), { method })).toBe('left to the browser');
});

test('after a failed lookup the answer is passed on, unstored', async () => {
  vi.spyOn(caches, 'match').mockRejectedValueOnce(new Error('storage is broken'));
  expect(await ask('/api/user', new Response('private'))).toBe('private');
  // Fails because the private answer was passed on without being stored.
  expect(await ask('/api/user')).toBe('failed');
});
