// Makes the requests of `discreetFetch`, as a dedicated worker or as a shared one.
import type { AnswerHead, AnswerPart, RelayedRequest } from 'platform/discreet-fetch/messages';
import { fetchDiscreetly } from 'platform/discreet-fetch/redirects';
import { setProperties } from 'platform/set-properties';

type Answer = AnswerHead & { body: Response['body'] };

async function send({ url, ...init }: RelayedRequest, signal: AbortSignal): Promise<Answer> {
  const response = await fetchDiscreetly(url, { ...init, signal });
  const { status, statusText, redirected, body } = response;
  return { status, statusText, url: response.url, redirected, headers: [...response.headers], body };
}

/** Only this older interface hands a name and a password to the browser, which then answers the challenge. */
async function sendWithLogin({ url, method = 'GET', headers, body, login }: RelayedRequest): Promise<Answer> {
  const request = setProperties(new XMLHttpRequest(), { withCredentials: true });
  request.open(method, url, true, login?.username, login?.password);
  request.responseType = 'blob';
  for (const [name, value] of Object.entries(headers)) request.setRequestHeader(name, value);
  await new Promise((onload, onerror) => Object.assign(request, { onload, onerror }).send(body));
  const lines = [...request.getAllResponseHeaders().matchAll(/^(.+?): (.*)$/gm)];
  return {
    status: request.status,
    statusText: request.statusText,
    url: request.responseURL,
    redirected: request.responseURL !== url,
    headers: lines.map(([, name, value]) => [name, value]),
    body: request.response.stream(),
  };
}

async function relay({ data: request, ports: [port] }: MessageEvent<RelayedRequest>): Promise<void> {
  const tell = (part: AnswerPart) => port.postMessage(part);
  const aborter = new AbortController();
  port.onmessage = () => aborter.abort();
  try {
    const { body, ...head } = await (request.login ? sendWithLogin(request) : send(request, aborter.signal));
    tell({ head });
    await body?.pipeTo(new WritableStream({ write: (piece) => tell({ piece }) }));
    tell({ end: 'complete' });
  } catch {
    tell({ end: 'failed' });
  }
  port.close();
}

addEventListener('message', relay);
addEventListener('connect', (event) => {
  if (event instanceof MessageEvent) event.ports[0].onmessage = relay;
});
