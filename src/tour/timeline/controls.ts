/*
 * Builds the tracks of six progress dots and of two buttons that rise near the tour's end, as
 * plain data worked out once when the module loads.
 */
import { buttonact01, buttonact02, sliderStops } from 'tour/art/controls';
import { fitted } from 'tour/runtime/motion';
import type { Instance, TourSymbol } from 'tour/runtime/symbol';
import { LAST_FRAME, SCREEN_FRAMES } from 'tour/timeline/frames';

/**
 * Lasts 30 frames, so the button that starts at 269 comes to rest exactly on the last frame, 299.
 */
const BUTTON_RISE = fitted({ 0: 0, 1: 0.001, 5: 0.022, 10: 0.113, 15: 0.361, 17: 0.535, 20: 0.781, 25: 0.962, 30: 1 });

const FIRST_DOT_X = 676.2;
const DOT_PITCH = 35.1;

/** A dot is filled from the frame in which its screen is reached. */
const dots = SCREEN_FRAMES.map(
  (frame, index): Instance => ({
    symbol: sliderStops,
    x: FIRST_DOT_X + index * DOT_PITCH,
    y: 1451.8,
    scale: 2,
    playback: { [frame]: { mode: 'single', startPosition: 1 } },
  }),
);

function button(symbol: TourSymbol, at: number, startY: number, restY: number): Instance {
  const moves = [{ at, by: BUTTON_RISE, to: { y: restY, scale: 1 } }];
  return { symbol, x: 768, y: startY, scale: 1.21, cached: true, shown: [[at, LAST_FRAME]], moves };
}

export const controlLayers = [
  ...dots,
  button(buttonact02, 269, 1851.2, 1112.2),
  button(buttonact01, 261, 1632.4, 931.4),
];
