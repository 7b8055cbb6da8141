/*
 * Draws the tour's page dots and its two closing buttons. The buttons share one grey body with an
 * arrow, and differ in the words laid over it and in the action that a press reports to the host.
 */
import { box, disc, polyline } from 'tour/art/paths';
import { words } from 'tour/art/words';
import { type ClosingAction, reportAction } from 'tour/host-messages';
import type { Rectangle, TourSymbol } from 'tour/runtime/symbol';

/** A page dot: open in frame 0, filled in frame 1. */
export const sliderStops: TourSymbol = {
  nominalBounds: [-3.6, -3.6, 7.2, 7.2],
  duration: 2,
  layers: [
    { path: disc([0, 0], 3.55), fill: '#CCCCCC' },
    { states: ['#FFFFFF', '#BEBEBE'].map((fill) => [{ path: disc([0, 0], 2.75), fill }]) },
  ],
};

const ACCENT = '#0380C2';
const BUTTON_BOUNDS: Rectangle = [-350, -50, 700, 100];

/**
 * The rim's path lies 4 inside the body, so half of its 8-wide stroke reaches out to 350, flush
 * with the body's edge and still within the bounds.
 */
const buttonfinalaction: TourSymbol = {
  nominalBounds: BUTTON_BOUNDS,
  layers: [
    { path: box(-350, -50, 350, 50, 50), fill: '#D4D4D4' },
    { path: 'M274.8 -50H300A50 50 0 0 1 300 50H172.3Z', fill: '#A9A9A9' },
    { path: polyline([282.9, -17.2], [312.8, 0], [282.9, 17.3]), fill: '#FFFFFF' },
    // Without its rim, a grey button looks disabled.
    { path: box(-346, -46, 346, 46, 46), stroke: { color: ACCENT, width: 8 } },
  ],
};

/**
 * The action doubles as the key of the button's words, so a new action needs a phrase of the same
 * name.
 */
function closingButton(action: ClosingAction): TourSymbol {
  return {
    nominalBounds: BUTTON_BOUNDS,
    layers: [{ symbol: buttonfinalaction, onPress: () => reportAction(action) }, ...words(action, '#333333')],
  };
}

export const buttonact01 = closingButton('getStarted');
export const buttonact02 = closingButton('samples');
