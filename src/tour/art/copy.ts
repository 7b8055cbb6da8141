// The pages' words. Their texts are in lettering.ts and translations.ts.
import type { Phrase } from 'tour/art/translations';
import { words } from 'tour/art/words';
import type { Rectangle, TourSymbol } from 'tour/runtime/symbol';

const DARK = '#474747';
const GREY = '#666666';
const BLUE = '#0076CB';

/**
 * The fills are handed to the words in the order given, so their order matters where a phrase
 * takes two.
 */
function copy(phrase: Phrase, fills: string[], nominalBounds: Rectangle): TourSymbol {
  return { nominalBounds, layers: words(phrase, ...fills) };
}

/**
 * Bounds are left, top, width and height. This phrase runs from -486.5 to 336.4 across, so it
 * isn't centred on its origin, and whoever places it must allow for that.
 */
export const screen1copy1 = copy('screen1copy1', [DARK, BLUE], [-486.5, -93.5, 822.9, 86.3]);
export const screen1copy2 = copy('screen1copy2', [DARK], [-373.5, -67.1, 746.5, 135.8]);
export const screen2copy1 = copy('screen2copy1', [GREY], [-310.8, -83.8, 644.3, 134.1]);
export const screen3copy1 = copy('screen3copy1', [GREY], [-358.2, -69.8, 716.7, 134.1]);
export const screen4copy1 = copy('screen4copy1', [GREY], [-466.5, -23.5, 929.4, 63.7]);
export const screen5copy1 = copy('screen5copy1', [GREY], [-454.8, -71.4, 914.7, 137.1]);
