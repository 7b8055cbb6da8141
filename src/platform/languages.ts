/** The languages that the app speaks, by the names of their folders. */
export const LANGUAGES = ['en', 'es', 'de', 'fr', 'it', 'ja', 'ko', 'pt', 'ru', 'tr', 'zh', 'zh-tw'] as const;

export type Language = (typeof LANGUAGES)[number];

const TRADITIONAL_CHINESE = /^zh-(tw|hk|hant|cht)\b/i;

/**
 * The language for a tag such as "de-AT"; English for one that the app doesn't speak. It serves whatever has texts of
 * its own, because it runs before the string bundles arrive or away from them.
 */
export function languageOf(tag = ''): Language {
  if (TRADITIONAL_CHINESE.test(tag)) return 'zh-tw';
  const [primary] = tag.toLowerCase().split('-');
  return LANGUAGES.find((language) => language === primary) ?? 'en';
}

/** The browser's language for `Intl`, which throws at the "C" that WebKit reports on a Linux system without one. */
export const browserLocale = () => (navigator.language === 'C' ? 'en' : navigator.language);
