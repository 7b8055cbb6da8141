import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { pseudoLocalize } from '../../../tools/generators/locales.ts';

function keysOf(locale: string, bundle: string): string[] {
  const texts = JSON.parse(
    readFileSync(new URL(`../../../public/i18n/${locale}/${bundle}.json`, import.meta.url), 'utf8'),
  );
  return Object.keys(texts).filter((key) => texts[key] && !key.includes('.'));
}

test.each('de es fr it ja ko pt ru tr zh zh-tw'.split(' '))('%s has a text for every English key', (locale) => {
  for (const bundle of ['_root', 'veveravod_client']) {
    expect(keysOf(locale, bundle).sort()).toEqual(keysOf('en', bundle).sort());
  }
});

test('a pseudo-localized text keeps its argument tokens', () => {
  expect(pseudoLocalize('Zip %s of %1')).toBe('[!!Žîþ %s öƒ %1!!]');
});
