import { frameWithin } from 'tour/runtime/display-list';
import type { TourSymbol } from 'tour/runtime/symbol';

/** A symbol with a playhead. No clock moves it. */
export class MovieClip {
  currentFrame = 0;

  constructor(
    readonly symbol: TourSymbol,
    private readonly loop = false,
  ) {}

  get duration(): number {
    return this.symbol.duration ?? 1;
  }

  /** Takes a frame number or a label. */
  gotoAndStop(place: number | string): void {
    const position = typeof place === 'number' ? place : this.symbol.labels?.[place];
    if (position === undefined) throw new Error(`No frame has the label "${place}".`);
    this.currentFrame = frameWithin(this.symbol, position, this.loop);
  }
}
