// A redirect may repeat the query, and a 307 or 308 repeats the body. Either may hold a token, and only who follows a
// redirect learns where it leads. So it is first followed without the token.

/** Whether a redirect stayed with the server, or only led to its https. */
function isSameServer(from: URL, to: URL): boolean {
  return to.origin === from.origin || (to.protocol === 'https:' && to.hostname === from.hostname);
}

function withoutToken(text: string): string {
  return text.replace(/\b(access|refresh)_token=[^&]*/g, '');
}

/**
 * Like `fetch`, for an answer that may come from another server, such as a file store. That is taken as it comes without
 * the token. If none does, the redirect stays with the server, or is meant for those alone whom it has recognised: it may
 * send others to a login page, which no script can read. Such a page often gets the whole address, so it never gets one
 * with a token.
 */
export async function fetchAnywhere(url: string, request: RequestInit & { body?: string }): Promise<Response> {
  const response = await fetch(url, { ...request, redirect: 'manual' });
  if (response.type !== 'opaqueredirect') return response;
  const address = withoutToken(url);
  const anonymous = { ...request, body: request.body && withoutToken(request.body) };
  const answer = await fetch(address, anonymous).catch((error) => {
    if (address !== url) throw error;
  });
  if (answer && !isSameServer(new URL(url), new URL(answer.url))) return answer;
  await answer?.body?.cancel();
  return fetch(url, request);
}

/**
 * Like `fetch`, for a body that only the server itself may read. It goes along with a redirect that stays there for
 * those without a token, or is not for them.
 */
export async function fetchWithinServer(url: string, request: RequestInit): Promise<Response> {
  const response = await fetch(url, { ...request, redirect: 'manual' });
  if (response.type !== 'opaqueredirect') return response;
  const { method, signal } = request;
  const answer = await fetch(withoutToken(url), { method, signal, credentials: 'omit' });
  if (!isSameServer(new URL(url), new URL(answer.url))) throw new TypeError('Redirected elsewhere');
  return fetch(url, request);
}
