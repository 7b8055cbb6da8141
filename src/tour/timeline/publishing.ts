// The fourth page, where a view is built on a laptop, and the upper half of the fifth.
import { screen4copy1, screen5copy1 } from 'tour/art/copy';
import { laptopAnim } from 'tour/art/laptop-animation';
import { fitted } from 'tour/runtime/motion';
import type { Instance } from 'tour/runtime/symbol';

/**
 * Stage positions from right to left. Falling values do, since they are scaled to a progress:
 * 1702.7 at key 10 is about 0.41 of the way. The entry ends at 149, and the laptop's own animation
 * starts at 150.
 */
const LAPTOP_ENTRY = fitted({
  0: 2353.8,
  1: 2350.2,
  3: 2317.9,
  5: 2240.3,
  10: 1702.7,
  11: 1533.3,
  15: 1010,
  19: 801.3,
  21: 771.3,
  22: 768,
});
/**
 * These are heights, but the scale runs on the same progress: at key 17, about 0.45 of the way, it
 * is about 0.76.
 */
const LAPTOP_SHRINK = fitted({
  0: 828.4,
  1: 828.3,
  9: 813,
  17: 748.5,
  18: 735.8,
  19: 723,
  27: 661,
  33: 650.2,
  34: 650,
});
/**
 * The copy and the laptop both rise by 857.5 on this curve (220 to -637.5, 650 to -207.5), so they
 * leave as one.
 */
const LIFT_OFF = fitted({ 0: 0, 1: 0.0009, 10: 0.125, 19: 0.45, 21: 0.55, 30: 0.875, 39: 0.9991, 40: 1 });
const COPY_ENTRY = fitted({ 0: 0, 1: 0.0005, 12: 0.1, 24: 0.445, 26: 0.524, 38: 0.89, 49: 0.9995, 50: 1 });
const COPY_EXIT = fitted({ 0: 0, 1: 0.001, 10: 0.11, 20: 0.48, 21: 0.531, 30: 0.88, 39: 0.999, 40: 1 });
const COPY_RISE = fitted({ 0: 0, 1: 0.0007, 10: 0.1, 20: 0.47, 21: 0.528, 31: 0.9, 40: 0.9993, 41: 1 });

/** On the fourth page. */
export const LAPTOP_PLACE = { x: 768, y: 828.4 };

/**
 * Playback holds frame 39 while the laptop shrinks. That is 189 - 150, where the first run has got
 * to, so nothing jumps; it runs on from there at 224, one frame after the shrinking ends.
 */
export const laptopLayers: Instance[] = [
  // It starts behind the laptop's lid.
  {
    symbol: screen5copy1,
    x: 766.9,
    y: 518.6,
    cached: true,
    shown: [[189, 279]],
    moves: [
      { at: 189, by: COPY_RISE, to: { x: 765.3, y: 220 } },
      { at: 239, by: LIFT_OFF, to: { y: -637.5 } },
    ],
  },
  {
    symbol: laptopAnim,
    x: 2353.8,
    y: LAPTOP_PLACE.y,
    shown: [[127, 279]],
    moves: [
      { at: 127, by: LAPTOP_ENTRY, to: LAPTOP_PLACE },
      { at: 189, by: LAPTOP_SHRINK, to: { y: 650, scale: 0.46 } },
      { at: 239, by: LIFT_OFF, to: { y: -207.5 } },
    ],
    playback: {
      150: { mode: 'synched', startPosition: 0 },
      189: { mode: 'single', startPosition: 39 },
      224: { mode: 'synched', startPosition: 39 },
    },
  },
];

/**
 * At rest from 170 to 179, between its two moves.
 */
export const publishingCopyLayer: Instance = {
  symbol: screen4copy1,
  x: 2050.7,
  y: 228.2,
  cached: true,
  shown: [[120, 219]],
  moves: [
    { at: 120, by: COPY_ENTRY, to: { x: 769.4 } },
    { at: 179, by: COPY_EXIT, to: { y: -65.3 } },
  ],
};
