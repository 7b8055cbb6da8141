import { LegacyResourceManager } from 'qv/managers/resource-manager';
import type { SeriesPalette } from 'qv/styles/series-palette';
import { register } from 'qv/utils/register';

const FULL_TAGS: Readonly<Record<string, string>> = {
  en: 'en_US',
  es: 'es_ES',
  de: 'de_DE',
  fr: 'fr_FR',
  it: 'it_IT',
  ja: 'ja_JP',
  ko: 'ko_KR',
  pt: 'pt_BR',
  ru: 'ru_RU',
  zh: 'zh_CN',
};

/** A theme's set of colours for charts: one entry per series, in order. */
export class ChartPalette {
  id = '';
  /** Display names by locale tag, such as "en_US". */
  names: Readonly<Record<string, string | undefined>> = {};
  seriesPalettes: SeriesPalette[] = [];

  /** The display name in the current locale. */
  get name(): string | undefined {
    const [locale] = LegacyResourceManager.get_supportedLocaleChain();
    const tag = locale.replace('-', '_');
    return this.names[locale] ?? this.names[tag] ?? this.names[FULL_TAGS[tag]];
  }
}

register('qv.styles.ChartPalette', ChartPalette);
