// The second page: ten data sources fly in to a ring, and then vanish into the app icon.
import * as logos from 'tour/art/data-sources';
import { baked, fitted, linear } from 'tour/runtime/motion';
import type { Instance, TourSymbol } from 'tour/runtime/symbol';
import { HUB, type Place } from 'tour/timeline/frames';

/**
 * Its 50 values span 49 frames, so even the source that starts last, at 9, is on the ring at 58,
 * before the gathering begins at 59.
 */
const FLY_IN = baked([
  0, 0.003, 0.006, 0.011, 0.017, 0.025, 0.034, 0.044, 0.056, 0.07, 0.086, 0.104, 0.124, 0.146, 0.17, 0.197, 0.227,
  0.258, 0.292, 0.328, 0.366, 0.405, 0.445, 0.484, 0.524, 0.563, 0.6, 0.636, 0.67, 0.702, 0.732, 0.76, 0.787, 0.811,
  0.833, 0.853, 0.872, 0.889, 0.905, 0.919, 0.932, 0.944, 0.954, 0.964, 0.972, 0.979, 0.986, 0.991, 0.996, 1,
]);
/**
 * 19 frames from 59 end at 78, the last frame in which the sources are shown.
 */
const GATHER = baked([
  0, 0.002, 0.007, 0.015, 0.028, 0.045, 0.066, 0.093, 0.125, 0.164, 0.209, 0.261, 0.322, 0.393, 0.473, 0.564, 0.666,
  0.777, 0.892, 1,
]);
const SWING_X = fitted({
  0: 1200.1,
  1: 1188,
  4: 1137.4,
  7: 1057.8,
  11: 889,
  14: 717.4,
  17: 524.7,
  18: 457.4,
  19: 389.6,
});
/**
 * Kept apart from x because the path dips: 993 at key 14 is a progress of (993 - 686.9) / (912.4 -
 * 686.9), about 1.36, so the cloud passes below its end point and comes back up. The first and
 * last keys must match CLOUD_ON_RING and SWING_END.
 */
const SWING_Y = fitted({ 0: 686.9, 1: 710, 4: 790.9, 7: 879.2, 11: 973.2, 14: 993, 17: 960, 19: 912.4 });

const CLOUD_ON_RING: Place = [1200.1, 686.9, 1.71];
/**
 * Here the swinging cloud hands over to the one behind the icon. Both are shown in frame 78, so
 * they must coincide there.
 */
const SWING_END = { x: 389.6, y: 912.4 };

const pose = ([x, y, scale]: Place) => ({ x, y, scale });

function flyingIn(symbol: TourSymbol, at: number, start: Place, onRing: Place) {
  const moves = [{ at, by: FLY_IN, to: { ...pose(onRing), alpha: 1 } }];
  // With "satisfies", the type still says that moves is present, so source can spread it.
  return { symbol, ...pose(start), alpha: 0, cached: true, moves } satisfies Instance;
}

function source(symbol: TourSymbol, at: number, start: Place, onRing: Place): Instance {
  const flight = flyingIn(symbol, at, start, onRing);
  const [x, y, width, height] = symbol.nominalBounds;
  const [, , scale] = onRing;
  // A symbol's origin need not be its middle, so the offset is taken out at the ring's scale,
  // which the gathering leaves alone. Bounds of [-10, -20, 40, 60] at scale 2 have their middle 20
  // right of and 20 below the origin, which gives x 748 and y 828.
  const centred = { x: HUB.x - (x + width / 2) * scale, y: HUB.y - (y + height / 2) * scale };
  return { ...flight, shown: [[at, 78]], moves: [...flight.moves, { at: 59, by: GATHER, to: centred }] };
}

/** These lie behind the app icon. */
export const dataSourceLayers: Instance[] = [
  source(logos.logoDropBox, 6, [-146.4, 36.8, 1.282], [482.7, 495.7, 0.86]),
  source(logos.logosf, 0, [329.2, 1694.1, 0.984], [503.6, 1218.1, 0.66]),
  source(logos.logobox, 9, [-209, 1207.4, 1.093], [332.8, 992.7, 0.73]),
  source(logos.logoexcel, 2, [-147.8, 750.9, 2.245], [337.9, 733.7, 1.5]),
  source(logos.logogoogledrive, 8, [794.1, 1685.6, 1.093], [794.1, 1275.3, 0.73]),
  source(logos.logowindowsD, 1, [1260, -151.1, 2.734], [1034.1, 462.3, 1.82]),
  source(logos.logogDocs, 7, [767, -144.9, 2.977], [760.9, 417.4, 1.98]),
  source(logos.logoCSV, 3, [1721, 967, 3.125], [1207.7, 967.4, 2.08]),
  source(logos.logoDB, 6, [1377.2, 1673.6, 3.121], [1084.1, 1224, 2.08]),
  { ...flyingIn(logos.logoiCloud, 0, [1702.1, 365.2, 2.565], CLOUD_ON_RING), shown: [[0, 58]] },
  {
    symbol: logos.logoiCloud,
    ...pose(CLOUD_ON_RING),
    ...SWING_END,
    cached: true,
    shown: [[78, 88]],
    moves: [{ at: 78, by: linear(10), to: { x: 712.4, y: 752 } }],
  },
];

/** Between its two stretches behind the app icon, the cloud swings across in front of it. */
export const swingingCloudLayer: Instance = {
  symbol: logos.logoiCloud,
  ...pose(CLOUD_ON_RING),
  cached: true,
  shown: [[59, 78]],
  moves: [
    { at: 59, by: SWING_X, to: { x: SWING_END.x } },
    { at: 59, by: SWING_Y, to: { y: SWING_END.y } },
  ],
};
