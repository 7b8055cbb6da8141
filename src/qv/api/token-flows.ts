import { native } from 'platform/native';
import { AccountManager } from 'qv/accounts/account-manager';
import { User } from 'qv/accounts/user';
import { errorBodyOf } from 'qv/api/api-error';
import { APILoginHelper } from 'qv/api/api-login-helper';
import { Cancel } from 'qv/api/cancel';
import { HttpError } from 'qv/api/http-error';
import { HttpMethod } from 'qv/api/http-method';
import type { RequestFields } from 'qv/api/network-operation';
import { OAuthToken } from 'qv/api/oauth-token';
import { namedOperation } from 'qv/api/promises';
import { PRESENT, requireShape } from 'qv/api/reply-shape';
import { ResourcesV2 } from 'qv/api/v2/resources';
import type { RequestScope, VersionedAPI } from 'qv/api/versioned-api';
import { Environment } from 'qv/environment/environment';
import type { Operation } from 'qv/execution/operation';
import { chain, rejected, resolved } from 'qv/execution/settled';
import { Alert } from 'qv/ui/alert';
import { clientText } from 'qv/utils/localization-string-handler';
import { Configuration } from 'qv/veveravod/client/configuration';
import * as v from 'valibot';

const COOKIE_GRANT = 'urn:orlani:oauth:grant-type:cookie';
/** The statuses with which a server turns a grant down. */
const REFUSALS = [400, 401, 403];

const OWNER = v.looseObject({ uid: PRESENT });

interface TokenReply {
  access_token?: string;
  refresh_token?: string;
}

/** The address in the app's own scheme to which a sign-in page returns. */
export function appRedirectURI(): string {
  return `${Configuration.getInstance().json?.URL_types?.URL_schemes ?? 'orlani'}://authorize/callback`;
}

/** Whether a hosting page has signed its user in. */
const hasPageSession = () => Environment.isChrome() && Boolean(Environment.accountID);

/** Whether the user can be given another token without having to sign in. */
export function isRenewable({ oauthToken }: User): boolean {
  return Boolean(oauthToken?.refreshToken) || hasPageSession();
}

/** The least troublesome way to a token: the one at hand, a refresh, the page's session, or else a sign-in. */
export function tokenOperation(api: VersionedAPI, scope: RequestScope): Operation<OAuthToken> {
  const token = scope.user.oauthToken;
  if (token?.accessToken) return namedOperation('existingToken', () => token);
  const grant = (name: string, ask: () => JQuery.Promise<OAuthToken>) =>
    namedOperation<OAuthToken>(name, () =>
      chain(ask(), (granted) => AccountManager.getInstance().keepToken(scope.user, granted)),
    );
  if (token?.refreshToken) return grant('tokenFromRefresh', () => refreshGrant(api, scope, token));
  if (hasPageSession()) return grant('tokenFromCookie', () => cookieGrant(api, scope));
  return grant('tokenFromAuthorizationCode', () => signIn(api, scope));
}

function requestToken(api: VersionedAPI, name: string, scope: RequestScope, fields: RequestFields) {
  const settings = () => api.bridge(scope.user, ResourcesV2.TOKEN, HttpMethod.POST, fields);
  return api.request(name, scope, settings, readToken).execute();
}

function readToken(reply: TokenReply): OAuthToken {
  if (!reply.access_token) throw new Error('The server granted no access token');
  return new OAuthToken(reply.access_token, reply.refresh_token);
}

function refreshGrant(api: VersionedAPI, scope: RequestScope, token: OAuthToken): JQuery.Promise<OAuthToken> {
  api.logger.debug(`token from Refresh Token for Account ${scope.user.uid}`);
  return requestToken(api, 'ajax_tokenFromRefresh', scope, {
    grant_type: 'refresh_token',
    refresh_token: token.refreshToken,
    client_id: api.clientID,
    client_secret: api.clientSecret,
  }).fail((failure: unknown) => {
    // A server that was out of reach or out of order may still honour the refresh token later.
    if (!(failure instanceof HttpError && REFUSALS.includes(failure.getStatus()))) return;
    // Without either token, the user's next request signs in again.
    token.accessToken = null;
    token.refreshToken = null;
  });
}

/** Passes on a token that a user has signed in for, unless it turns out to be another user's. */
function checkOwner(api: VersionedAPI, { user }: RequestScope, token: OAuthToken): JQuery.Promise<OAuthToken> {
  const known = AccountManager.getInstance().findUser(user);
  if (!known) return resolved(token);
  const { uid, serverURL } = known;
  const claimant = User.fromObject({ uid, serverURL, oauthToken: token });
  const settings = () => api.bridge(claimant, ResourcesV2.USER);
  const readOwner = (owner: Pick<User, 'uid'>) => requireShape(OWNER, owner).uid;
  return api
    .request('tokenOwner', { user: claimant, purpose: 'token' }, settings, readOwner)
    .execute()
    .pipe((owner) => (owner === uid ? token : refuseStranger(known))) as JQuery.Promise<OAuthToken>;
}

function refuseStranger({ email, name }: User): JQuery.Promise<OAuthToken> {
  const message = `${clientText('You signed in as another user Sign in with this account')}\n${email ?? name}`;
  Alert.show({ title: clientText('Login Failed'), message });
  return rejected(new Cancel());
}

function cookieGrant(api: VersionedAPI, scope: RequestScope): JQuery.Promise<OAuthToken> {
  api.logger.debug(`token from cookie for User ${scope.user.uid}`);
  return requestToken(api, 'tokenFromCookie', scope, {
    grant_type: COOKIE_GRANT,
    client_id: api.clientID,
    client_secret: api.dialect.cookieGrantSendsSecret ? api.clientSecret : undefined,
    device_uid: native.device?.uuid,
  }).pipe((token) => checkOwner(api, scope, token));
}

function signIn(api: VersionedAPI, scope: RequestScope): JQuery.Promise<OAuthToken> {
  api.logger.debug(`token from Login for Account ${scope.user.uid}`);
  const { dialect } = api;
  const query = { response_type: 'code', redirect_uri: dialect.redirectURI, client_id: api.clientID };
  return new APILoginHelper(dialect.corporateNetwork)
    .open(dialect.authorizationURL(scope, query), dialect.redirectURI, true)
    .pipe((code) => exchangeCode(api, scope, code))
    .pipe((token) => checkOwner(api, scope, token));
}

function exchangeCode(api: VersionedAPI, scope: RequestScope, code?: string): JQuery.Promise<OAuthToken> {
  return requestToken(api, 'ajax_tokenFromAuthorizationCode', scope, {
    code,
    device_uid: native.device?.uuid,
    redirect_uri: api.dialect.redirectURI,
    grant_type: 'authorization_code',
    client_secret: api.clientSecret,
    client_id: api.clientID,
  })
    .done(() => api.logger.debug(`Received token through authorization code exchange for Account ${scope.user.uid}`))
    .fail((failure: unknown) => {
      const body = errorBodyOf(failure);
      if (body) api.dialect.explainRefusal(body);
    });
}
