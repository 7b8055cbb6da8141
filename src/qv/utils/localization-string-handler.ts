import { register } from 'qv/utils/register';

/** Texts by key. A dot in a key leads into a nested table. */
export interface KeyTable {
  [key: string]: string | KeyTable | null | undefined;
}

const SINGLETON = Symbol('singleton');
const HTML_ENTITIES: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '\u00a0': '&nbsp;' };

/** Looks up every text that the app shows: "Cancel" in the root bundle, "veveravod_client.Login Failed" in the app's. */
export class LocalizationStringHandler {
  private static instance?: LocalizationStringHandler;

  /** Whether a key table has ever been assigned. */
  initialized = false;
  private table?: KeyTable;

  constructor(token?: typeof SINGLETON) {
    if (token !== SINGLETON) {
      console.warn('Instantiating LocalizationStringHandler is deprecated.  Use static getInstance() instead.');
    }
  }

  static getInstance(): LocalizationStringHandler {
    LocalizationStringHandler.instance ??= new LocalizationStringHandler(SINGLETON);
    return LocalizationStringHandler.instance;
  }

  static getString(key: string, ...args: unknown[]): string {
    return LocalizationStringHandler.getInstance().getString(key, ...args);
  }

  get keys(): KeyTable {
    this.table ??= {};
    return this.table;
  }

  set keys(table: KeyTable | undefined) {
    this.table = table;
    this.initialized = true;
  }

  /** The text of a key with the arguments filled in; for a key without a text, its last segment. */
  readonly getString = (key: string, ...args: unknown[]): string => {
    if (!this.initialized) {
      console.error(`Warning: LocalizationStringHandler has not been initialized, using keys placeholder for "${key}"`);
    }
    const text = this.find(key);
    if (!text) return this.onMissingKey(key);
    return args.length > 0 ? this.replaceStringTokens(text, args) : text;
  };

  /** `getString`, escaped for use between tags. Quotes stay, so it is not fit for an attribute. */
  getHtmlString(key: string, ...args: unknown[]): string {
    return this.getString(key, ...args).replace(/[&<>\u00a0]/g, (character) => HTML_ENTITIES[character]);
  }

  onMissingKey(key: string): string {
    console.warn('(App)', 'No translation found for key', key);
    return key.slice(key.lastIndexOf('.') + 1);
  }

  /** "%" and a digit takes the argument of that index; any other token takes the one at its own position. */
  replaceStringTokens(text: string, args: readonly unknown[]): string {
    let position = 0;
    return text.replaceAll('%%', '%').replace(/%(\S)/g, (token, character: string) => {
      const argument = args[/\d/.test(character) ? Number(character) : position];
      position++;
      return argument === undefined ? token : String(argument);
    });
  }

  private find(key: string): string | undefined {
    let value: KeyTable[string] = this.keys;
    for (const segment of key.split('.')) value = typeof value === 'object' ? value?.[segment] : undefined;
    return typeof value === 'string' ? value : undefined;
  }
}

/** Short for `LocalizationStringHandler.getString`. */
export const getString = LocalizationStringHandler.getString;

/** A text of the client's own screens, by its key without their common prefix. */
export const clientText = (key: string) => getString(`veveravod_client.${key}`);

register('qv.utils.LocalizationStringHandler', LocalizationStringHandler);
