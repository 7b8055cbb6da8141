/*
 * Starts the analytics server on a local port and talks to it over HTTP, to check access, tokens,
 * sign-in, unreadable input and language; parameter sets and folder publishing are tested by
 * direct calls. The start function builds a fresh server with one portal and one document for each
 * test that needs it, and returns ask, which sends form fields and does not follow redirects.
 * Tokens come from server.issueTokens, or from signing in and then asking the token endpoint.
 */
import { mkdirSync, mkdtempSync, rmSync, symlinkSync, utimesSync, writeFileSync } from 'node:fs';
import { createServer, request as sendRequest } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { packFixture, shop } from 'support/document-fixtures';
import { expect, onTestFinished, test } from 'vitest';
import { portalsOf } from '../../../server/access';
import { AnalyticsServer } from '../../../server/analytics-server';
import { publishFolder } from '../../../server/documents';
import { generate, parseValueSet } from '../../../server/parameters';
import { readSource } from '../../../tools/pack/read-source';

const PASSWORD = 'open sesame';
const AUTHORIZE = '/oauth/authorize?client_id=orlani&redirect_uri=orlani://authorize/callback';

async function start() {
  const server = new AnalyticsServer({ password: PASSWORD });
  server.putPortal({ uid: 'sales', title: 'Sales' });
  server.publish({ uid: 'q1', title: 'Q1', portal: 'sales', viewType: 'ROVEN', bytes: Buffer.from('secret') });
  // Requests that the middleware passes on end in a 404.
  const http = createServer((request, response) =>
    server.middleware(request, response, () => response.writeHead(404).end()),
  );
  // Port 0 lets the system choose a free port, which is known only once the server listens.
  await new Promise<void>((resolve) => http.listen(0, '127.0.0.1', resolve));
  // Connections that fetch keeps alive could hold the server open after close, so they are ended
  // as well.
  onTestFinished(() => void http.close().closeAllConnections());

  const origin = `http://127.0.0.1:${(http.address() as AddressInfo).port}`;
  // With manual redirects the reply keeps its Location header, which the sign-in test reads.
  const ask = (method: string, path: string, fields?: Record<string, string>) =>
    fetch(origin + path, { method, body: fields && new URLSearchParams(fields), redirect: 'manual' });
  return { server, origin, ask };
}

test.each([
  'GET /api/2/user',
  'GET /api/2/portals',
  'GET /api/2/portals/sales/contents',
  'GET /api/2/resource_info?resource_uid=q1',
  'POST /api/2/documents/q1/download',
  'POST /api/2/publish_status',
  'POST /api/2/invitations',
  'POST /api/2/client_events',
  'POST /api/2/device',
  'DELETE /api/2/device',
  'GET /api/themes/harbor.zip',
  'GET /v1/api/1/user',
  'GET /v1/api/1/portals',
  'POST /v1/SourceManager/sales/',
  'POST /v1/SourceManager/sales/q1',
  'POST /v1/SourceManager/public/q1',
  'POST /v1/reports/publish_status',
])('%s is refused without a token and with a wrong one', async (request) => {
  const { server, ask } = await start();
  const [method, path] = request.split(' ');
  // A path that fell through to the fallback would answer 404 and fail here, so the list also
  // shows that each request is handled.
  expect([401, 403]).toContain((await ask(method, path)).status);
  // The wrong token is a genuine one of this server, but a refresh token, which must not open what
  // an access token opens.
  const { refreshToken } = server.issueTokens('alex');
  const reply = await ask(method, `${path}${path.includes('?') ? '&' : '?'}access_token=${refreshToken}`);
  expect([reply.status, await reply.json()]).toMatchObject([401, { error: 'invalid_token' }]);
});

test('a code is good once, a refresh token until its successors are used, and both only for the known client', async () => {
  const { ask } = await start();
  const page = await (await ask('POST', AUTHORIZE, { username: 'alex', password: PASSWORD })).text();
  // Signing in answers with a page, and the code is cut from its text.
  const exchange = { grant_type: 'authorization_code', code: /code=(\w+)/.exec(page)?.[1] ?? '', client_id: 'orlani' };
  const grant = async (fields: Record<string, string>) => (await ask('POST', '/oauth/token', fields)).json();

  // The foreign client comes first on purpose: its refusal must not use up the code, which the
  // next line exchanges.
  expect(await grant({ ...exchange, client_id: 'other' })).toMatchObject({ error: 'invalid_client' });
  const { refresh_token } = await grant(exchange);
  expect(await grant(exchange)).toMatchObject({ error: 'invalid_grant' });
  const refresh = { grant_type: 'refresh_token', refresh_token, client_id: 'orlani' };
  // The same refresh token works twice as long as nothing issued for it has been used, so a client
  // that lost a reply can ask again. The request with the new access token then ends it, while its
  // successor goes on working.
  expect(await grant(refresh)).toMatchObject({ access_token: expect.any(String), refresh_token: expect.any(String) });
  const { access_token, refresh_token: successor } = await grant(refresh);
  await ask('GET', `/api/2/user?access_token=${access_token}`);
  expect(await grant(refresh)).toMatchObject({ error: 'invalid_grant' });
  expect(await grant({ ...refresh, refresh_token: successor })).toMatchObject({ access_token: expect.any(String) });
});

test('sign-in pages send nobody elsewhere and repeat no markup', async () => {
  const { ask } = await start();
  const credentials = { username: 'alex', password: PASSWORD };
  const foreign = await ask('POST', '/oauth/authorize?client_id=orlani&redirect_uri=https://elsewhere', credentials);
  expect(foreign.status).toBe(400);
  // An address that begins with two slashes names another host, although it looks like a local
  // path; the server falls back to its own root.
  expect((await ask('POST', '/sign-in?next=//elsewhere/', credentials)).headers.get('Location')).toBe('/');
  expect(await (await ask('GET', `${AUTHORIZE}&user_uid="><script>`)).text()).not.toContain('<script>');
});

/** `fetch` names the host by itself. */
function statusForHost(origin: string, host: string): Promise<number | undefined> {
  // The Host header can be set by hand here. The body is discarded with resume, since an unread
  // one would keep the reply from ending.
  return new Promise((resolve, reject) =>
    sendRequest(`${origin}/api`, { headers: { host } }, (reply) => resolve(reply.resume().statusCode))
      .on('error', reject)
      .end(),
  );
}

test('what cannot be read is refused at once, also when it is large', async () => {
  const { origin, ask } = await start();
  const post = async (body: string) =>
    (await fetch(`${origin}/api`, { method: 'POST', body, headers: { 'Content-Type': 'application/json' } })).status;
  // The size limit lies between these two bodies. Eight million characters are refused for their
  // size; four million are accepted as a size, and the valid JSON string is then refused for what
  // it is.
  expect(await post(JSON.stringify('x'.repeat(8e6)))).toBe(413);
  expect(await post(JSON.stringify('x'.repeat(4e6)))).toBe(400);
  expect(await post('{')).toBe(400);
  // Ports end at 65535, so no URL can be built from this host.
  expect(await statusForHost(origin, 'localhost:99999')).toBe(400);
  expect((await ask('GET', '/sign-in?next=http://[')).status).toBe(400);
}, 10_000);

test('a parameter set of 60,000 values is applied at once', () => {
  const source = readSource('samples/server/regional-sales');
  const setOf = (values: string[]) =>
    parseValueSet(
      `<parameters>${values.map((value) => `<currentValue id="division" value="${value}"/>`)}</parameters>`,
    );
  const many = Array.from({ length: 60_000 }, (_, index) => `d${index}`);
  // None of the made-up values selects anything, which gives undefined. Footwear stands last, so
  // the whole set has to be taken in before it can match, and the time limit fails a search that
  // is too slow for that.
  expect(generate(source, setOf(many))).toBeUndefined();
  expect(generate(source, setOf([...many, 'Footwear']))).toBeDefined();
}, 10_000);

test('a share link says the same of a private document as of one that does not exist', async () => {
  const { ask } = await start();
  // The page may repeat the uid that was asked for, so it is cut out before the comparison.
  const page = async (uid: string) => (await (await ask('GET', `/share/${uid}`)).text()).replaceAll(uid, '');
  expect(await page('q1')).toBe(await page('q9'));
});

test('a published folder becomes portals and folders, without what is broken, hidden or linked from outside', async () => {
  const outer = mkdtempSync(join(tmpdir(), 'orlani-'));
  onTestFinished(() => rmSync(outer, { recursive: true }));
  const root = join(outer, 'documents');
  mkdirSync(join(root, 'Sales', 'Q1 2025'), { recursive: true });
  // The first file lands beside the root, where only link.zpx leads to it.
  for (const file of ['../outside.zpx', 'loose.zpx', '.hidden.zpx', 'Sales/Q1 2025/North.zpx']) {
    writeFileSync(join(root, file), packFixture(shop()));
  }
  writeFileSync(join(root, 'Sales/broken.zpx'), 'no archive');
  symlinkSync(join(outer, 'outside.zpx'), join(root, 'link.zpx'));
  // A copy may keep the date of its original, but is published only now.
  utimesSync(join(root, 'loose.zpx'), 0, 0);

  const server = new AnalyticsServer();
  // Only the broken archive earns a message; the hidden file and the link are left out in silence.
  expect(await publishFolder(server, root)).toEqual([expect.stringContaining('broken.zpx is not published')]);
  // A file directly in the root takes the root's own name as its portal. Further down, the first
  // folder is the portal and the next one a folder in it, and the uid joins the whole path with
  // hyphens.
  expect([...server.site.catalog.documents.values()]).toMatchObject([
    { uid: 'loose', portal: 'documents', parent: undefined },
    { uid: 'sales-q1-2025-north', portal: 'sales', parent: 'sales-q1-2025', viewType: expect.any(String) },
  ]);
  expect(server.site.catalog.require('loose').modifiedAt).toBeGreaterThan(0);
  for (const account of server.site.directory.accounts) expect(portalsOf(server.site, account)).toHaveLength(2);
  expect(await publishFolder(new AnalyticsServer(), join(root, 'Sales', 'Q2'))).toEqual([
    expect.stringContaining('not a folder'),
  ]);
  // Made anew, the root exists but is empty, which gives a different message from a folder that is
  // missing.
  rmSync(root, { recursive: true });
  mkdirSync(root);
  expect(await publishFolder(new AnalyticsServer(), root)).toEqual([expect.stringContaining('no packed documents')]);
});

// Swiss German is served by the German text, while Swedish has none and gets English.
test.each([
  ['de-CH,de;q=0.9,en;q=0.8', 'Benutzername'],
  ['sv', 'User name'],
])('a browser that accepts %s is asked for its "%s"', async (languages, label) => {
  const { origin } = await start();
  const page = await fetch(origin + AUTHORIZE, { headers: { 'Accept-Language': languages } });
  expect(await page.text()).toContain(label);
});
