/*
 * Plays a short scene on a laptop's screen: icons and a caption rise into place beside a pie that
 * builds up, and then the app icon takes over. The parts are layers on one timeline, each with its
 * own range of frames and moves, so a change to one range has to be matched in its neighbours. For
 * the exit, the pie and its caption are swapped for a single picture of both, which shrinks and
 * fades as one. The grid of icon places and their scale are exported as well.
 */
import { ACCENT, iconAppBG, orlanibarsanim, WHOLE_LOGO } from 'tour/art/app-icon';
import { laptop } from 'tour/art/laptops';
import { FINISHED_PIE, PIE_STATES } from 'tour/art/pie';
import { type IconName, icons } from 'tour/art/view-icons';
import { words } from 'tour/art/words';
import { baked, easeOut, linear } from 'tour/runtime/motion';
import type { Instance, Point, TourSymbol } from 'tour/runtime/symbol';

const ICON_RISE = baked([
  0, 0.006, 0.026, 0.063, 0.123, 0.212, 0.333, 0.481, 0.635, 0.766, 0.864, 0.93, 0.972, 0.993, 1,
]);
const CAPTION_RISE = baked([
  0, 0.006, 0.026, 0.065, 0.131, 0.238, 0.393, 0.573, 0.726, 0.834, 0.906, 0.953, 0.981, 0.996, 1,
]);
/**
 * Eleven values make ten steps, which carry the growth from frame 39 to 49, where the settling
 * move begins.
 */
const APP_ICON_GROWTH = baked([0, 0.284, 0.478, 0.623, 0.734, 0.821, 0.887, 0.937, 0.972, 0.993, 1]);

/**
 * Three columns and four rows give twelve places for eleven icons. The bottom right one stays
 * empty.
 */
const COLUMNS = [106.3, 269.4, 415.5];
const ROWS = [-190.6, -58.3, 76.6, 211.2];
const ICON_LIFT = 31;
export const GRID_ICON_SCALE = 0.5;

/** Where each icon stands on the screen, in the order in which they arrive. */
export const ICON_GRID = {
  iconViewZolta: [COLUMNS[0], ROWS[3]],
  iconViewTessim: [COLUMNS[1], ROWS[3]],
  iconViewKirvo: [COLUMNS[2], ROWS[2]],
  iconViewGravo: [COLUMNS[1], ROWS[2]],
  iconViewStravel: [COLUMNS[0], ROWS[2]],
  iconViewQuento: [COLUMNS[2], ROWS[1]],
  iconViewDorvan: [COLUMNS[1], ROWS[1]],
  iconViewMarlix: [COLUMNS[0], ROWS[1]],
  iconViewRoven: [COLUMNS[2], ROWS[0]],
  iconViewVesk: [COLUMNS[1], ROWS[0]],
  iconView_novar: [COLUMNS[0], ROWS[0]],
} satisfies Record<IconName, Point>;

/**
 * An icon's index is also the frame in which it starts, so the order of the keys in ICON_GRID sets
 * the timing. The eleventh starts at frame 10 and needs 14 steps, so it stands still from 24 on.
 */
const risingIcons = (Object.keys(ICON_GRID) as IconName[]).map((name, at): Instance => {
  const [x, y] = ICON_GRID[name];
  // Starts transparent and 31 below its place: the first icon rises from 242.2 to 211.2.
  return {
    symbol: icons[name],
    x,
    y: y + ICON_LIFT,
    scale: GRID_ICON_SCALE,
    alpha: 0,
    cached: true,
    shown: [[at, 28]],
    moves: [{ at, by: ICON_RISE, to: { y, alpha: 1 } }],
  };
});

const laptopcreate: TourSymbol = {
  nominalBounds: [-123.1, -26.1, 246.2, 52.4],
  layers: words('caption', ACCENT),
};

/**
 * Where the moving caption comes to rest and where the outro picture holds its copy. They must
 * agree, or the caption would jump when the picture takes over at frame 30.
 */
const CAPTION_PLACE = { x: -257.1, y: 196.4 };
/**
 * The middle of the outro picture's bounds. Used both as its position and as its registration
 * point, it leaves the picture in place at full size and makes it shrink towards its own middle.
 */
const OUTRO_MIDDLE = { x: -255.3, y: 5.3 };

/** The finished pie and its caption as one picture, to be shrunk away. */
const createOutro: TourSymbol = {
  nominalBounds: [-398.9, -211.9, 287.2, 434.5],
  layers: [...FINISHED_PIE, { symbol: laptopcreate, ...CAPTION_PLACE, cached: true }],
};

/** One part of the app icon, which grows a little past its size and settles. */
function growing(symbol: TourSymbol, size: number): Instance {
  // A size of 1.39 starts at 0.139, peaks at about 1.46 in frame 49 and settles at 1.39 in frame
  // 54. Square and logo both come from here, so they grow in step.
  return {
    symbol,
    x: -1.3,
    y: -1.5,
    scale: 0.1 * size,
    alpha: 0,
    shown: [[39, 54]],
    moves: [
      { at: 39, by: APP_ICON_GROWTH, to: { scale: 1.05 * size, alpha: 1 } },
      { at: 49, by: linear(5), to: { scale: size } },
    ],
  };
}

/** A view is built on a laptop's screen (frames 0 to 29), clears (to 39), and gives way to the app icon (to 54). */
export const laptopAnim: TourSymbol = {
  nominalBounds: [-669.9, -384.8, 1339, 769.4],
  duration: 55,
  layers: [
    { symbol: laptop, y: -7.2, cached: true },
    ...risingIcons,
    { states: PIE_STATES },
    {
      symbol: createOutro,
      ...OUTRO_MIDDLE,
      regX: OUTRO_MIDDLE.x,
      regY: OUTRO_MIDDLE.y,
      shown: [[30, 39]],
      moves: [{ at: 30, by: easeOut(9), to: { scale: 0.6, alpha: 0 } }],
    },
    {
      symbol: laptopcreate,
      x: CAPTION_PLACE.x,
      y: 263,
      scale: 0.75,
      alpha: 0,
      cached: true,
      shown: [[3, 29]],
      moves: [{ at: 3, by: CAPTION_RISE, to: { y: CAPTION_PLACE.y, scale: 1, alpha: 1 } }],
    },
    { ...growing(iconAppBG, 1.39), cached: true },
    { ...growing(orlanibarsanim, 2.78), playback: { 0: { mode: 'single', startPosition: WHOLE_LOGO } } },
  ],
};
