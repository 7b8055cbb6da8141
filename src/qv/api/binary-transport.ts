import { $ } from 'platform/page';

const FORWARDED_HEADERS = ['Authorization', 'X-CSRF-Token', 'X-Orlani-Capabilities'];

/** Carries requests of the data type "binary". A 401 is read as text, since its body says how to authenticate. */
function binaryTransport(
  settings: JQuery.AjaxSettings,
  _original: JQuery.AjaxSettings,
  reply: JQuery.jqXHR,
): JQuery.Transport | undefined {
  if (!globalThis.FormData) return undefined;
  const request = new XMLHttpRequest();
  return {
    send(headers, complete) {
      request.open(settings.type ?? 'GET', settings.url ?? '');
      for (const name of FORWARDED_HEADERS) {
        if (headers[name]) request.setRequestHeader(name, headers[name]);
      }
      request.responseType = settings.xhrFields?.responseType ?? 'blob';
      request.onloadend = async () => {
        if (request.status === 401) Object.assign(reply, { responseText: await new Response(request.response).text() });
        const binary = reply.responseText ?? request.response;
        const statusText = request.statusText as JQuery.Ajax.TextStatus;
        complete(request.status, statusText, { binary }, request.getAllResponseHeaders());
      };
      request.send(settings.data as XMLHttpRequestBodyInit | undefined);
    },
    abort: () => request.abort(),
  };
}

$.ajaxTransport('+binary', binaryTransport);
