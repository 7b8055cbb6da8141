/*
 * Checks that a request with a token in its address brings the answer, can be aborted, and takes
 * the token along through redirects within a server but not to another origin. The first tests ask
 * under two host names, the next count what a started server has answered, and the last replaces
 * fetch to see the address asked for.
 */
import { discreetFetch } from 'platform/discreet-fetch';
import { fetchDiscreetly } from 'platform/discreet-fetch/redirects';
import { countRequests, startServer, whileDisturbed } from 'support/server';
import { describe, expect, onTestFinished, test, vi } from 'vitest';

/**
 * Names the same machine but another origin, so the tests below run once within the origin and
 * once across origins.
 */
const otherName = location.hostname === 'localhost' ? '127.0.0.1' : 'localhost';

describe.each([location.hostname, otherName])('a request to %s', (host) => {
  const request = { url: `http://${host}:${location.port}/plist.json?access_token=T`, headers: {} };

  test('brings the answer', async () => {
    const response = await discreetFetch(request, new AbortController().signal);
    expect([response.status, response.headers.get('Content-Type')]).toEqual([200, expect.stringContaining('json')]);
    expect(await response.text()).toBe(await (await fetch('/plist.json')).text());
  });

  test('fails when it is aborted', async () => {
    const aborter = new AbortController();
    const answer = discreetFetch(request, aborter.signal);
    aborter.abort();
    await expect(answer).rejects.toMatchObject({ name: 'AbortError' });
  });
});

test.each([
  ['a redirect', 1],
  ['a redirect of those who show a token', 1],
  ['a redirect to where no header is read', 1],
  ['a redirect to another origin', 0],
])('a token in the address follows %s: %i', async (answer, profiles) => {
  const server = await startServer();
  const { accessToken } = await server.issueTokens('sam');
  const request = { url: `${server.url[2]}/api/2/user?access_token=${accessToken}`, headers: {} };
  await whileDisturbed(server, /^(?!.*moved)/, answer, () =>
    Promise.allSettled([discreetFetch(request, new AbortController().signal)]),
  );
  expect(await countRequests(server, /user 200/)).toBe(profiles);
});

test('a token goes along to the server’s own https, whatever the path looks like', async () => {
  // A script cannot read where an opaque redirect leads, so the target shows only in the url of a
  // request that follows it.
  const request = vi.fn(async (url: string, { redirect }: RequestInit) =>
    redirect && url.startsWith('http:')
      ? { type: 'opaqueredirect' }
      : { type: 'cors', status: 200, url: url.replace('http:', 'https:') },
  );
  vi.stubGlobal('fetch', request);
  onTestFinished(() => void vi.unstubAllGlobals());
  // Resolved as a relative address, the path //files.test/user would name files.test as the host
  // and send the token there.
  await fetchDiscreetly('http://bi.example.test//files.test/user?access_token=T', {});
  expect(request.mock.lastCall?.[0]).toBe('https://bi.example.test//files.test/user?access_token=T');
});
