import type { Account } from 'qv/accounts/account';
import type { User } from 'qv/accounts/user';
import { API, type ServerAPI } from 'qv/api/api';
import { HttpMethod } from 'qv/api/http-method';
import type { RequestSettings } from 'qv/api/network-operation';
import { clientHeaders } from 'qv/api/request-headers';
import type { APIV1 } from 'qv/api/v1/api-v1';
import type { APIV2 } from 'qv/api/v2/api-v2';
import { Environment } from 'qv/environment/environment';
import type { Operation, OperationPromise } from 'qv/execution/operation';
import { QuotaOperation } from 'qv/storage/quota-operation';
import { originOf, withoutTrailingSlash } from 'qv/utils/addresses';

function archiveRequest(url: string, user: User, headers?: Record<string, string>): RequestSettings {
  return {
    url,
    type: HttpMethod.GET,
    headers: { Authorization: `Bearer ${user.oauthToken?.accessToken}`, ...headers },
    dataType: 'binary',
    xhrFields: { responseType: 'arraybuffer' },
  };
}

/** A version-1 server gives the archive's path from its origin. */
const ThemeAPIV1 = {
  download(api: APIV1, user: User, account: Account): Operation<ArrayBuffer> {
    const url = originOf(user.serverURL) + account.themeDownloadURI;
    return api.request('getThemeV1', { user, account, unattended: true }, () => archiveRequest(url, user));
  },
};

/** A version-2 server gives the archive's path from the server URL. */
const ThemeAPIV2 = {
  download(api: APIV2, user: User, account: Account): Operation<ArrayBuffer> {
    const url = withoutTrailingSlash(user.serverURL) + account.themeDownloadURI;
    return api.request('getThemeV2', { user, account, unattended: true }, () =>
      archiveRequest(url, user, clientHeaders(url)),
    );
  },
};

/** Themes on a server of either version. */
export const ThemeAPI = {
  /** The bytes of the account's theme archive. */
  download(user: User, account: Account): OperationPromise<ArrayBuffer> {
    const download = (api: ServerAPI) =>
      api.version === '1' ? ThemeAPIV1.download(api, user, account) : ThemeAPIV2.download(api, user, account);
    const preconditions = Environment.isChrome() ? [new QuotaOperation()] : [];
    const scope = { user, account, unattended: true };
    return API.call('downloadTheme', scope, (api) => download(api).execute(), preconditions);
  },
};
