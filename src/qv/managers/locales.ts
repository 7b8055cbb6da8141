const DEFAULT_LOCALE = 'en';

export const DEFAULT_SUPPORTED_LOCALES: readonly string[] = 'de en es fr it ja ko pt ru zh zh-tw'.split(' ');

/** Chinese is told apart by script, which a tag may give only by its region. Keys are in lower case. */
const FALLBACKS = new Map([
  ['zh-hans', 'zh'],
  ['zh-chs', 'zh'],
  ['zh-sg', 'zh'],
  ['zh-hant', 'zh-tw'],
  ['zh-cht', 'zh-tw'],
  ['zh-hk', 'zh-tw'],
]);

function primarySubtag(tag: string): string {
  return tag.split('-')[0].toLowerCase();
}

/** The supported list's own spelling of a tag, which names its folder. */
function findSupported(tag: string | undefined, supported: readonly string[]): string | undefined {
  return supported.find((locale) => locale.toLowerCase() === tag?.toLowerCase());
}

/** The supported locale that is nearest to a tag which is not supported itself. */
export function getFallback(tag: string | null | undefined, supported: readonly string[]): string | undefined {
  if (!tag) return supported[0];
  const language = primarySubtag(tag);
  const firstTwoSubtags = tag.toLowerCase().split('-', 2).join('-');
  return (
    findSupported(FALLBACKS.get(firstTwoSubtags), supported) ??
    findSupported(language, supported) ??
    supported.find((locale) => primarySubtag(locale) === language)
  );
}

/** The supported locale for each preferred tag that has one; English when none has. */
export function determineSupportedLocaleChain(
  chain: readonly (string | null | undefined)[],
  supported: readonly string[],
): string[] {
  const found = chain.flatMap((tag) => findSupported(tag ?? undefined, supported) ?? getFallback(tag, supported) ?? []);
  return found.length > 0 ? found : [DEFAULT_LOCALE];
}

/** The languages of an Accept-Language header, the most wanted first. */
export function localeChainFromAcceptLanguageHeader(header: string): string[] {
  return header
    .split(',')
    .map((part) => {
      const [language, parameter] = part.split(';');
      return { language: language.trim(), quality: Number(parameter?.split('=')[1] ?? 1) };
    })
    .sort((a, b) => b.quality - a.quality)
    .map(({ language }) => language);
}
