// The first page and the app icon, until it gives way to the view types.
import { iconAppBG, orlanibarsanim, WHOLE_LOGO } from 'tour/art/app-icon';
import { screen1copy1, screen1copy2, screen2copy1 } from 'tour/art/copy';
import { baked, fitted, linear } from 'tour/runtime/motion';
import type { Instance } from 'tour/runtime/symbol';

/**
 * Carries the icon's background and the logo alike. Their scales fall in the same ratio, 2.6 to 2
 * and 4.836 to 3.72, both about 0.769, so the logo keeps its size within the icon; change one and
 * the other must follow.
 */
const ICON_RISE = fitted({ 0: 0, 2: 0.001, 15: 0.05, 28: 0.21, 37: 0.526, 39: 0.627, 48: 0.91, 58: 0.999, 59: 1 });
/**
 * Falls from 1 to 0, which works because the first value counts as the start: 0.436 at frame 8 is
 * a progress of 0.564. Its 14 frames from 99 end at 113, the last frame shown.
 */
const ICON_EXIT = baked([
  1, 0.997, 0.986, 0.965, 0.929, 0.874, 0.787, 0.645, 0.436, 0.242, 0.125, 0.059, 0.023, 0.005, 0,
]);
const COPY_SINK = fitted({ 0: 0, 1: 0.001, 15: 0.11, 31: 0.517, 46: 0.9, 58: 0.998, 59: 1 });
/**
 * 45 frames from 14 end at 59, just where the exit takes over.
 */
const COPY_DROP = fitted({ 0: 0, 1: 0.001, 12: 0.12, 23: 0.501, 34: 0.89, 44: 0.999, 45: 1 });
/**
 * 42 frames from 59 end at 101, the last frame in which this copy is shown.
 */
const COPY_EXIT = fitted({ 0: 0, 1: 0.0006, 11: 0.11, 21: 0.49, 22: 0.544, 29: 0.82, 41: 0.9993, 42: 1 });

/** On the second page. */
const LOGO_POSE = { x: 768, y: 847.8, scale: 3.72 };

/**
 * Both logos are on show from 84 to 89, and they coincide because the first has reached LOGO_POSE
 * by 59 and the second starts from it.
 */
export const openingLayers: Instance[] = [
  {
    symbol: screen2copy1,
    x: 768,
    y: -129.4,
    scale: 1.35,
    alpha: 0,
    cached: true,
    shown: [[14, 101]],
    moves: [
      { at: 14, by: COPY_DROP, to: { y: 189.6, scale: 1, alpha: 1 } },
      { at: 59, by: COPY_EXIT, to: { x: -590.5 } },
    ],
  },
  {
    symbol: screen1copy2,
    x: 768,
    y: 410.1,
    cached: true,
    shown: [[0, 59]],
    moves: [{ at: 0, by: COPY_SINK, to: { y: 925.7, scale: 0.5, alpha: 0 } }],
  },
  {
    symbol: screen1copy1,
    x: 768,
    y: 280.3,
    regX: -75.4,
    regY: 4,
    cached: true,
    shown: [[0, 59]],
    moves: [{ at: 0, by: linear(59), to: { y: 806.2, scale: 0.5, regX: 0, regY: 0, alpha: 0 } }],
  },
  {
    symbol: iconAppBG,
    x: 768,
    y: 940.9,
    scale: 2.6,
    cached: true,
    shown: [[0, 113]],
    moves: [
      { at: 0, by: ICON_RISE, to: { y: 844.9, scale: 2 } },
      { at: 99, by: ICON_EXIT, to: { x: 769.7, y: 848.2, scale: 0.8, alpha: 0 } },
    ],
  },
  // The logo that is wiped out...
  {
    symbol: orlanibarsanim,
    x: 768,
    y: 944.7,
    scale: 4.836,
    shown: [[0, 89]],
    moves: [{ at: 0, by: ICON_RISE, to: LOGO_POSE }],
    playback: { 0: { mode: 'single', startPosition: WHOLE_LOGO }, 79: { mode: 'synched', startPosition: WHOLE_LOGO } },
  },
  // ...and the one that is drawn in behind the wipe.
  {
    symbol: orlanibarsanim,
    ...LOGO_POSE,
    shown: [[84, 113]],
    moves: [{ at: 99, by: ICON_EXIT, to: { x: 769.6, y: 849.3, scale: 1.5, alpha: 0 } }],
    playback: { 84: { mode: 'synched', startPosition: 0 }, 94: { mode: 'single', startPosition: WHOLE_LOGO } },
  },
];
