import type { Connect } from 'vite';

/** Where the app is served, and known to the sign-in pages of the local server. */
export const HOST = '127.0.0.1';
const OTHER_HOST = /^localhost(?=:|$)/;
const PAGES = ['/', '/chrome/client'];

/**
 * Leads those who open the app at "localhost" to its own origin. To a browser that is another site, with a library of
 * its own, which would wait for ever for the end of a sign-in.
 */
export const leadToOrigin: Connect.NextHandleFunction = ({ headers, url = '' }, response, next) => {
  const { host = '', accept = '' } = headers;
  // The offline cache fetches the same pages, but not as pages.
  const isPage = accept.includes('text/html') && PAGES.includes(url.split('?')[0]);
  const isForwarded = 'x-forwarded-host' in headers;
  if (!isPage || isForwarded || !OTHER_HOST.test(host)) return next();
  response.writeHead(307, { Location: `http://${host.replace(OTHER_HOST, HOST)}${url}` }).end();
};
