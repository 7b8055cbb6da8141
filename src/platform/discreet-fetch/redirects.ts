// Only who follows a redirect learns where it leads. Its address may repeat the query, and a 307 or 308 repeats the body,
// so neither may hold a secret then.

type SecretRequest = RequestInit & { body?: string };

const TOKENS = /(?<=^|[?&])(?:access|refresh)_token=[^&]*&?/g;

/** Whether a redirect stayed with the server, or only led to its https. */
function isSameServer(from: URL, to: URL): boolean {
  return to.origin === from.origin || isSecured(from, to);
}

function isSecured(from: URL, to: URL): boolean {
  return from.protocol === 'http:' && to.protocol === 'https:' && to.hostname === from.hostname;
}

/** The access token in an address or in a form. */
function accessTokenIn(text = ''): string | null {
  return new URLSearchParams(text.slice(text.indexOf('?') + 1)).get('access_token');
}

/** Like `fetch`, for a request that holds secrets. None of them goes along where everybody is sent to another server. */
export function fetchDiscreetly(url: string, request: SecretRequest): Promise<Response> {
  const token = accessTokenIn(url) ?? accessTokenIn(request.body);
  return token ? fetchWithToken(url, request, token) : fetchWithinServer(url, request);
}

/**
 * Goes along with a redirect anywhere, for instance to a file store or to a login page. The token is first in a header,
 * which browsers drop on the way to another origin.
 */
async function fetchWithToken(url: string, request: SecretRequest, token: string): Promise<Response> {
  const response = await fetch(url, { ...request, redirect: 'manual' });
  if (response.type !== 'opaqueredirect') return response;

  const address = url.replace(TOKENS, '');
  const bare = { ...request, body: request.body?.replace(TOKENS, '') };
  // In place of a password, for which a cookie stands by now.
  const headers = new Headers(request.headers);
  headers.set('Authorization', `Bearer ${token}`);
  const recognised = await fetch(address, { ...bare, headers }).catch(() => undefined);
  // What redirects everything also redirects the browser's question whether it takes the header.
  const answer = recognised ?? (await fetch(address, bare).catch(() => undefined));
  if (!answer) return fetchPastLogin(url, request);
  const from = new URL(url);
  const to = new URL(answer.url);
  if (isSecured(from, to)) {
    await answer.body?.cancel();
    return fetchWithToken(to.origin + from.pathname + from.search, request, token);
  }
  const isPage = answer.headers.get('Content-Type')?.includes('text/html');
  // Whoever knows the token by its header redirects again. Others may tell of their error with status 200.
  const isKnown = recognised?.redirected && answer.status < 400 && !isPage;
  if (to.origin !== from.origin || isKnown) return answer;
  await answer.body?.cancel();
  // Many servers read a token only where the request had it, and some lead all others to a login page.
  if (isPage) return fetch(url, request);
  to.search = [to.search.slice(1), ...(url.match(TOKENS) ?? [])].filter(Boolean).join('&');
  return fetch(to, request);
}

/**
 * For a server that leads strangers to where no script can read, such as another host's login page. No token must get there,
 * should the server lead everybody there.
 */
async function fetchPastLogin(url: string, request: SecretRequest): Promise<Response> {
  if (!accessTokenIn(url)) {
    // Because of this header, browsers ask another host whether it takes the request before they send the form along.
    return fetch(url, { ...request, headers: { 'X-Orlani-Capabilities': '', ...request.headers } });
  }
  if (new URL(url).origin !== location.origin) throw new TypeError('Redirected elsewhere');
  return fetch(url, { ...request, mode: 'same-origin' });
}

/** Goes along with a redirect that stays with the server. */
async function fetchWithinServer(url: string, request: SecretRequest): Promise<Response> {
  const from = new URL(url);
  // Of the page's own origin, the browser itself makes sure.
  if (from.origin === location.origin) return fetch(url, { ...request, mode: 'same-origin' });
  const response = await fetch(url, { ...request, redirect: 'manual' });
  if (response.type !== 'opaqueredirect') return response;
  const { method, signal } = request;
  const answer = await fetch(url, { method, signal, credentials: 'omit' });
  if (!isSameServer(from, new URL(answer.url))) throw new TypeError('Redirected elsewhere');
  return fetch(answer.url, { ...request, redirect: 'error' });
}
