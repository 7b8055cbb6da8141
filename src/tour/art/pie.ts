// The pie that is built on the laptop's screen, in the units of the laptop's animation.
import { range } from 'es-toolkit';
import { ACCENT } from 'tour/art/app-icon';
import { arc, disc, polar, polyline, sector } from 'tour/art/paths';
import type { Point, Shape } from 'tour/runtime/symbol';

const CENTER: Point = [-255.3, -68.3];
const RADIUS = 141.5;
const TRACING_FRAMES = 11;

/** The directions of the four radii. */
const UPPER_RIGHT = -18.5;
const LOWER_RIGHT = 68.7;
const LOWER_LEFT = 159.5;
const UPPER_LEFT = 198.7;

/** The right, the top and the left slice. */
const TINTED_SLICES = [
  sector(CENTER, RADIUS, UPPER_RIGHT, LOWER_RIGHT),
  sector(CENTER, RADIUS, UPPER_LEFT, UPPER_RIGHT + 360),
  sector(CENTER, RADIUS, LOWER_LEFT, UPPER_LEFT),
];

const outline = (...paths: string[]): Shape => ({ path: paths.join(''), stroke: { color: ACCENT, width: 4 } });

/** A part of a radius, between two shares of its length. */
const spoke = (angle: number, from = 0, to = 1) =>
  polyline(polar(CENTER, from * RADIUS, angle), polar(CENTER, to * RADIUS, angle));

const tints = (...alphas: number[]): Shape[] =>
  alphas.map((alpha, index) => ({ path: TINTED_SLICES[index], fill: `rgba(3,128,194,${alpha})` }));

const CIRCLE = disc(CENTER, RADIUS);
const SPOKES = [UPPER_LEFT, UPPER_RIGHT, LOWER_RIGHT, LOWER_LEFT].map((angle) => spoke(angle));
const DIVIDED = outline(CIRCLE, ...SPOKES);
const FULL_TINTS = tints(0.502, 0.302, 0.2);

const traced = (frame: number) => outline(arc(CENTER, RADIUS, UPPER_LEFT, UPPER_LEFT - (360 * frame) / TRACING_FRAMES));

function withSlicePulled(distance: number): Shape[] {
  const tip = polar(CENTER, distance, (LOWER_RIGHT + LOWER_LEFT) / 2);
  return [
    { path: spoke(LOWER_RIGHT), stroke: { color: 'rgba(235,45,82,0.502)', width: 1.4 } },
    ...FULL_TINTS,
    outline(...TINTED_SLICES, sector(tip, RADIUS, LOWER_RIGHT, LOWER_LEFT)),
  ];
}

export const FINISHED_PIE = withSlicePulled(18);

/** By frame: the circle is traced, divided and tinted, and a slice is pulled out. */
export const PIE_STATES: Record<number, Shape[]> = {
  ...Object.fromEntries(range(1, TRACING_FRAMES).map((frame) => [frame, [traced(frame)]])),
  11: [outline(CIRCLE)],
  12: [outline(CIRCLE, spoke(UPPER_LEFT, 0.5))],
  13: [outline(CIRCLE, SPOKES[0])],
  14: [outline(CIRCLE, SPOKES[0], spoke(UPPER_RIGHT, 0, 0.5))],
  15: [outline(CIRCLE, ...SPOKES.slice(0, 2))],
  16: [outline(CIRCLE, ...SPOKES.slice(0, 2), spoke(LOWER_RIGHT, 0, 0.5))],
  17: [outline(CIRCLE, ...SPOKES.slice(0, 3))],
  18: [outline(CIRCLE, ...SPOKES.slice(0, 3), spoke(LOWER_LEFT, 0, 0.5))],
  19: [DIVIDED],
  21: [...tints(0.102), DIVIDED],
  22: [...tints(0.2, 0.102), DIVIDED],
  23: [...tints(0.302, 0.2, 0.102), DIVIDED],
  24: [...FULL_TINTS, DIVIDED],
  26: withSlicePulled(11),
  27: withSlicePulled(15),
  28: FINISHED_PIE,
  30: [],
};
