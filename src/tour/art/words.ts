import outlines from 'generated/tour-lettering.json';
import { languageOf } from 'platform/languages';
import { LETTERING } from 'tour/art/lettering';
import { type Phrase, TRANSLATIONS } from 'tour/art/translations';
import type { Layer } from 'tour/runtime/symbol';

const language = languageOf(navigator.language);

/**
 * A phrase in the user's language, with a colour for each of its groups. A translation is set in the device's
 * typeface, since the one that English is outlined in lacks the East Asian scripts.
 */
export function words(phrase: Phrase, ...fills: string[]): Layer[] {
  if (language === 'en') return outlines[phrase].map((path, group) => ({ path, fill: fills[group] }));
  const { weights, box, size, align } = LETTERING[phrase];
  const lines = TRANSLATIONS[language][phrase]
    .split('\n')
    .map((line) => line.split('|').map((text, group) => ({ text, weight: weights[group], fill: fills[group] })));
  return [{ lines, box, size, align, language }];
}

/** Names the canvas for screen readers in the user's language; the page gives it its English name. */
export function translateName(canvas: HTMLCanvasElement): void {
  if (language === 'en') return;
  canvas.lang = language;
  canvas.setAttribute('aria-label', TRANSLATIONS[language].description);
}
