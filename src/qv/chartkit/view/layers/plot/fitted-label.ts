import { clamp } from 'es-toolkit';
import type { TextStyle } from 'pixi.js-legacy';
import { LineText } from 'platform/scene/line-text';

/** Where a label stands along its line: its aligned edge, which a long text moves within the ends. */
export interface LabelPlace {
  edge: number;
  start: number;
  end: number;
}

/** A text that would have to shrink further than this is written shorter instead. */
const LEAST_SCALE = 0.8;

/** A figure that always shows whole: it moves, shrinks or is abbreviated to stay in its place. */
export class FittedLabel extends LineText {
  place: LabelPlace = { edge: 0, start: 0, end: 0 };

  /** @param alignment the side of the text that the edge is at, from 0 for its left to 1 for its right. */
  constructor(style: TextStyle, alignment: number) {
    super('', style);
    this.anchor.set(alignment, 0.5);
  }

  write(text: string, abbreviate?: () => string): void {
    const { start, end, edge } = this.place;
    const room = Math.max(0, end - start);
    // Asking for `width` would draw the text, even where the shorter one takes its place.
    const isTooWide = LEAST_SCALE * (this.lineWidth(text) ?? 0) > room;
    this.text = abbreviate && isTooWide ? abbreviate() : text;
    this.scale.set(1);
    this.scale.set(Math.min(1, room / this.width));
    const before = this.anchor.x * this.width;
    this.x = clamp(edge, start + before, end - this.width + before);
  }
}
