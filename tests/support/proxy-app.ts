/*
 * Listens on a free loopback port and offers each request to the analytics handler first. What
 * that passes on is sent again to the development server with its method, path, headers and body,
 * and the answer is streamed back. Upgrades skip the handler.
 */
import { once } from 'node:events';
import { createServer, request } from 'node:http';
import { type AddressInfo, connect } from 'node:net';
import { pipeline } from 'node:stream';
import type { Connect } from 'vite';

/** Puts an analytics server and a running development server on one new origin. */
export async function proxyApp(analytics: Connect.NextHandleFunction, devURL: string) {
  const { hostname, port } = new URL(devURL);
  const ignore = () => undefined;

  const site = createServer((incoming, outgoing) =>
    analytics(incoming, outgoing, () => {
      const { method, url: path, headers } = incoming;
      const forwarded = request({ hostname, port, method, path, headers }, (answer) => {
        pipeline(answer, outgoing.writeHead(answer.statusCode ?? 502, answer.headers), ignore);
      });
      pipeline(incoming, forwarded, (error) => error && outgoing.destroy());
    }),
  );
  // The development server's script opens a socket, and logs an error when it cannot.
  site.on('upgrade', ({ url, headers }, socket) => {
    const upstream = connect(Number(port), hostname);
    const lines = Object.entries(headers).map(([name, value]) => `${name}: ${value}\r\n`);
    // Node has already read the request's head off the socket, so it is written anew before the
    // raw bytes flow.
    upstream.write(`GET ${url} HTTP/1.1\r\n${lines.join('')}\r\n`);
    pipeline(socket, upstream, socket, ignore);
  });

  await once(site.listen(0, '127.0.0.1'), 'listening');
  return {
    resolvedUrls: { local: [`http://127.0.0.1:${(site.address() as AddressInfo).port}/`] },
    // `close` alone would leave busy connections open.
    close: () => site.close().closeAllConnections(),
  };
}
