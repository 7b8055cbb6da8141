// Derives the pseudo-locales from English, and the copy of every locale that a Windows host reads.
import { cpSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { mapValues } from 'es-toolkit';

const I18N = new URL('../../public/i18n/', import.meta.url);
const PSEUDO_LOCALES = ['en-XA', 'zz-ZZ', 'zz_ZZ'];
const WINDOWS_PREFIX = 'kk';
const PLAIN = 'abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ';
const ACCENTED = 'åƀçðéƒĝĥîĵķļɱñöþǫŕšţûṽŵẋýžÅƁÇÐÉƑĜĤÎĴĶĻṀÑÖÞǪŔŠŢÛṼŴẊÝŽ';

/** Marks a text so that one which was never looked up, or is cut off, stands out. Argument tokens stay as they are. */
export function pseudoLocalize(text: string): string {
  return `[!!${text.replace(/%\S|[a-z]/gi, (match) => (match.length > 1 ? match : ACCENTED[PLAIN.indexOf(match)]))}!!]`;
}

export function generate(): void {
  for (const bundle of readdirSync(new URL('en/', I18N))) {
    const english: Record<string, string> = JSON.parse(readFileSync(new URL(`en/${bundle}`, I18N), 'utf8'));
    const pseudo = JSON.stringify(mapValues(english, pseudoLocalize), null, 2);
    for (const locale of PSEUDO_LOCALES) {
      mkdirSync(new URL(locale, I18N), { recursive: true });
      writeFileSync(new URL(`${locale}/${bundle}`, I18N), pseudo);
    }
  }
  for (const locale of readdirSync(I18N).filter((name) => !name.startsWith(WINDOWS_PREFIX))) {
    cpSync(new URL(locale, I18N), new URL(WINDOWS_PREFIX + locale, I18N), { recursive: true });
  }
}
