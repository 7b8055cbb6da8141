// The Node side of `support/server`: analytics servers for tests that run in the browser, on the tests' own origin.

import type { CDPSession, Page } from 'playwright';
import type { Plugin } from 'vite';
import type { BrowserCommand } from 'vitest/node';
import type { AnalyticsServer } from '../../server/analytics-server.ts';
import { BAD_ANSWERS, type BadAnswer, jsonAnswer } from './bad-answers.ts';

/** Vitest reads its configuration more than once, and all readings must see the same servers. */
const shared: {
  orlaniTestServers?: Map<string, AnalyticsServer>;
  orlaniTestFaults?: WeakMap<AnalyticsServer, { pattern: RegExp; answer: BadAnswer }>;
} = Object(globalThis);
shared.orlaniTestServers ??= new Map();
const servers = shared.orlaniTestServers;

/** The requests that do not reach a server, and what they get instead. */
shared.orlaniTestFaults ??= new WeakMap();
const faults = shared.orlaniTestFaults;

/** Sends each request below "/servers/<name>" to that server. */
export const testServersPlugin: Plugin = {
  name: 'test-servers',
  configureServer({ middlewares }) {
    middlewares.use((request, response, next) => {
      const server = servers.get(/^\/servers\/[^/]+/.exec(request.url ?? '')?.[0] ?? '');
      const fault = server && faults.get(server);
      if (fault?.pattern.test(request.url ?? '')) fault.answer(response);
      else if (server) server.middleware(request, response, next);
      else next();
    });
  },
};

/** Commands carry JSON, in which a document's bytes are Base64. */
function reviveBytes(key: string, value: unknown): unknown {
  return key === 'bytes' ? Buffer.from(String(value), 'base64') : value;
}

const loginWatches = new WeakMap<Page, CDPSession>();

export const serverCommands: Record<string, BrowserCommand<string[]>> = {
  async startServer({ project }, base, password) {
    const module = await project.import<{ AnalyticsServer: typeof AnalyticsServer }>('/server/analytics-server.ts');
    servers.set(base, new module.AnalyticsServer({ base, password }));
  },
  stopServer(_context, base) {
    servers.get(base)?.set({ downloads: 'cut' });
    servers.delete(base);
  },
  callServer(_context, base, method, args) {
    const server = servers.get(base);
    if (!server) throw new Error(`No server is running at ${base}`);
    return Reflect.apply(Reflect.get(server, method), server, JSON.parse(args, reviveBytes));
  },
  disturbServer(_context, base, pattern, answer) {
    const server = servers.get(base);
    if (!server) throw new Error(`No server is running at ${base}`);
    if (pattern)
      faults.set(server, { pattern: new RegExp(pattern), answer: BAD_ANSWERS[answer] ?? jsonAnswer(answer) });
    else faults.delete(server);
  },

  async dismissBrowserLogins({ context, page }) {
    const session = await context.newCDPSession(page);
    loginWatches.set(page, session);
    // A request may have ended by the time it is let through.
    const ignore = () => undefined;
    session.on('Fetch.requestPaused', ({ requestId, request }) => {
      if (request.url.endsWith('/watched')) session.send('Fetch.fulfillRequest', { requestId, responseCode: 204 });
      else session.send('Fetch.continueRequest', { requestId }).catch(ignore);
    });
    session.on('Fetch.authRequired', ({ requestId }) =>
      session
        .send('Fetch.continueWithAuth', { requestId, authChallengeResponse: { response: 'CancelAuth' } })
        .catch(ignore),
    );
    await session.send('Fetch.enable', { handleAuthRequests: true, patterns: [{ urlPattern: '*/servers/*' }] });
  },
  allowBrowserLogins: ({ page }) => loginWatches.get(page)?.detach(),
};
