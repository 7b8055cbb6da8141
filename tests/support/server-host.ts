// The Node side of `support/server`: analytics servers for tests that run in the browser, on the tests' own origin.
import type { Plugin } from 'vite';
import type { BrowserCommand } from 'vitest/node';
import type { AnalyticsServer } from '../../server/analytics-server.ts';

/** Vitest reads its configuration more than once, and all readings must see the same servers. */
const shared: { orlaniTestServers?: Map<string, AnalyticsServer> } = Object(globalThis);
shared.orlaniTestServers ??= new Map();
const servers = shared.orlaniTestServers;

/** Sends each request below "/servers/<name>" to that server. */
export const testServersPlugin: Plugin = {
  name: 'test-servers',
  configureServer({ middlewares }) {
    middlewares.use((request, response, next) => {
      const server = servers.get(/^\/servers\/[^/]+/.exec(request.url ?? '')?.[0] ?? '');
      if (server) server.middleware(request, response, next);
      else next();
    });
  },
};

/** Commands carry JSON, in which a document's bytes are Base64. */
function reviveBytes(key: string, value: unknown): unknown {
  return key === 'bytes' ? Buffer.from(String(value), 'base64') : value;
}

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
};
