import { deviceStorage } from 'platform/device-storage';
import { User, type UserData } from 'qv/accounts/user';
import { parseJsonBody } from 'qv/utils/json-body';
import { StoredText } from 'qv/utils/stored-text';

const NOBODY = '[]';

function parseList(text: string | null): UserData[] | undefined {
  const list = parseJsonBody<object>(text);
  return Array.isArray(list) ? list : undefined;
}

/** Keeps the list of users, without their tokens, in a file: a lock that has just been imposed must outlast a kill. */
export class AccountFile {
  /** Whether a list was found, be it an empty one. Without it, nobody can be said to have left. */
  hasList = false;

  /** A missing or damaged list is replaced only when there is somebody to put into it. */
  private readonly text = new StoredText('accounts.json', NOBODY);
  private lastSave = Promise.resolve(true);

  /** `oldKey` is where earlier versions kept the list in local storage. It is taken over from there. */
  constructor(private readonly oldKey: string) {}

  async read(): Promise<User[]> {
    const list = (await this.text.read(parseList)) ?? parseList(deviceStorage.getItem(this.oldKey));
    this.hasList = list !== undefined;
    return (list ?? []).filter(Boolean).map((data) => User.fromObject(data));
  }

  save(users: readonly User[]): void {
    const text = JSON.stringify(users.map((user) => ({ ...user, oauthToken: undefined })));
    this.lastSave = this.text.save(text).then((isStored) => {
      if (isStored) deviceStorage.removeItem(this.oldKey);
      return isStored;
    });
  }

  /** Resolves with whether everything saved so far has been written. */
  flush(): Promise<boolean> {
    return this.lastSave;
  }
}
