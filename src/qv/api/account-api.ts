import { getLogger } from 'platform/logging';
import { $ } from 'platform/page';
import type { Account } from 'qv/accounts/account';
import { AccountManager } from 'qv/accounts/account-manager';
import { storedAddress } from 'qv/accounts/stored-address';
import { accountsOf, User } from 'qv/accounts/user';
import type { AccountRequests, RecallCheck, RecallReply } from 'qv/api/account-requests';
import { API, type CallScope } from 'qv/api/api';
import { Cancel } from 'qv/api/cancel';
import type { RequestFields } from 'qv/api/network-operation';
import { AccountAPIV1 } from 'qv/api/v1/account-api-v1';
import { AccountAPIV2 } from 'qv/api/v2/account-api-v2';
import type { Operation, OperationPromise } from 'qv/execution/operation';
import { clientText } from 'qv/utils/localization-string-handler';

const logger = getLogger('qv.api.AccountAPI');

function call<Result>(
  name: string,
  scope: CallScope,
  request: (requests: AccountRequests) => Operation<Result>,
): OperationPromise<Result> {
  return API.call(name, scope, (api) =>
    request(
      api.version === '1' ? new AccountAPIV1(api, scope.unattended) : new AccountAPIV2(api, scope.unattended),
    ).execute(),
  );
}

/** Why a user who has signed in is not added: a message, a title and, for a repeat, the user who is there already. */
function objectionTo(user: User, existing?: User): [message: string, title: string, existing?: User] | undefined {
  const accounts = accountsOf(user);
  if (existing) {
    const message = `${clientText('An account for the user')} ${user.email} ${clientText('has already been created')}`;
    return [message, clientText('Account Exists'), existing];
  }
  if (accounts.length === 0) return [clientText('This user has no accounts'), clientText('Warning')];
  if (accounts.every(({ device }) => device?.blocked === true)) {
    return [clientText('Please contact your Orlani server administrator'), clientText('Login Failed')];
  }
  return undefined;
}

/** Signing in, profiles, devices, recalls and invitations, on a server of either version. */
export class AccountAPI {
  static readonly CANCEL = 'Cancel';

  /**
   * Signs somebody in and adds them to the signed-in users. Resolves with the user, or with `CANCEL` when the page was
   * closed. Fails with a message and a title for an alert and, when the account exists, its user. A user whose tokens had
   * been refused is back instead. Once `signal` is aborted, nothing more comes of it.
   */
  static registerAccount(serverURL: string, signal?: AbortSignal): JQuery.Promise<User | typeof AccountAPI.CANCEL> {
    const outcome = $.Deferred<User | typeof AccountAPI.CANCEL>();
    AccountAPI.login(storedAddress(serverURL), signal)
      .done((user) => {
        const manager = AccountManager.getInstance();
        const existing = manager.findUser(user);
        const isBack = existing && (existing.oauthToken?.isSpent ?? true);
        const objection = isBack ? undefined : objectionTo(user, existing);
        // The profile is news too: an account may have left, or ask for a passcode by now.
        if (existing || !objection) manager.adopt(user);
        if (objection) outcome.reject(...objection);
        else outcome.resolve(user);
      })
      .fail((failure: unknown) => {
        if (failure instanceof Cancel) {
          outcome.resolve(AccountAPI.CANCEL);
          return;
        }
        logger.warn('No account could be added', failure);
        outcome.reject(clientText('Unable to connect'), clientText('Connection Error'));
      });
    return outcome.promise();
  }

  /** Signs somebody in on a server, whose API is discovered afresh. The user is not stored. */
  static login(serverURL: string, signal?: AbortSignal): OperationPromise<User> {
    const user = User.fromObject({ serverURL });
    API.clearAPI(user);
    const login = call('login', { user, signal }, (requests) => requests.login(user));
    signal?.addEventListener('abort', () => login.cancel());
    return login;
  }

  /** A new record of the user, as the server has it now. `tokenParameters` go to a sign-in, should one be needed. */
  static getUser(
    user: User,
    account?: Account | null,
    _portal?: string | null,
    tokenParameters?: RequestFields,
  ): OperationPromise<User> {
    return call('getUser', { user }, (requests) => requests.getUser(user, account, tokenParameters));
  }

  /** Like `getUser`, but nobody has to sign in for it. */
  static lookUpUser(user: User): OperationPromise<User> {
    return call('getUser', { user, unattended: true }, (requests) => requests.getUser(user));
  }

  static registerDevice(user: User): OperationPromise<unknown> {
    return call('registerDevice', { user, unattended: true }, (requests) => requests.registerDevice(user));
  }

  /** Which of the versions are recalled or blocked. For a public user the answer may be nothing. */
  static getRecalledItems(user: User, account: Account, check: RecallCheck): OperationPromise<RecallReply | undefined> {
    const scope = { user, account, unattended: true };
    return call('getRecalledItems', scope, (requests) => requests.getRecalledItems(user, account, check));
  }

  /** Fails on a version-1 server. */
  static acceptInvitation(user: User, invitationUID: string | undefined): OperationPromise<unknown> {
    return call('acceptInvitation', { user }, (requests) => requests.acceptInvitation(user, invitationUID));
  }

  static confirmWipe(user: User, account: Account): OperationPromise<unknown> {
    return call('confirmWipe', { user, account, unattended: true }, (requests) => requests.confirmWipe(user, account));
  }
}
