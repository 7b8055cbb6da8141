import { deviceStorage } from 'platform/device-storage';
import { describeError, getLogger } from 'platform/logging';
import { User, type UserData } from 'qv/accounts/user';
import { FileUtil } from 'qv/utils/file-util';
import { parseJsonBody } from 'qv/utils/json-body';

const PATH = 'accounts.json';

const logger = getLogger('qv.accounts.AccountFile');

/**
 * Keeps the list of users, without their tokens, in a file. A file is stored at once, as the documents are, while browsers
 * take seconds to store what is written to local storage: killing the app would lift a lock that has just been imposed.
 */
export class AccountFile {
  private written = '';
  private lastWrite: Promise<void> = Promise.resolve();

  /** `oldKey` is where earlier versions kept the list in local storage. It is taken over from there. */
  constructor(private readonly oldKey: string) {}

  async read(): Promise<User[]> {
    this.written = await FileUtil.read(PATH);
    const stored = parseJsonBody<object>(this.written || deviceStorage.getItem(this.oldKey));
    return Array.isArray(stored) ? stored.filter(Boolean).map((data: UserData) => User.fromObject(data)) : [];
  }

  save(users: readonly User[]): void {
    const text = JSON.stringify(users.map((user) => ({ ...user, oauthToken: undefined })));
    this.lastWrite = this.lastWrite
      .then(() => this.write(text))
      .catch((reason) => logger.error(`The accounts could not be stored: ${describeError(reason)}`));
  }

  /** Resolves when everything saved so far has been written. */
  async flush(): Promise<void> {
    await this.lastWrite;
  }

  private async write(text: string): Promise<void> {
    if (text !== this.written) await FileUtil.write(PATH, null, text);
    this.written = text;
    deviceStorage.removeItem(this.oldKey);
  }
}
