/*
 * Reads the text files of the languages from disk and holds them against the English ones, and the
 * keys used in the sources against the English bundles. The two functions for language tags and
 * pseudo-localized texts are called directly.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { LANGUAGES, languageOf } from 'platform/languages';
import { expect, test } from 'vitest';
import { pseudoLocalize } from '../../../tools/generators/locales.ts';

const ROOT = new URL('../../../', import.meta.url);
const TRANSLATED = LANGUAGES.filter((language) => language !== 'en');

const read = (path: string) => readFileSync(new URL(path, ROOT), 'utf8');

function keysOf(locale: string, bundle: string): string[] {
  const texts = JSON.parse(read(`public/i18n/${locale}/${bundle}.json`));
  // A key with an empty text counts as absent, so an entry left blank shows up as missing. Keys
  // with a dot stay out of the comparison.
  return Object.keys(texts).filter((key) => texts[key] && !key.includes('.'));
}

test.each(TRANSLATED)('%s has a text for every English key', (locale) => {
  for (const bundle of ['_root', 'veveravod_client']) {
    expect(keysOf(locale, bundle).sort()).toEqual(keysOf('en', bundle).sort());
  }
});

test.each(TRANSLATED)('%s has every tip of the help pages', (language) => {
  // Keeps the keys and the %s tokens in their order and drops the wording, so a lost or moved
  // token is noticed.
  const outline = (name: string) => read(`tools/help/texts/${name}.json`).match(/"\w+":|%s/g);
  expect(outline(language)).toEqual(outline('en'));
});

test.each(TRANSLATED)('%s has the words of the page for a second tab', (language) => {
  expect(read('public/open.html')).toMatch(new RegExp(`^ +'?${language}'?: \\[`, 'm'));
});

test('every key that the code spells out is in the bundles', () => {
  const clientKeys = keysOf('en', 'veveravod_client').map((key) => `veveravod_client.${key}`);
  const known = new Set([...keysOf('en', '_root'), ...clientKeys]);
  const files = readdirSync(new URL('src/', ROOT), { recursive: true, encoding: 'utf8' });
  const sources = files.filter((file) => /\.(ts|html)$/.test(file)).map((file) => read(`src/${file}`));
  // Finds only keys written as quoted literals, up to the same quote that opened them. The check
  // for Cancel below fails if the pattern stops matching.
  const calls = [...sources.join('\n').matchAll(/(getString|clientText)\((['"])(.*?)\2/g)];
  const used = calls.map(([, lookUp, , key]) => (lookUp === 'clientText' ? `veveravod_client.${key}` : key));
  expect(used).toContain('Cancel');
  expect(used.filter((key) => !known.has(key))).toEqual([]);
});

test('a language tag finds its language, or English', () => {
  // Chinese is the case to watch: zh-Hant-TW has to reach zh-tw, not plain zh.
  const tags = ['de-AT', 'zh-Hant-TW', 'zh-CN', 'sv', undefined];
  expect(tags.map(languageOf)).toEqual(['de', 'zh-tw', 'zh', 'en', 'en']);
});

test('a pseudo-localized text keeps its argument tokens', () => {
  expect(pseudoLocalize('Zip %s of %1')).toBe('[!!Žîþ %s öƒ %1!!]');
});
