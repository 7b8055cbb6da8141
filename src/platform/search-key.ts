/** What reads alike without its accents or its Arabic vowel signs. The marks of kana and Thai make other letters. */
const ACCENTS = /[\u0300-\u036f\u064b-\u0655]/g;

/**
 * A text as searches compare it: "São", "SAO" and full-width "ｓａｏ" are alike. A text contains another if its key
 * contains the other's.
 */
export function searchKey(text: string): string {
  return text.normalize('NFKD').replace(ACCENTS, '').toLowerCase();
}
