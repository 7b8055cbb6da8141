import { clamp } from 'es-toolkit';
import { shorten } from 'qv/utils/shorten';

/** What may go: all behind the third word after the last digit. The words before it may say that "12" are millions. */
const DISPENSABLE = /(\d[^\d\s]*(?:\s+[^\d\s]+){3})\s\D*$/;

/**
 * Makes the numbers of a scale fit a width in one size, as a share of the one that `widthOf` measures. At the least legible
 * share they lose dispensable words, but rather shrink further than read as other numbers.
 */
export function fitNumbers(
  texts: string[],
  widthOf: (text: string) => number,
  width: number,
  leastLegible: number,
): { texts: string[]; share: number } {
  const widest = (candidates: string[]) => Math.max(1, ...candidates.map(widthOf));
  const indispensable = widest(texts.map((text) => text.replace(DISPENSABLE, '$1...')));
  const length = Math.min(widest(texts), Math.max(indispensable, width / leastLegible));
  return { texts: texts.map((text) => shorten(text, widthOf, length).text), share: clamp(width / length, 0, 1) };
}
