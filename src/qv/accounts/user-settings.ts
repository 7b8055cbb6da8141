import { sha256 } from '@noble/hashes/sha2.js';
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js';
import { describeError, getLogger } from 'platform/logging';
import { Environment } from 'qv/environment/environment';
import { FileUtil } from 'qv/utils/file-util';
import { parseJsonBody } from 'qv/utils/json-body';

const logger = getLogger('qv.accounts.UserSettings');

interface Settings {
  /** The passcode's digest. */
  password: string;
  passwordLength: number;
  /** The last server address typed on the account screen. */
  orlaniEsServerUrl: string;
}

/** The SHA-256 digest of a text, in lower-case hexadecimal. */
export function digest(text: string): string {
  return bytesToHex(sha256(utf8ToBytes(text)));
}

/** The small settings file. All instances share its values, and their reads and writes take turns. */
export class UserSettings {
  private static readonly values: Settings = { password: '', passwordLength: 0, orlaniEsServerUrl: '' };
  /** Values that are set but not yet written; a read must not put older ones over them. */
  private static unwritten: Partial<Settings> = {};
  private static lastAccess: Promise<void> = Promise.resolve();

  /** A hosting page's users share a browser, so each gets a file of their own. */
  get filepath(): string {
    const { accountID, userID } = Environment;
    return `${accountID && userID ? digest(accountID + userID) : 'user-settings'}.json`;
  }

  get password(): string {
    return UserSettings.values.password;
  }

  get passwordLength(): number {
    return UserSettings.values.passwordLength;
  }

  get orlaniEsServerUrl(): string {
    return UserSettings.values.orlaniEsServerUrl;
  }

  set orlaniEsServerUrl(orlaniEsServerUrl: string) {
    this.writeToDisk({ orlaniEsServerUrl });
  }

  /** Keeps the passcode's digest and length. The values change at once; the promise is that of the write. */
  setPassword(passcode: string): Promise<void> {
    return this.writeToDisk({ password: digest(passcode), passwordLength: passcode.length });
  }

  /** Takes the values from the file. Never fails: what cannot be read leaves them as they are. */
  readFromDisk(): Promise<void> {
    return this.withFile(async (stored) => {
      if (Object.keys(stored).length === 0) await FileUtil.removeFileByPath(this.filepath);
      Object.assign(UserSettings.values, stored, UserSettings.unwritten);
    });
  }

  /** Changes some values and leaves the file's other members as they are. */
  writeToDisk(changes: Partial<Settings>): Promise<void> {
    Object.assign(UserSettings.values, changes);
    const pending = { ...UserSettings.unwritten, ...changes };
    UserSettings.unwritten = pending;
    return this.withFile(async (stored) => {
      await FileUtil.write(this.filepath, undefined, JSON.stringify({ ...stored, ...pending }));
      if (UserSettings.unwritten === pending) UserSettings.unwritten = {};
    });
  }

  private withFile(use: (stored: Partial<Settings>) => Promise<void>): Promise<void> {
    UserSettings.lastAccess = UserSettings.lastAccess
      .then(async () => use(parseJsonBody<Settings>(await FileUtil.read(this.filepath)) ?? {}))
      .catch((reason) => logger.warn(`The user settings file cannot be used: ${describeError(reason)}`));
    return UserSettings.lastAccess;
  }
}
