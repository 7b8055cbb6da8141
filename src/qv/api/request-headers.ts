import { $ } from 'platform/page';
import { Environment } from 'qv/environment/environment';
import { originOf } from 'qv/utils/addresses';

declare global {
  namespace JQuery {
    interface AjaxSettings {
      /** The hosting page's token, which the browser host puts among the defaults with `$.ajaxSetup`. */
      'X-CSRF-Token'?: string;
    }
  }
}

/** The hosting page's CSRF token, for requests to that page's own server and no other. */
export function csrfHeader(url: string): Record<string, string> {
  const token = $.ajaxSetup({})['X-CSRF-Token'];
  const isOwnServer = originOf(url) === originOf(Environment.serverURL ?? location.href);
  return token && isOwnServer ? { 'X-CSRF-Token': token } : {};
}

/** The headers of every version-2 request. Only a device can come back from a workflow in the system browser. */
export function clientHeaders(url: string): Record<string, string> {
  const headers = csrfHeader(url);
  if (!Environment.isChrome()) headers['X-Orlani-Capabilities'] = 'GenericOrlaniNativeBrowserAuth';
  return headers;
}
