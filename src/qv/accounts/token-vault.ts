import { getLogger } from 'platform/logging';
import { native } from 'platform/native';
import { $ } from 'platform/page';
import type { User } from 'qv/accounts/user';
import { OAuthToken } from 'qv/api/oauth-token';
import { parseJsonBody } from 'qv/utils/json-body';
import { NativeCallUtil } from 'qv/utils/native-call-util';

const SERVICE = 'SecureStorage';
const ENTRY = 'OrlaniTokens';

const logger = getLogger('qv.accounts.TokenVault');

type Tokens = Record<string, Partial<OAuthToken> | undefined>;

/**
 * Keeps the users' tokens in the device's secure storage. That storage is asynchronous and the list of users is not,
 * so the tokens are read once, and written behind the list in order.
 */
export class TokenVault {
  private tokens: Tokens = {};
  private opening?: JQuery.Promise<void>;
  private lastWrite = Promise.resolve(true);

  get isOpen(): boolean {
    return this.opening?.state() === 'resolved';
  }

  /** Reads the tokens, once. Never fails: users whose tokens cannot be read sign in again. */
  open(): JQuery.Promise<void> {
    if (!this.opening) {
      const opened = $.Deferred<void>();
      this.opening = opened.promise();
      this.read().then(() => opened.resolve());
    }
    return this.opening;
  }

  /** Gives the users who have no token their stored one. */
  restore(users: readonly User[]): void {
    for (const user of users) {
      const token = this.tokens[user.key];
      if (token) user.oauthToken ??= OAuthToken.fromObject(token);
    }
  }

  /** Makes these users' tokens the only ones stored. Does nothing before the stored ones have been read. */
  save(users: readonly User[]): void {
    const text = JSON.stringify(Object.fromEntries(users.map(({ key, oauthToken }) => [key, oauthToken])));
    this.write(() => text);
  }

  /** Stores a user's new token beside those that are stored by now. Another tab may have changed these. */
  renew({ key, oauthToken }: User): void {
    const token = { ...oauthToken };
    this.write(async () => {
      await this.read();
      return JSON.stringify({ ...this.tokens, [key]: token });
    });
  }

  /** Resolves with whether the tokens saved last have been written. */
  flush(): Promise<boolean> {
    return this.lastWrite;
  }

  private write(content: () => string | Promise<string>): void {
    if (!this.isOpen) return;
    this.lastWrite = this.lastWrite.then(async () => {
      try {
        const text = await content();
        if (text === JSON.stringify(this.tokens)) return true;
        if (text === '{}') await NativeCallUtil.call(SERVICE, 'remove', ENTRY);
        else await NativeCallUtil.call(SERVICE, 'set', ENTRY, text);
        this.tokens = JSON.parse(text);
        return true;
      } catch (reason) {
        logger.error('The tokens could not be stored', reason);
        return false;
      }
    });
  }

  private async read(): Promise<void> {
    if (!native.bridge) return;
    try {
      this.tokens = parseJsonBody<Tokens>(await NativeCallUtil.call<string | null>(SERVICE, 'get', ENTRY)) ?? {};
    } catch (reason) {
      logger.warn('The stored tokens could not be read', reason);
    }
  }
}
