import { getLogger } from 'platform/logging';
import { $ } from 'platform/page';
import { setProperties } from 'platform/set-properties';
import { Environment } from 'qv/environment/environment';
import { resolved } from 'qv/execution/settled';
import {
  DEFAULT_SUPPORTED_LOCALES,
  determineSupportedLocaleChain,
  getFallback,
  localeChainFromAcceptLanguageHeader,
} from 'qv/managers/locales';
import { type KeyTable, LocalizationStringHandler } from 'qv/utils/localization-string-handler';
import { register } from 'qv/utils/register';

const logger = getLogger('qv.managers.ResourceManager');

/** Windows treats folders that are named after a language as its own resources, so its copies go by other names. */
const WINDOWS_FOLDER_PREFIX = 'kk';

/** Chooses the locale and loads its string bundles for `LocalizationStringHandler`. */
export class ResourceManager {
  static readonly RESOURCE_TYPE = 'text/x-resource-include-tag';
  static readonly determineSupportedLocaleChain = determineSupportedLocaleChain;
  static readonly getFallback = getFallback;
  static readonly localeChainFromAcceptLanguageHeader = localeChainFromAcceptLanguageHeader;
  private static instance?: ResourceManager;

  /** The user's languages, the most wanted first. */
  localeChain?: readonly (string | null | undefined)[];
  /** The locales that have bundles. The first serves a user whose language is not known. */
  supportedLocales = DEFAULT_SUPPORTED_LOCALES;
  private table: KeyTable = {};

  static getInstance(): ResourceManager {
    ResourceManager.instance ??= new ResourceManager();
    return ResourceManager.instance;
  }

  /** Its first entry names the folder that `load` reads. */
  get supportedLocaleChain(): string[] {
    return determineSupportedLocaleChain(this.localeChain ?? [], this.supportedLocales);
  }

  get bundles(): KeyTable {
    return this.table;
  }

  /** Loads bundles side by side, and hands the key table to the string handler once all are in. */
  load(names: readonly string[] = []): JQuery.Promise<void> {
    logger.debug(`ResourceManager.load: [${names.join(',')}]`);
    if (names.length === 0) return resolved(undefined);
    const folder = `i18n/${Environment.isWindows() ? WINDOWS_FOLDER_PREFIX : ''}${this.supportedLocaleChain[0]}/`;
    return $.when(...names.map((name) => this.loadBundle(name, `${folder}${name}.json`))).pipe(() => {
      LocalizationStringHandler.getInstance().keys = this.table;
    });
  }

  /** Forgets the named bundles; without names, starts a new key table for the next `load`. */
  unload(names?: readonly string[]): void {
    if (!names) this.table = {};
    else for (const name of names) delete this.table[name];
  }

  private loadBundle(name: string, url: string): JQuery.jqXHR<KeyTable> {
    logger.debug(`ResourceManager load ${name} from: ${url}`);
    return $.ajax({ url, dataType: 'json' }).done((bundle: KeyTable) => {
      logger.debug(`ResourceManager loaded ${name}`);
      setProperties(this.table, name.startsWith('_') ? bundle : { [name]: bundle });
    });
  }
}

register('qv.managers.ResourceManager', ResourceManager);
