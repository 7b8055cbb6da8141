/*
 * Adapts the shared request handling to a server that describes its own resources. The bridge
 * builds settings from that description, and the inherited guard runs the requests. When one
 * fails, parseFail gives the failure a code, and a code listed in challengeCodes leads to
 * handleChallenge, which replaces a refused token. Successful answers pass through checkReply, and
 * a wipe that has been carried out is reported by confirmWipe.
 */
import { getLogger } from 'platform/logging';
import { AccountManager } from 'qv/accounts/account-manager';
import { accountsOf, type User } from 'qv/accounts/user';
import type { AjaxSuccess } from 'qv/api/ajax-success';
import { APIError, type ErrorBody } from 'qv/api/api-error';
import type { AuthenticationChallenge } from 'qv/api/authentication-challenge';
import { HttpError } from 'qv/api/http-error';
import { HttpMethod } from 'qv/api/http-method';
import type { RequestFields } from 'qv/api/network-operation';
import { appRedirectURI } from 'qv/api/token-flows';
import { APIBridgeV2, tokenTypeOf } from 'qv/api/v2/api-bridge';
import type { APIDescriptionV2 } from 'qv/api/v2/api-description';
import { ResourcesV2 } from 'qv/api/v2/resources';
import type { TokenType } from 'qv/api/v2/token-type';
import { type SignInDialect, VersionedAPI } from 'qv/api/versioned-api';
import type { WipeOrder } from 'qv/api/wipe-confirmations';
import { ArrayList } from 'qv/collections/array-list';
import { CollectionEvent } from 'qv/events/collection-event';
import type { Thenable } from 'qv/execution/thenable';
import { Alert } from 'qv/ui/alert';
import { withQuery } from 'qv/utils/addresses';
import { clientText } from 'qv/utils/localization-string-handler';

/**
 * Compared word for word with the description in a server's error, so it has to match the server's
 * text exactly.
 */
const NO_ACCESS = 'You do not have access to this Orlani content.';

/** The API object of a server that describes each resource with its token rule and its requests. */
export class APIV2 extends VersionedAPI {
  readonly version = '2';
  readonly logger = getLogger('qv.api.v2.APIV2');
  protected readonly challengeCodes = [APIError.INVALID_TOKEN, APIError.INVALID_GRANT];

  constructor(readonly apiDescription: APIDescriptionV2) {
    super();
  }

  static fromResponse({ resources }: Partial<APIDescriptionV2>): APIV2 {
    // A description without resources becomes an empty one, so that a later lookup fails with the
    // error that names the resource.
    return new APIV2({ resources: resources ?? {} });
  }

  get dialect(): SignInDialect {
    return {
      redirectURI: appRedirectURI(),
      corporateNetwork: false,
      cookieGrantSendsSecret: false,
      authorizationURL: ({ user, account, context }, query) => {
        // Later spreads win, so the context may replace the fields of the query as well as both
        // uids.
        const fields = { ...query, user_uid: user.uid, account_uid: account?.uid, ...context };
        const { url, data } = this.bridge(user, ResourcesV2.AUTHORIZATION, HttpMethod.GET, fields);
        return withQuery(url, data);
      },
      explainRefusal,
    };
  }

  bridge(user: User, resource: string, method?: HttpMethod, parameters?: RequestFields) {
    return new APIBridgeV2(user, this.apiDescription).generateRequest(resource, method, parameters);
  }

  /** The token rule to give to `proxy` for a resource; null when it takes no token. */
  tokenType(resource: string, _method?: HttpMethod): TokenType | null {
    return tokenTypeOf(this.apiDescription, resource);
  }

  parseFail(error: unknown): APIError | null {
    if (!(error instanceof HttpError)) return null;
    const apiError = this.readError(error);
    // A 403 whose body gives no code counts as denied access. One that does give a code keeps it,
    // unless its description is the text above.
    const isBareRefusal = error.getStatus() === 403 && !apiError.code;
    if (isBareRefusal || apiError.description === NO_ACCESS) apiError.code = APIError.ACCESS_DENIED;
    return apiError;
  }

  handleChallenge({
    protectionSpace: { user, account },
    error,
    context,
  }: AuthenticationChallenge): Thenable | undefined {
    // Undefined lets the failure stand. An invalid grant is among the challenge codes too, but is
    // not answered here.
    if (!user || this.parseFail(error)?.code !== APIError.INVALID_TOKEN) return undefined;
    // Cleared before a new token is asked for, so that requests starting in the meantime find it
    // missing and join the same token operation instead of sending the refused one.
    if (user.oauthToken) user.oauthToken.accessToken = null;
    // A context that is plain text is dropped, because the authorization page takes a record of
    // fields.
    return this._associateAccessToken(user, account, null, typeof context === 'string' ? null : context).execute();
  }

  /** Takes an account away from every user who has it, and with it its downloads and documents. */
  removeAccount(accountUID: string): void {
    const { users } = AccountManager.getInstance();
    for (const user of users.toArray()) {
      const kept = accountsOf(user).filter(({ uid }) => uid !== accountUID);
      // Users who never had the account are passed over and cause no event.
      if (kept.length === accountsOf(user).length) continue;
      // The copy has to be made before the accounts are replaced, or the event would show the same
      // state as old and new.
      const oldItems = [user.clone()];
      user.accounts = new ArrayList(kept);
      const change = new CollectionEvent({ kind: CollectionEvent.KIND_UPDATE, items: [user], oldItems });
      // The collection still holds the same user object, so the update is announced by hand.
      users.trigger(CollectionEvent.COLLECTION_CHANGE, change);
    }
  }

  /** Shows the notice that a server may attach to any answer, without holding the answer back. */
  protected checkReply(success: AjaxSuccess): AjaxSuccess {
    const message = success.reply.getResponseHeader('X-Orlani-Alert-Message') ?? undefined;
    const title = success.reply.getResponseHeader('X-Orlani-Alert-Title') ?? undefined;
    // Either header is enough to show the notice. An absent one is passed on as undefined, not
    // null.
    if (message || title) Alert.show({ message, title });
    return success;
  }

  /** The user stays signed in. */
  protected confirmWipe({ user, accountUID: account_uid }: WipeOrder): JQuery.Promise<unknown> {
    // A null token type means that no token is obtained first, though the bridge still adds the
    // user's own where the resource takes one. Being unattended, the request does not ask anybody
    // to sign in.
    return this.request('device', { user, tokenType: null, purpose: 'wipe', unattended: true }, () =>
      this.bridge(user, ResourcesV2.DEVICE, HttpMethod.DELETE, { account_uid }),
    ).execute();
  }
}

function explainRefusal({ reason }: Partial<ErrorBody>): void {
  // Any other reason is passed over without a message.
  if (reason !== 'disabled') return;
  const message = clientText('Please contact your Orlani server administrator');
  Alert.show({ title: clientText('Login Failed'), message, otherButtons: [clientText('Dismiss')] });
}
