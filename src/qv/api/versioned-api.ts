import type { Logger } from 'platform/logging';
import { setProperties } from 'platform/set-properties';
import type { Account } from 'qv/accounts/account';
import { AccountManager } from 'qv/accounts/account-manager';
import { User } from 'qv/accounts/user';
import { AjaxOperation } from 'qv/api/ajax-operation';
import { AjaxSuccess } from 'qv/api/ajax-success';
import type { CallScope } from 'qv/api/api';
import { APIError, type ErrorBody, errorBodyOf } from 'qv/api/api-error';
import { AuthenticationChallenge, type ChallengeHandler } from 'qv/api/authentication-challenge';
import { Cancel } from 'qv/api/cancel';
import { HttpError } from 'qv/api/http-error';
import type { HttpMethod } from 'qv/api/http-method';
import { NetworkOperation, type RequestFields, type RequestSettings } from 'qv/api/network-operation';
import type { OAuthToken } from 'qv/api/oauth-token';
import { after, namedOperation } from 'qv/api/promises';
import { ProtectionSpace } from 'qv/api/protection-space';
import { RequestProxy } from 'qv/api/request-proxy';
import { isRenewable, tokenOperation } from 'qv/api/token-flows';
import { TokenType } from 'qv/api/v2/token-type';
import { WipeConfirmations, type WipeOrder } from 'qv/api/wipe-confirmations';
import { type Converter, Operation } from 'qv/execution/operation';
import { chain, rejected, whenAll } from 'qv/execution/settled';
import type { Thenable } from 'qv/execution/thenable';
import { toDeferred } from 'qv/execution/to-deferred';
import { NativeCallUtil } from 'qv/utils/native-call-util';

const CLIENT_SERVICE = 'OrlaniApiClient';
const JOB_RETRY_MS = 3000;
const JSON_TYPES = /^(application|text)\/json\s*(;|$)/;

/** For whom, and on what terms, a request is made. */
export interface RequestScope extends CallScope {
  /** Further fields for the authorization page, should the request have to sign in. */
  context?: RequestFields | null;
  /**
   * Whether to obtain a token first; `REQUIRED` when absent, null for a resource that takes none. Where it is optional,
   * only public users go without.
   */
  tokenType?: TokenType | null;
  /** Marks the requests that are themselves the answer to an error, and so must not answer it again. */
  purpose?: 'token' | 'wipe';
  /** The server's task whose answer is awaited. */
  task?: string | null;
}

/** How the sign-in of one API version differs from the other's. */
export interface SignInDialect {
  redirectURI: string;
  /** Whether the Windows broker runs the page on the corporate network. */
  corporateNetwork: boolean;
  cookieGrantSendsSecret: boolean;
  authorizationURL(scope: RequestScope, query: RequestFields): string;
  /** Tells the user why a code was not exchanged for a token, if the body says. */
  explainRefusal(body: Partial<ErrorBody>): void;
}

/** What one request has been through, across its runs. */
interface Attempts {
  sentAt: number;
  sentToken?: string | null;
  /** The code of the last challenge; meeting it again straight away means that answering it does not help. */
  lastChallenge?: string;
}

/**
 * What the API objects of both versions share: client credentials, one token operation per user, and the proxy that
 * obtains a token, waits out jobs and reacts to the server's error codes.
 */
export abstract class VersionedAPI implements ChallengeHandler {
  abstract readonly version: '1' | '2';
  abstract readonly logger: Logger;
  /** The error codes that are answered with a challenge. */
  protected abstract readonly challengeCodes: readonly (string | undefined)[];

  clientID = '';
  clientSecret = '';
  authDelegate: ChallengeHandler = this;
  /** Lets an embedding page wrap every proxy once more. */
  externalProxy?: <Result>(
    proxy: Operation<Result>,
    user: User,
    account?: Account | null,
    portal?: string | null,
  ) => Operation<Result>;

  /** The running token operation of each user, by uid. Somebody who is still signing in has no uid. */
  readonly _tokenOperations = new Map<string | undefined, Operation<OAuthToken>>();

  private readonly confirmations = new WipeConfirmations();

  abstract get dialect(): SignInDialect;

  /** The settings of a request for one of the description's resources. Throws when they cannot be built. */
  abstract bridge(user: User, resource: string, method?: HttpMethod, parameters?: RequestFields): RequestSettings;

  /** The API's reading of a failed request; null for any other value. */
  abstract parseFail(error: unknown): APIError | null;

  abstract handleChallenge(challenge: AuthenticationChallenge): Thenable | undefined;

  /** Looks at a successful answer. Returns it, or a promise of another in its place. */
  protected abstract checkReply(success: AjaxSuccess, scope: RequestScope): unknown;

  /** Tells the server that its order to remove a user's documents has been carried out. */
  protected abstract confirmWipe(order: WipeOrder): JQuery.Promise<unknown>;

  /** Fetches the OAuth client's credentials from the native side. Must succeed before any request. */
  async initialize(...clientIDArguments: unknown[]): Promise<void> {
    [this.clientID, this.clientSecret] = await Promise.all([
      NativeCallUtil.call<string>(CLIENT_SERVICE, 'getClientId', ...clientIDArguments),
      NativeCallUtil.call<string>(CLIENT_SERVICE, 'getClientSecret'),
    ]);
  }

  /** Wraps a request in this version's handling. Execute the proxy, not the request. */
  proxy<Result, Raw>(
    operation: Operation<Result, Raw>,
    user: User,
    account?: Account | null,
    portal?: string | null,
    context?: RequestFields | null,
    tokenType: TokenType | null = TokenType.REQUIRED,
  ): Operation<Result> {
    return this.guard(operation, { user, account, portal, context, tokenType });
  }

  /** A request inside the proxy, whose settings are made anew for every run. */
  request<Result, Body = Result>(
    name: string,
    scope: RequestScope,
    settings: () => RequestSettings,
    converter?: Converter<Body, Result>,
  ): Operation<Result> {
    const request = setProperties(new AjaxOperation<Result, Body>(), {
      name,
      ajaxSettingsFunction: settings,
      converter,
    });
    return this.guard(request, scope);
  }

  /** Like `proxy`, with its arguments as a record. */
  guard<Result, Raw>(operation: Operation<Result, Raw>, scope: RequestScope): Operation<Result> {
    const { user, account, portal, context, unattended, tokenType = TokenType.REQUIRED } = scope;
    if (operation instanceof NetworkOperation) operation.mayPrompt = !unattended;
    const isOwed = tokenType === TokenType.REQUIRED || (tokenType === TokenType.OPTIONAL && !user.isPublic);
    const missingToken = () => {
      const isMissing = isOwed && !user.oauthToken?.accessToken && operation.status !== Operation.STATUS_CANCELLED;
      return isMissing ? [this._associateAccessToken(user, account, portal, context, unattended)] : [];
    };
    const attempts: Attempts = { sentAt: 0 };
    const proxy = new RequestProxy(`apiV${this.version}_proxy_${operation.name}`, operation, missingToken(), {
      beforeRun: () => {
        attempts.sentAt = performance.now();
        attempts.sentToken = user.oauthToken?.accessToken;
      },
      check: (raw) => {
        if (!(raw instanceof AjaxSuccess)) return raw;
        return raw.reply.status === 202 ? rejected(new APIError(APIError.JOB)) : this.checkReply(raw, scope);
      },
      recover: (failure) => {
        const recovery = this.recover(failure, operation.name, scope, attempts);
        // While this request waited, another one may have begun to renew the token.
        const renew = () => whenAll(missingToken().map((renewal) => renewal.execute()));
        return recovery && chain(toDeferred(recovery), renew);
      },
      translate: (failure) => this.translateFailure(failure),
    });
    return this.externalProxy?.(proxy, user, account, portal) ?? proxy;
  }

  /**
   * The operation that gives the user a token. All who ask while it runs share it. For an unattended request nobody has
   * to sign in: it fails with `Cancel`.
   */
  getToken(
    user: User,
    account?: Account | null,
    portal?: string | null,
    context?: RequestFields | null,
    unattended?: boolean,
  ): Operation<OAuthToken> {
    // Whoever signed in would be somebody else than the stand-in, whose requests are refused instead.
    if (user.isPublic) return namedOperation('noToken', () => rejected(new HttpError()));
    const { uid } = user;
    let operation = this._tokenOperations.get(uid);
    if (!operation && unattended && !user.oauthToken?.accessToken && !isRenewable(user)) {
      return namedOperation('noToken', () => rejected(new Cancel()));
    }
    if (!operation) {
      operation = tokenOperation(this, { user, account, portal, context, tokenType: null, purpose: 'token' });
      this._tokenOperations.set(uid, operation);
      operation.promise.always(() => this._tokenOperations.delete(uid));
    }
    return operation;
  }

  /** Obtains a token, which all records of the user share. */
  _associateAccessToken(
    user: User,
    account?: Account | null,
    portal?: string | null,
    context?: RequestFields | null,
    unattended?: boolean,
  ): Operation<OAuthToken> {
    return namedOperation('associateAccessToken', () =>
      this.getToken(user, account, portal, context, unattended)
        .execute()
        .done((token) => {
          user.oauthToken = token;
        }),
    );
  }

  /** Chooses what the caller receives for a failure that stands. */
  protected translateFailure(failure: unknown): unknown {
    return failure;
  }

  /** Reads the body of the statuses that explain themselves in JSON. */
  protected readError(error: HttpError): APIError {
    const apiError = new APIError();
    const status = error.getStatus();
    const isJson = JSON_TYPES.test(error.getResponseHeader('Content-Type') ?? '');
    if (status === 400 || status === 403 || (status === 401 && isJson)) apiError.parseJson(error.getResponseText());
    return apiError;
  }

  /**
   * Carries out the order with which the server refused a request. When a document cannot be deleted, the order is not
   * confirmed, and the server's next one tries again. Nothing happens if this one is outdated.
   */
  private wipe(refusal: HttpError, sender: User, askedAt: number): JQuery.Promise<unknown> | undefined {
    const { user_uid, account_uid: accountUID } = errorBodyOf(refusal) ?? {};
    const order = { user: Object.assign(new User(), sender, { uid: user_uid ?? sender.uid }), accountUID, askedAt };
    return this.confirmations.once(order, () =>
      chain(AccountManager.getInstance().wipe(order.user, accountUID), () => this.confirmWipe(order)),
    );
  }

  private recover(failure: unknown, name: string, scope: RequestScope, attempts: Attempts): Thenable | undefined {
    if (failure instanceof APIError && failure.code === APIError.JOB) {
      attempts.lastChallenge = undefined;
      return after(JOB_RETRY_MS);
    }
    if (!(failure instanceof HttpError)) return undefined;

    const code = this.parseFail(failure)?.code;
    this.logger.debug(`API error: ${code} for ${name}`);
    const isWiped = code === APIError.DEVICE_WIPE || code === APIError.DEVICE_BLOCKED;
    const wiping = isWiped && scope.purpose !== 'wipe' ? this.wipe(failure, scope.user, attempts.sentAt) : undefined;
    if (code === APIError.DEVICE_LOCKED) AccountManager.getInstance().lockDevice(scope.user);
    // Whoever is still signing in can go on once the order has been carried out.
    const isChallenge = this.challengeCodes.includes(code) || (wiping && !scope.user.uid);
    if (!isChallenge || scope.purpose === 'token' || code === attempts.lastChallenge) return undefined;
    attempts.lastChallenge = code;
    if (wiping) return wiping;

    const { user, account, portal, context } = scope;
    const currentToken = user.oauthToken?.accessToken;
    // Another request has renewed the token while this one was on its way.
    if (code === APIError.INVALID_TOKEN && currentToken && currentToken !== attempts.sentToken) return after(0);
    if (scope.unattended && !(code === APIError.INVALID_TOKEN && isRenewable(user))) return undefined;
    const space = new ProtectionSpace(user, account, portal);
    return this.authDelegate.handleChallenge(
      new AuthenticationChallenge(space, { sender: this, error: failure, context }),
    );
  }
}
