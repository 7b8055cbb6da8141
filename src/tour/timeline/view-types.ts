// The third page: eleven icons fan out from behind the app icon into three rows, and leave to the left.
import { screen3copy1 } from 'tour/art/copy';
import { icons } from 'tour/art/view-icons';
import { baked, fitted, retimed } from 'tour/runtime/motion';
import type { Instance, Move, Point, TourSymbol } from 'tour/runtime/symbol';
import { HUB } from 'tour/timeline/frames';

/**
 * A pair of tour frames. icon() takes the first as the start of the exit and the last as its end,
 * so their difference is the length of the exit and has to be above zero.
 */
type Stretch = readonly [first: number, last: number];

const FAN_OUT = baked([
  0, 0.002, 0.008, 0.02, 0.037, 0.062, 0.095, 0.139, 0.196, 0.267, 0.353, 0.45, 0.55, 0.644, 0.725, 0.793, 0.847, 0.891,
  0.925, 0.951, 0.97, 0.984, 0.993, 0.998, 1,
]);
const GROW = baked([0, 0.01, 0.045, 0.118, 0.246, 0.441, 0.652, 0.809, 0.907, 0.964, 0.992, 1]);
const EXIT = baked([
  0, 0.002, 0.01, 0.024, 0.046, 0.076, 0.116, 0.169, 0.235, 0.317, 0.413, 0.52, 0.629, 0.729, 0.813, 0.879, 0.927,
  0.962, 0.984, 0.996, 1,
]);
/**
 * The keys count frames from the start of the move. The entry starts at 59 and takes 60, so it
 * ends at 119, just where the exit starts; the exit takes 32 and ends at 151, as does the shown
 * range of the copy.
 */
const COPY_ENTRY = fitted({ 0: 0, 1: 0.0003, 15: 0.09, 30: 0.48, 31: 0.52, 45: 0.9, 59: 0.9997, 60: 1 });
const COPY_EXIT = fitted({ 0: 0, 1: 0.0007, 9: 0.09, 17: 0.46, 18: 0.535, 19: 0.618, 25: 0.92, 31: 0.9988, 32: 1 });

const ROWS = [572.7, 848.2, 1123.7];
/**
 * The copy leaves by the same distance, from 768 to -672.
 */
const EXIT_DISTANCE = 1440;

/**
 * Starts an icon invisible at the hub, brings it to its place and slides it off. EXIT is fitted to
 * the span between leaves and gone, so icons leave at their own pace: [130, 141] takes 11 frames,
 * [120, 143] takes 23.
 */
function icon(symbol: TourSymbol, at: number, [x, y]: Point, [leaves, gone]: Stretch, by = FAN_OUT): Instance {
  const moves: Move[] = [
    { at, by, to: { x, y, scale: 1, alpha: 1 } },
    { at: leaves, by: retimed(EXIT, gone - leaves), to: { x: x - EXIT_DISTANCE } },
  ];
  return { symbol, ...HUB, alpha: 0, cached: true, shown: [[at, gone]], moves };
}

/**
 * Apart from the middle one, the icons are listed from the last to start, at 95, back to the
 * first, at 85.
 */
export const viewTypeLayers: Instance[] = [
  icon(icons.iconViewKirvo, 95, [1153.6, ROWS[2]], [129, 145]),
  icon(icons.iconViewZolta, 94, [898.9, ROWS[2]], [126, 142]),
  icon(icons.iconViewStravel, 93, [640, ROWS[2]], [123, 143]),
  icon(icons.iconViewQuento, 92, [384.1, ROWS[2]], [119, 139]),
  icon(icons.iconView_novar, 91, [1023.7, ROWS[1]], [127, 142]),
  // The middle one has no way to go, and grows where the app icon shrinks.
  { ...icon(icons.iconViewGravo, 103, [768, ROWS[1]], [122, 139], GROW), scale: 0.25 },
  icon(icons.iconViewTessim, 89, [512.1, ROWS[1]], [121, 136]),
  icon(icons.iconViewDorvan, 88, [1153.5, ROWS[0]], [130, 141]),
  icon(icons.iconViewMarlix, 87, [896.9, ROWS[0]], [126, 142]),
  icon(icons.iconViewRoven, 86, [640, ROWS[0]], [123, 140]),
  icon(icons.iconViewVesk, 85, [384.1, ROWS[0]], [120, 143]),
  {
    symbol: screen3copy1,
    x: 2118.8,
    y: 239.8,
    cached: true,
    shown: [[59, 151]],
    moves: [
      { at: 59, by: COPY_ENTRY, to: { x: 768 } },
      { at: 119, by: COPY_EXIT, to: { x: -672 } },
    ],
  },
];
