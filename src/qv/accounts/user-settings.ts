import { sha256 } from '@noble/hashes/sha2.js';
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js';
import { deviceStorage } from 'platform/device-storage';
import { getLogger } from 'platform/logging';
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

  /**
   * Takes the values from the file, and writes those that it has yet to take. Never fails: what cannot be read leaves the
   * values as they are.
   */
  readFromDisk(): Promise<void> {
    const { filepath, unwrittenKey } = this;
    Object.assign(UserSettings.values, parseJsonBody<Settings>(deviceStorage.getItem(unwrittenKey)));
    UserSettings.lastAccess = UserSettings.lastAccess
      .then(async () => {
        const stored = parseJsonBody<Settings>(await FileUtil.read(filepath));
        const changes = deviceStorage.getItem(unwrittenKey);
        const latest = { ...stored, ...parseJsonBody<Settings>(changes) };
        Object.assign(UserSettings.values, latest);
        if (Object.keys(latest).length === 0) await FileUtil.removeFileByPath(filepath);
        if (!changes) return;
        await FileUtil.write(filepath, undefined, JSON.stringify(latest));
        if (deviceStorage.getItem(unwrittenKey) === changes) deviceStorage.removeItem(unwrittenKey);
      })
      .catch((reason) => logger.warn('The user settings file cannot be used', reason));
    return UserSettings.lastAccess;
  }

  /** Changes some values and leaves the file's other members as they are. */
  writeToDisk(changes: Partial<Settings>): Promise<void> {
    const earlier = parseJsonBody<Settings>(deviceStorage.getItem(this.unwrittenKey));
    deviceStorage.setItem(this.unwrittenKey, JSON.stringify({ ...earlier, ...changes }));
    return this.readFromDisk();
  }

  /** Where local storage keeps the changes that the file has yet to take: a full device refuses them. */
  private get unwrittenKey(): string {
    return `OrlaniUnwritten/${this.filepath}`;
  }
}
