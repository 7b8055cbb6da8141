// The fifth page: a row of devices comes up, and an icon flies from the laptop's screen onto each. On the way to the
// sixth, each device rises with its icon.
import * as devices from 'tour/art/devices';
import { GRID_ICON_SCALE, ICON_GRID } from 'tour/art/laptop-animation';
import { laptopwithview } from 'tour/art/laptops';
import { type IconName, icons } from 'tour/art/view-icons';
import { baked, easeOut, type Motion } from 'tour/runtime/motion';
import type { Instance, Move, TourSymbol } from 'tour/runtime/symbol';
import { LAST_FRAME, type Place } from 'tour/timeline/frames';
import { LAPTOP_PLACE } from 'tour/timeline/publishing';

/**
 * One device of the row with the icon that lands on it. They share the rise, so they leave
 * together. It must not start before both have arrived: the latest icon sets out at 186 and needs
 * 50 frames, to 236, and the earliest rise is at 240.
 */
interface Pairing {
  device: { symbol: TourSymbol; at: number; from: Place; to: Place; by?: Motion };
  icon: { name: IconName; at: number; to: Place };
  rise: { at: number; drift?: number };
}

/**
 * 25 frames: the last devices to use it set out at 198 and stand in the row at 223.
 */
const ARRIVAL = baked([
  0, 0.002, 0.008, 0.019, 0.036, 0.06, 0.094, 0.139, 0.199, 0.277, 0.372, 0.478, 0.582, 0.673, 0.747, 0.807, 0.855,
  0.893, 0.923, 0.947, 0.965, 0.979, 0.989, 0.995, 0.999, 1,
]);
const LAPTOP_ARRIVAL = baked([
  0, 0.002, 0.006, 0.015, 0.028, 0.047, 0.071, 0.104, 0.146, 0.199, 0.268, 0.354, 0.457, 0.573, 0.685, 0.78, 0.854,
  0.908, 0.946, 0.972, 0.989, 0.997, 1,
]);
/**
 * The equal values at either end hold the icon still over its first and its last step.
 */
const LANDING = baked([
  0, 0, 0.001, 0.003, 0.005, 0.009, 0.013, 0.018, 0.024, 0.032, 0.04, 0.051, 0.062, 0.075, 0.091, 0.108, 0.128, 0.15,
  0.176, 0.205, 0.237, 0.274, 0.315, 0.361, 0.411, 0.464, 0.519, 0.574, 0.626, 0.674, 0.718, 0.758, 0.793, 0.824, 0.851,
  0.874, 0.895, 0.913, 0.929, 0.942, 0.954, 0.964, 0.972, 0.979, 0.985, 0.99, 0.994, 0.997, 0.999, 1, 1,
]);
/**
 * 34 frames, with half the way covered at 17. The latest rise, at 254, ends at 288, within the
 * tour's 299.
 */
const RISE = baked([
  0, 0.001, 0.005, 0.011, 0.021, 0.033, 0.049, 0.069, 0.093, 0.12, 0.153, 0.19, 0.232, 0.279, 0.33, 0.384, 0.441, 0.5,
  0.559, 0.616, 0.67, 0.721, 0.768, 0.81, 0.847, 0.88, 0.908, 0.931, 0.951, 0.967, 0.979, 0.989, 0.995, 0.999, 1,
]);

/**
 * Measured from the place in the row, not from where the device came in: the one at y 1208 rises
 * to 474.
 */
const RISE_DISTANCE = 734;
/** In this frame the laptop stops drawing its icons, and the stage's stand in their places. */
const HAND_OVER = 179;

/** From the device at the back to the one in front. */
const PAIRINGS: Pairing[] = [
  {
    device: {
      symbol: laptopwithview,
      at: 194,
      from: [612.8, 1769.5, 0.48],
      to: [632.1, 1173.7, 0.36],
      by: LAPTOP_ARRIVAL,
    },
    icon: { name: 'iconViewMarlix', at: 182, to: [636.2, 1174.7, 0.5] },
    rise: { at: 245 },
  },
  {
    device: { symbol: devices.devices02, at: 198, from: [93.2, 1896, 1.5], to: [276.1, 1208, 0.9] },
    icon: { name: 'iconViewZolta', at: 182, to: [276.1, 1208.7, 0.5] },
    rise: { at: 250 },
  },
  {
    device: { symbol: devices.devices07, at: 190, from: [1415.5, 1818.6, 1.5], to: [1146, 1161.6, 0.9] },
    icon: { name: 'iconViewKirvo', at: 184, to: [1148, 1156, 0.5] },
    rise: { at: 240, drift: 7.1 },
  },
  {
    device: { symbol: devices.devices03, at: 192, from: [408.1, 2006.4, 1.5], to: [446.6, 1274.2, 0.9] },
    icon: { name: 'iconViewStravel', at: 182, to: [450.78, 1275, 0.3] },
    rise: { at: 243 },
  },
  {
    device: { symbol: devices.devices05, at: 196, from: [956.8, 1929.7, 1.5], to: [895.7, 1228.3, 0.9] },
    icon: { name: 'iconViewRoven', at: 180, to: [895.82, 1228.3, 0.3] },
    rise: { at: 243 },
  },
  {
    device: { symbol: devices.devices06, at: 193, from: [1119.5, 1900.3, 1.5], to: [1002.5, 1210.6, 0.9] },
    icon: { name: 'iconView_novar', at: 184, to: [1002.35, 1208.15, 0.3] },
    rise: { at: 245 },
  },
  {
    device: { symbol: devices.devices08, at: 198, from: [1610, 1992.1, 1.5], to: [1296.9, 1265.7, 0.9] },
    icon: { name: 'iconViewQuento', at: 186, to: [1298.9, 1267, 0.3] },
    rise: { at: 254 },
  },
];

/** The grid's middle column finds no device. */
const FADING_ICONS: IconName[] = ['iconViewVesk', 'iconViewDorvan', 'iconViewGravo', 'iconViewTessim'];

/**
 * The rise's targets are worked out from the place in the row, where the first move ends. A device
 * and its icon pass the same rise and so keep their offset: with a drift of 7.1, x 1146 and 1148
 * become 1153.1 and 1155.1. The scale stays as the first move left it.
 */
function joinRowAndRise(at: number, by: Motion, [x, y, scale]: Place, rise: Pairing['rise']): Move[] {
  return [
    { at, by, to: { x, y, scale } },
    { at: rise.at, by: RISE, to: { x: x + (rise.drift ?? 0), y: y - RISE_DISTANCE } },
  ];
}

function fromGrid(name: IconName, lastFrame: number, moves: Move[]): Instance {
  const [x, y] = ICON_GRID[name];
  // The grid's positions count from the laptop's origin. Adding them to LAPTOP_PLACE is right only
  // while the laptop stands there at full scale, from frame 149 to 189, and the hand-over at 179
  // lies within that. The icon then waits here until its first move begins.
  const place = { x: LAPTOP_PLACE.x + x, y: LAPTOP_PLACE.y + y, scale: GRID_ICON_SCALE };
  return { symbol: icons[name], ...place, cached: true, shown: [[HAND_OVER, lastFrame]], moves };
}

export const deviceLayers = PAIRINGS.map(({ device: { symbol, at, from, to, by = ARRIVAL }, rise }): Instance => {
  const [x, y, scale] = from;
  // The bitmap is made at the starting scale, the larger of the two, so a device only shrinks from
  // it.
  return { symbol, x, y, scale, cached: true, shown: [[at, LAST_FRAME]], moves: joinRowAndRise(at, by, to, rise) };
});

export const deviceIconLayers: Instance[] = [
  ...PAIRINGS.map(({ icon, rise }) => fromGrid(icon.name, LAST_FRAME, joinRowAndRise(icon.at, LANDING, icon.to, rise))),
  ...FADING_ICONS.map((name) =>
    fromGrid(name, 189, [{ at: HAND_OVER, by: easeOut(10), to: { scale: 0.3, alpha: 0 } }]),
  ),
];
