// Progress is a scroll position counted in pages: 2.5 is halfway from the third page to the fourth.
import { clamp } from 'es-toolkit';
import { numStops, stopStartFrames } from 'tour/settings';

export type PageTurn = 'next' | 'previous';

/** The last page that has been reached. */
export function pageAt(progress: number): number {
  return clamp(Math.floor(progress), 0, numStops);
}

/** The frame that lies as far between two pages' frames as the progress does between the pages. */
export function frameAt(progress: number): number {
  const page = Math.min(pageAt(progress), numStops - 1);
  const [start, end] = stopStartFrames.slice(page);
  return Math.round(start + (end - start) * clamp(progress - page, 0, 1));
}

/** The nearest page ahead or behind, as far as there is one. */
export function pageAfterTurn(progress: number, turn: PageTurn): number {
  return pageAt(turn === 'next' ? progress + 1 : Math.ceil(progress) - 1);
}
