import { deviceStorage } from 'platform/device-storage';
import { describeError, getLogger } from 'platform/logging';
import { User, type UserData } from 'qv/accounts/user';
import { FileUtil } from 'qv/utils/file-util';
import { parseJsonBody } from 'qv/utils/json-body';

const PATH = 'accounts.json';
const NOBODY = '[]';

const logger = getLogger('qv.accounts.AccountFile');

const parseList = (text: string | null) => {
  const list = parseJsonBody<object>(text);
  return Array.isArray(list) ? list : undefined;
};

/** The file's text, if there is one. It is not created, as a full disk would refuse that. */
async function readText(): Promise<string> {
  const entry = (await FileUtil.readDirectory('')).find(({ name }) => name === PATH);
  return entry?.isFile ? (await entry.file()).text() : '';
}

/**
 * Keeps the list of users, without their tokens, in a file. A file is stored at once, as the documents are, while browsers
 * take seconds to store what is written to local storage: killing the app would lift a lock that has just been imposed.
 */
export class AccountFile {
  /** Whether a list was found, be it an empty one. Without it, nobody can be said to have left. */
  hasList = false;

  private written = NOBODY;
  private lastWrite: Promise<void> = Promise.resolve();

  /** `oldKey` is where earlier versions kept the list in local storage. It is taken over from there. */
  constructor(private readonly oldKey: string) {}

  async read(): Promise<User[]> {
    const text = await readText();
    const own = parseList(text);
    // A missing or damaged list is replaced only when there is somebody to put into it.
    if (own) this.written = text;
    else if (text) logger.error('The list of accounts is damaged');
    const list = own ?? parseList(deviceStorage.getItem(this.oldKey));
    this.hasList = list !== undefined;
    return (list ?? []).filter(Boolean).map((data: UserData) => User.fromObject(data));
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
