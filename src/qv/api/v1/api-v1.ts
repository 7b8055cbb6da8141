import { getLogger } from 'platform/logging';
import { requirePlugin } from 'platform/native';
import { setProperties } from 'platform/set-properties';
import { AccountManager } from 'qv/accounts/account-manager';
import type { User } from 'qv/accounts/user';
import { AjaxError } from 'qv/api/ajax-error';
import { AjaxOperation } from 'qv/api/ajax-operation';
import type { AjaxSuccess } from 'qv/api/ajax-success';
import { APIError, type ErrorBody, INVALID_DEVICE } from 'qv/api/api-error';
import { APILoginHelper } from 'qv/api/api-login-helper';
import type { AuthenticationChallenge } from 'qv/api/authentication-challenge';
import { HttpError } from 'qv/api/http-error';
import { HttpMethod } from 'qv/api/http-method';
import type { RequestFields } from 'qv/api/network-operation';
import { isOnline } from 'qv/api/network-state';
import { namedOperation } from 'qv/api/promises';
import { appRedirectURI } from 'qv/api/token-flows';
import { APIBridgeV1 } from 'qv/api/v1/api-bridge';
import type { APIDescriptionV1 } from 'qv/api/v1/api-description';
import { ResourcesV1 } from 'qv/api/v1/resources';
import { type RequestScope, type SignInDialect, VersionedAPI } from 'qv/api/versioned-api';
import type { WipeOrder } from 'qv/api/wipe-confirmations';
import { Environment } from 'qv/environment/environment';
import type { Operation } from 'qv/execution/operation';
import { rejected, resolved } from 'qv/execution/settled';
import type { Thenable } from 'qv/execution/thenable';
import { FilePaths } from 'qv/storage/file-paths';
import { Alert } from 'qv/ui/alert';
import { originOf, withoutTrailingSlash, withQuery } from 'qv/utils/addresses';
import { FileUtil } from 'qv/utils/file-util';
import { getString } from 'qv/utils/localization-string-handler';

const DEFAULT_SERVER_VERSION = 4.8;
/** Servers above this version know the Windows broker and have a client id of their own. */
const LAST_OLD_SERVER_VERSION = 5;
const FEDERATED_LOGIN_FILE = `${FilePaths.TEMP_PATH}/federatedLogin.html`;

/** The API object of a server that describes itself as a list of resource URLs. */
export class APIV1 extends VersionedAPI {
  readonly version = '1';
  readonly logger = getLogger('qv.api.v1.APIV1');
  protected readonly challengeCodes = [APIError.INVALID_PORTAL_SESSION, APIError.INVALID_TOKEN, APIError.INVALID_GRANT];

  constructor(
    readonly apiDescription: APIDescriptionV1,
    readonly serverVersion: number | string = DEFAULT_SERVER_VERSION,
  ) {
    super();
  }

  static fromResponse(description: Partial<APIDescriptionV1>, serverVersion?: number | string): APIV1 {
    const { resources, auth_uri, public_portals, auth_methods } = description;
    return new APIV1(
      {
        resources: resources ?? {},
        auth_uri: auth_uri ?? '',
        public_portals: public_portals ?? [],
        auth_methods: auth_methods ?? [],
      },
      serverVersion,
    );
  }

  get dialect(): SignInDialect {
    const usesBroker = Environment.isWindows() && this.isNewServer;
    return {
      redirectURI: usesBroker ? requirePlugin('webAuthentication').callbackURI : appRedirectURI(),
      corporateNetwork: this.isNewServer,
      cookieGrantSendsSecret: true,
      authorizationURL: ({ user }, query) => withQuery(originOf(user.serverURL) + this.apiDescription.auth_uri, query),
      explainRefusal,
    };
  }

  private get isNewServer(): boolean {
    return Number(this.serverVersion) > LAST_OLD_SERVER_VERSION;
  }

  override initialize(): Promise<void> {
    return super.initialize(this.isNewServer);
  }

  bridge(user: User, resource: string, method?: HttpMethod, parameters?: RequestFields) {
    return new APIBridgeV1(user, this.apiDescription).generateRequest(resource, method, parameters);
  }

  parseFail(error: unknown): APIError | null {
    if (!(error instanceof HttpError)) return null;
    const apiError = this.readError(error);
    if (apiError.description === INVALID_DEVICE && apiError.code !== APIError.DEVICE_LOCKED) {
      apiError.code = APIError.DEVICE_BLOCKED;
    }
    return apiError;
  }

  handleChallenge({ protectionSpace: { user, portalID }, error }: AuthenticationChallenge): Thenable | undefined {
    if (!user) return undefined;
    const code = this.parseFail(error)?.code;
    if (code === APIError.INVALID_PORTAL_SESSION) {
      if (user.device?.lockdown) return rejected('Device locked down');
      this.logger.debug('Invalid Portal Session');
      return this._getPortalSession(user, portalID).execute();
    }
    if (code !== APIError.INVALID_TOKEN) return undefined;

    // A locked device renews its token too: only with one can it hear that the lock has been lifted.
    this.logger.debug('Invalid Token');
    const token = user.oauthToken;
    if (token?.accessToken) {
      token.previousAccessToken = token.accessToken;
      token.previousRefreshToken = token.refreshToken;
      token.accessToken = null;
    }
    return this._associateAccessToken(user).execute();
  }

  /** Signs out the first user with that uid, of one server when one is named. */
  removeUser(uid: string | undefined, serverURL?: string): void {
    const { users } = AccountManager.getInstance();
    const index = users
      .toArray()
      .findIndex((user) => user.uid === uid && user.serverURL === (serverURL ?? user.serverURL));
    if (index >= 0) users.removeItemAt(index);
  }

  /** Has the user sign in to a portal that keeps a session of its own. */
  _getPortalSession(user: User, portalUID?: string | null): Operation<unknown> {
    return namedOperation('portalSession', () => {
      this.logger.debug(`Portal Session for Account: ${user.uid}, Portal: ${portalUID}`);
      const { redirectURI, corporateNetwork } = this.dialect;
      const { url } = this.bridge(user, ResourcesV1.PORTAL, HttpMethod.GET, { portal_uid: portalUID });
      const query = { redirect_uri: redirectURI, oauth_token: user.oauthToken?.accessToken ?? null };
      return new APILoginHelper(corporateNetwork)
        .open(withQuery(`${url}/attach`, query), redirectURI, true)
        .done(() => this.logger.debug(`Received portal session for User ${user.uid}`));
    });
  }

  /** Shows a sign-in page that arrived as text. Resolves when the user has closed it. */
  async _quasiFederatedLogin(html: string): Promise<void> {
    try {
      await FileUtil.write(FEDERATED_LOGIN_FILE, undefined, html);
    } catch (error) {
      this.logger.error('Failed to write HTML page', error);
      throw error;
    }
    const { localURL } = await FileUtil.getFile(FEDERATED_LOGIN_FILE);
    const page = requirePlugin('inAppBrowser').open(localURL, '_blank', 'location=no');
    await new Promise((resolve) => page.addEventListener('exit', resolve));
  }

  /** An answer that only names a task is replaced by the task's answer. A task that names itself is still at work. */
  protected checkReply(success: AjaxSuccess, scope: RequestScope): unknown {
    const first = success.reply.responseXML?.firstChild?.firstChild;
    if (first?.nodeName.toLowerCase() !== 'taskid') return success;
    const task = first.textContent;
    if (task === scope.task) return rejected(new APIError(APIError.JOB));
    const url = `${withoutTrailingSlash(scope.user.serverURL)}/SourceManager/${scope.portal}/${task}`;
    const answer = setProperties(new AjaxOperation({ url, type: HttpMethod.GET }), { unwrap: false });
    return this.guard(answer, { ...scope, task }).execute();
  }

  protected override translateFailure(failure: unknown): unknown {
    const needsSignOn = failure instanceof AjaxError && failure.isUnanswered && isOnline();
    return needsSignOn ? new APIError(APIError.AUTH_SSO, { origin: '' }) : failure;
  }

  /** Signs the user out as well. */
  protected confirmWipe({ user }: WipeOrder): JQuery.Promise<unknown> {
    this.removeUser(user.uid, user.serverURL);
    const token = user.oauthToken;
    const access_token = token?.accessToken || token?.previousAccessToken;
    if (!token || !access_token) return resolved(undefined);
    const refresh_token = token.refreshToken || token.previousRefreshToken || null;
    Object.assign(token, { accessToken: access_token, refreshToken: refresh_token });
    return this.request('confirmWipe', { user, tokenType: null, purpose: 'wipe', unattended: true }, () => {
      const settings = this.bridge(user, ResourcesV1.DEVICE, HttpMethod.DELETE);
      return { ...settings, url: withQuery(settings.url, { refresh_token, access_token }) };
    }).execute();
  }
}

function explainRefusal({ error_reason, message }: Partial<ErrorBody>): void {
  const text =
    error_reason === 'disabled'
      ? getString('veveravod_client.Please contact your Orlani server administrator')
      : message;
  if (!text) return;
  Alert.show({
    title: getString('veveravod_client.Login Failed'),
    message: text,
    otherButtons: [getString('veveravod_client.Dismiss')],
  });
}
