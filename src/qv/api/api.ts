import { getLogger } from 'platform/logging';
import { native } from 'platform/native';
import { $ } from 'platform/page';
import type { Account } from 'qv/accounts/account';
import type { User } from 'qv/accounts/user';
import { AjaxError } from 'qv/api/ajax-error';
import { AjaxOperation } from 'qv/api/ajax-operation';
import { AjaxSuccess } from 'qv/api/ajax-success';
import { APIError } from 'qv/api/api-error';
import { APILoginHelper } from 'qv/api/api-login-helper';
import { AuthenticationChallenge } from 'qv/api/authentication-challenge';
import type { AuthenticationDelegate } from 'qv/api/authentication-delegate';
import { Deployment } from 'qv/api/deployment';
import { HttpMethod } from 'qv/api/http-method';
import { isPage, NetworkOperation } from 'qv/api/network-operation';
import { isOnline } from 'qv/api/network-state';
import { namedOperation } from 'qv/api/promises';
import { ProtectionSpace } from 'qv/api/protection-space';
import { RequestProxy } from 'qv/api/request-proxy';
import type { APIDescriptionV1 } from 'qv/api/v1/api-description';
import { APIV1 } from 'qv/api/v1/api-v1';
import { ResourcesV1 } from 'qv/api/v1/resources';
import type { APIDescriptionV2 } from 'qv/api/v2/api-description';
import { APIV2 } from 'qv/api/v2/api-v2';
import { Environment } from 'qv/environment/environment';
import type { Operation, OperationPromise, Precondition } from 'qv/execution/operation';
import type { OperationProxy } from 'qv/execution/operation-proxy';
import { rejected } from 'qv/execution/settled';
import type { Thenable } from 'qv/execution/thenable';
import { isWebAddress, withoutQuery, withoutTrailingSlash } from 'qv/utils/addresses';

/** A page that completes at once and changes nothing would otherwise be opened for ever. */
const MAX_SIGN_INS_PER_CALL = 3;

/** The API object of one server. Its `version` tells which kind it is. */
export type ServerAPI = APIV1 | APIV2;

/** For whom a call is made. */
export interface CallScope {
  user: User;
  account?: Account | null;
  portal?: string | null;
  /** The app makes the call of its own accord, so it shows the user no page and no prompt, and fails instead. */
  unattended?: boolean;
  /** The caller tells the user if the server does not answer. Otherwise the server's page is opened. */
  explainsSilence?: boolean;
  /** Aborted once the user has turned away. A page that is still to come is then not opened. */
  signal?: AbortSignal;
}

interface DiscoveryReply {
  apis?: { 1?: Partial<APIDescriptionV1>; 2?: Partial<APIDescriptionV2> };
  orlani_version?: number | string;
}

type SignInPage = Pick<AuthenticationChallenge, 'context' | 'origin' | 'data'>;

/**
 * The entry to every server. It learns once which API version a server speaks, and turns the answers that ask for a
 * sign-in page into challenges; when one is met, the call runs again from its start.
 */
export class API {
  static readonly LOG = getLogger('qv.api.v1.APIV1');

  /** Set by the start-up. Without one, a call that needs a sign-in page fails. */
  static authDelegate?: AuthenticationDelegate;

  static readonly _APIOperations = new Map<string, Operation<ServerAPI>>();
  static readonly _APIS = new Map<string, ServerAPI>();

  /** Runs work that needs the API object of the user's server, inside the proxy. Cancelling it stops the request. */
  static call<Result>(
    name: string,
    scope: CallScope,
    work: (api: ServerAPI) => Result | Thenable<Result>,
    preconditions: Precondition[] = [],
  ): OperationPromise<Result> {
    const operation = namedOperation(name, () => {
      const api = API.apiForAccount(scope.user);
      if (!api) throw new Error('The API of the server is not known');
      return work(api);
    });
    operation.preconditions = preconditions;
    return API.guard(operation, scope).execute();
  }

  /** Wraps an operation in discovery and sign-in handling. Execute the proxy, not the operation. */
  static proxy<Result, Raw>(
    operation: Operation<Result, Raw>,
    user: User,
    account?: Account | null,
    _portal?: string | null,
  ): OperationProxy<Result, Raw> {
    return API.guard(operation, { user, account });
  }

  /** The API object of the user's server, once its discovery has succeeded. */
  static apiForAccount(user: User, _account?: Account | null): ServerAPI | undefined {
    return API._APIS.get(user.serverURL);
  }

  /** Makes the next call fetch the server's description again. */
  static clearAPI(user: User): void {
    API._APIOperations.delete(user.serverURL);
  }

  /** Opens the page of a challenge that this class raised. */
  static handleChallenge({ context, origin, data }: AuthenticationChallenge): JQuery.Promise<unknown> {
    const url = data?.openWindow ?? context;
    return API._quasiFederatedLogin(
      typeof url === 'string' ? url : '',
      origin,
      data?.callback,
      !!data?.auth_workflow_uid,
    );
  }

  /** The discovery of the user's server, shared by all calls until it fails. */
  static _getAPIOperation(
    user: User,
    account?: Account | null,
    { unattended, signal }: Pick<CallScope, 'unattended' | 'signal'> = {},
  ): Operation<ServerAPI> {
    const { serverURL } = user;
    const known = API._APIOperations.get(serverURL);
    if (known) return known;

    const discovery = namedOperation('api', () => discover({ user, account, unattended, signal }));
    API._APIOperations.set(serverURL, discovery);
    discovery.promise.fail(() => {
      if (API._APIOperations.get(serverURL) === discovery) API._APIOperations.delete(serverURL);
    });
    return discovery;
  }

  /** Opens a sign-in page. A workflow's promise stays pending: the link that ends it tells the delegate. */
  static _quasiFederatedLogin(
    url: string,
    origin?: string | null,
    callbackName: string | null = null,
    isWorkflow = false,
  ): JQuery.Promise<unknown> {
    if (!url || !isWebAddress(url)) return rejected(new Error('A sign-in page must be an http or https address'));
    API.LOG.info(`Attempt Login at ${withoutQuery(url)}`);
    const page = new APILoginHelper().open(url, origin, false, callbackName, isWorkflow ? '_system' : '_blank');
    const outcome = $.Deferred();
    if (isWorkflow) return outcome.promise();
    page.fail(outcome.reject).done((finalAddress) => {
      // The broker stops short of the last address, which is the one that sets the session's cookie.
      if (Environment.isWindows() && finalAddress) $.get(finalAddress).always(() => outcome.resolve());
      else outcome.resolve();
    });
    return outcome.promise();
  }

  /** Like `proxy`, with its arguments as a record. */
  private static guard<Result, Raw>(operation: Operation<Result, Raw>, scope: CallScope): OperationProxy<Result, Raw> {
    const discovery = API._getAPIOperation(scope.user, scope.account, scope);
    return API._proxy(operation, scope, [discovery]);
  }

  static _proxy<Result, Raw>(
    operation: Operation<Result, Raw>,
    scope: CallScope,
    preconditions: Precondition[],
  ): OperationProxy<Result, Raw> {
    if (operation instanceof NetworkOperation) operation.mayPrompt = !scope.unattended;
    let signIns = 0;
    return new RequestProxy(`api_proxy_${operation.name}`, operation, preconditions, {
      check(raw) {
        if (!(raw instanceof AjaxSuccess && isPage(raw.reply))) return raw;
        const url = operation instanceof NetworkOperation ? operation.ajaxSettings?.url : undefined;
        return rejected(new APIError(APIError.WEB_VIEW, { context: url, origin: url }));
      },
      recover(failure) {
        const page = signInPageFor(failure, scope);
        if (!page || ++signIns > MAX_SIGN_INS_PER_CALL) return undefined;
        const challenge = new AuthenticationChallenge(new ProtectionSpace(scope.user), { ...page, sender: API });
        return API.authDelegate?.handleChallenge(challenge);
      },
    });
  }
}

function discoveryURL({ serverURL }: User): string {
  return `${withoutTrailingSlash(serverURL)}/api`;
}

async function discover(scope: CallScope): Promise<ServerAPI> {
  const request = new AjaxOperation<DiscoveryReply | undefined>({ url: discoveryURL(scope.user) });
  request.name = 'ajax_api';
  const api = apiFor((await API._proxy(request, scope, []).execute()) ?? {});
  API.LOG.debug('API retrieved.');
  try {
    await api.initialize();
  } catch (cause) {
    API.LOG.error('API Initialization Failure');
    throw new Error('Failed to initialize API V2', { cause });
  }
  API.LOG.debug('API Initialized');
  API._APIS.set(scope.user.serverURL, api);
  return api;
}

function apiFor({ apis, orlani_version }: DiscoveryReply): ServerAPI {
  // One without resources would be remembered, and every call would fail until the next start.
  if (apis?.[2]?.resources) return APIV2.fromResponse(apis[2]);
  if (apis?.[1]?.resources) return APIV1.fromResponse(apis[1], orlani_version);
  throw new Error('This version of Zaderudar does not support this Orlani Server');
}

/** Whether nothing came back although the device is online. Version 1 says so with a sign-on that has no address. */
function isUnanswered(failure: unknown): boolean {
  if (failure instanceof AjaxError) return failure.isUnanswered && isOnline();
  return failure instanceof APIError && failure.code === APIError.AUTH_SSO && failure.origin === '';
}

/** The page that a failure asks the user to see, if it asks for one. */
function signInPageFor(failure: unknown, scope: CallScope): SignInPage | undefined {
  if (scope.unattended || scope.signal?.aborted) return undefined;
  // A redirect to a sign-in page on another origin looks, from here, like no answer at all.
  if (isUnanswered(failure)) return scope.explainsSilence ? undefined : singleSignOnPage({}, scope);
  if (!(failure instanceof APIError)) return undefined;

  const { code, context, origin, data } = failure;
  if (code === APIError.AUTH_WORKFLOW && typeof context === 'object') {
    API.LOG.debug('Native Authentication Workflow Required');
    return { context: context.location, origin: null, data: context };
  }
  if (code !== APIError.WEB_VIEW && code !== APIError.AUTH_SSO) return undefined;
  API.LOG.debug('Form Authentication Required');
  return code === APIError.WEB_VIEW ? { context, origin, data } : singleSignOnPage(failure, scope);
}

function singleSignOnPage({ origin, data }: Pick<APIError, 'origin' | 'data'>, scope: CallScope): SignInPage {
  const { serverURL } = scope.user;
  const isHostedService = (origin ?? serverURL).includes(Deployment.hostedServiceDomain);
  if (!isHostedService && native.device?.platform !== 'Android') {
    return { context: `${withoutTrailingSlash(serverURL)}/${ResourcesV1.SSO}/session`, origin: null, data };
  }
  // Any protected address leads through the sign-in and back to itself.
  const address = portalsURL(scope) ?? (origin || discoveryURL(scope.user));
  return { context: address, origin: address, data };
}

/** Undefined while there is no API object, account or token to build the address with. */
function portalsURL({ user, account }: CallScope): string | undefined {
  if (!account) return undefined;
  try {
    return API.apiForAccount(user)?.bridge(user, ResourcesV1.PORTALS, HttpMethod.GET, { accountUid: account.uid }).url;
  } catch {
    return undefined;
  }
}
