/*
 * Turns the language that the host reports into one locale, which sets the page's `lang` and picks
 * the date texts. The resource manager does the narrowing: it gets the wish and the supported
 * locales, and the first entry of the resulting chain is used. Strings and date texts load side by
 * side, and a failure of either is logged and passed on to the caller.
 */
import dayjs from 'dayjs';
import { LANGUAGES, type Language } from 'platform/languages';
import { getLogger } from 'platform/logging';
import { native } from 'platform/native';
import { ResourceManager } from 'qv/managers/resource-manager2';

const LOCALES = [...LANGUAGES, 'en-XA'];
const BUNDLES = ['_root', 'veveravod_client'];

type DateTexts = () => Promise<{ default: ILocale }>;

/** English is built into the date library. */
const DATE_LOCALES: Record<string, DateTexts | undefined> = {
  de: () => import('dayjs/locale/de'),
  es: () => import('dayjs/locale/es'),
  fr: () => import('dayjs/locale/fr'),
  it: () => import('dayjs/locale/it'),
  ja: () => import('dayjs/locale/ja'),
  ko: () => import('dayjs/locale/ko'),
  pt: () => import('dayjs/locale/pt'),
  ru: () => import('dayjs/locale/ru'),
  tr: () => import('dayjs/locale/tr'),
  zh: () => import('dayjs/locale/zh-cn'),
  'zh-tw': () => import('dayjs/locale/zh-tw'),
} satisfies Record<Exclude<Language, 'en'>, DateTexts>;

const logger = getLogger('qv.veveravod.client.Bootstrap');

/** A host without a language service has the browser's language. */
function preferredLanguage(): Promise<string | undefined> {
  return new Promise((resolve) => {
    if (!native.globalization) return resolve(navigator.language);
    // A failed query resolves with undefined instead of rejecting, so loading goes on with a chain
    // of `[undefined]`.
    native.globalization.getPreferredLanguage(
      (answer) => resolve(answer?.value),
      () => resolve(undefined),
    );
  });
}

async function setDateLanguage(locale: string): Promise<void> {
  // A locale without an entry, such as `en` or `en-XA`, yields undefined here, and the date
  // library keeps the locale it has.
  const texts = await DATE_LOCALES[locale]?.();
  if (texts) dayjs.locale(texts.default);
}

/** Loads the string bundles and the date texts that are nearest to the host's language. */
export async function loadLanguage(): Promise<void> {
  const language = await preferredLanguage();
  logger.info(`Preferred language: ${language}`);
  const resources = ResourceManager.getInstance();
  // The wish and the supported locales must both be set before `supportedLocaleChain` is read.
  resources.localeChain = [language];
  resources.supportedLocales = LOCALES;
  const [locale] = resources.supportedLocaleChain;
  document.documentElement.lang = locale;
  try {
    await Promise.all([resources.load(BUNDLES), setDateLanguage(locale)]);
    logger.debug('Resource Bundles loaded');
  } catch (error) {
    logger.error('Resources Bundled failed to load', error);
    throw error;
  }
}
