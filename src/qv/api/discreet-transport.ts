import { carriesToken, discreetFetch } from 'platform/discreet-fetch';
import { $ } from 'platform/page';

/** Carries the requests whose address holds a token, so that the browser doesn't print it when they fail. */
function discreetTransport(settings: JQuery.AjaxSettings): JQuery.Transport | undefined {
  const { url = '', type: method, data, username, password, crossDomain, xhrFields } = settings;
  if (!carriesToken(url)) return undefined;
  const aborter = new AbortController();
  const exchange = async (headers: Record<string, string>) => {
    const response = await discreetFetch(
      {
        url,
        method,
        headers: crossDomain ? headers : { 'X-Requested-With': 'XMLHttpRequest', ...headers },
        body: typeof data === 'string' ? data : undefined,
        credentials: xhrFields?.withCredentials ? 'include' : 'same-origin',
        login: username === undefined ? undefined : { username, password },
      },
      aborter.signal,
    );
    return { response, text: await response.text() };
  };
  return {
    send(headers, complete) {
      exchange(headers).then(
        ({ response, text }) => {
          const headerBlock = [...response.headers].map(([name, value]) => `${name}: ${value}\r\n`).join('');
          complete(response.status, response.statusText as JQuery.Ajax.TextStatus, { text }, headerBlock);
        },
        () => complete(0, 'error'),
      );
    },
    abort: () => aborter.abort(),
  };
}

$.ajaxTransport('+*', discreetTransport);
