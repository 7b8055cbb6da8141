import { discreetFetch } from 'platform/discreet-fetch';
import { countRequests, startServer, whileDisturbed } from 'support/server';
import { describe, expect, test } from 'vitest';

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
