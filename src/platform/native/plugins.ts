/** Calls into the shell. Arguments and answers travel as JSON: absent members vanish, null stays. */
export interface NativeBridge {
  /** Runs an action of a service. Exactly one of the callbacks is called, and never before `exec` has returned. */
  exec(
    success: (answer: unknown) => void,
    failure: (reason: unknown) => void,
    service: string,
    action: string,
    args: readonly unknown[],
  ): void;
  /** Asks the shell to close the app. */
  exitApp(): void;
}

/** The installed app. */
export interface AppInfo {
  /** "chrome" and "browser" mark the hosted client; anything else is a device. */
  platform?: string;
  versionName?: string;
  debugMode?: boolean;
  nativeWebView?: boolean;
  dataDirectory?: string;
}

export interface DeviceInfo {
  available: boolean;
  /** The operating system's name, such as "Android". */
  platform: string;
  /** The operating system's version. */
  version: string;
  model: string;
  /** Stays the same for as long as the app is installed. */
  uuid: string;
  bridgeVersion?: string | null;
  /** Given only by shells whose window cannot be resized. */
  screenWidth?: number;
  screenHeight?: number;
}

export const ConnectionType = {
  UNKNOWN: 'unknown',
  ETHERNET: 'ethernet',
  WIFI: 'wifi',
  CELL_2G: '2g',
  CELL_3G: '3g',
  CELL_4G: '4g',
  CELL: 'cellular',
  NONE: 'none',
} as const;
export type ConnectionType = (typeof ConnectionType)[keyof typeof ConnectionType];

export interface Connection {
  readonly type: ConnectionType;
}

type LanguageQuery = (success: (answer: { value: string }) => void, failure?: (reason: unknown) => void) => void;

/** Both queries answer a language tag such as "de-AT". */
export interface Globalization {
  getPreferredLanguage: LanguageQuery;
  getLocaleName: LanguageQuery;
}

export interface DatePickerOptions {
  date: Date;
  mode: 'date';
  /** Milliseconds since 1970; 0 or absent for no limit. */
  minDate?: number;
  maxDate?: number;
}

export interface DatePickerPlugin {
  /** Lets the user choose a day. The callback is not called when the user cancels. */
  show(options: DatePickerOptions, onChosen: (date?: Date) => void): void;
}

export interface EmailDraft {
  subject?: string;
  body?: string;
  isHtml?: boolean;
  to?: readonly string[];
  cc?: readonly string[];
  bcc?: readonly string[];
  /** Each is "base64:", a file name, "//" and the content in Base64. */
  attachments?: readonly string[];
}

export interface EmailComposer {
  /** Hands the draft to the user's mail program. */
  open(draft: EmailDraft): void;
}

export type DatabaseRow = Record<string, unknown>;

export interface Database {
  /** Runs one statement in a transaction of its own. */
  query(sql: string): Promise<DatabaseRow[]>;
}

/** Reads the SQLite files that an earlier version of the app left on the device. */
export interface DatabasePlugin {
  /** Rejects when there is no such database. */
  openDatabase(options: { name: string; location: 'default'; createFromLocation: 0 }): Promise<Database>;
}
