import { carriesToken, discreetFetch } from 'platform/discreet-fetch';
import { $ } from 'platform/page';

/** Carries the requests that hold a token, so that it gets neither into the console nor to another server. */
function discreetTransport(settings: JQuery.AjaxSettings): JQuery.Transport | undefined {
  const { url = '', type: method, data, username, password, crossDomain, xhrFields } = settings;
  const body = typeof data === 'string' ? data : undefined;
  if (!carriesToken(url) && !carriesToken(body ?? '')) return undefined;
  const aborter = new AbortController();
  const exchange = async (headers: Record<string, string>) => {
    const response = await discreetFetch(
      {
        url,
        method,
        headers: crossDomain ? headers : { 'X-Requested-With': 'XMLHttpRequest', ...headers },
        body,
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
