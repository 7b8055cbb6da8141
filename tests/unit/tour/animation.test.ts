/*
 * Checks the tour's timeline at chosen frames. Most tests read display lists, which tell where an
 * instance stands, how far its own timeline has run and what covers it, without painting. The last
 * three paint, so that pixels and bitmaps can be compared. Frame numbers are those of the stage,
 * except where the laptop's animation is passed as the parent and its own frames count.
 */
import { range, uniq } from 'es-toolkit';
import { orlanibarsanim } from 'tour/art/app-icon';
import { buttonact01, buttonact02, sliderStops } from 'tour/art/controls';
import * as sources from 'tour/art/data-sources';
import * as devices from 'tour/art/devices';
import { laptopAnim } from 'tour/art/laptop-animation';
import { laptopwithview } from 'tour/art/laptops';
import { icons } from 'tour/art/view-icons';
import { lib } from 'tour/lib';
import { displayList, type Placement } from 'tour/runtime/display-list';
import { MovieClip } from 'tour/runtime/movie-clip';
import { contextOf, paintSymbol } from 'tour/runtime/painter';
import { Stage } from 'tour/runtime/stage';
import type { TourSymbol } from 'tour/runtime/symbol';
import { stopStartFrames } from 'tour/settings';
import { expect, test, vi } from 'vitest';

const tour = lib.tabletSquareTourcrossPlatform;
const ICONS = Object.values(icons);

/** The instances of some symbols that are on the stage in a frame, from back to front. */
function shown(frame: number, symbols: TourSymbol[], parent = tour): Placement[] {
  // Entries without a pose are skipped before their instance is read. The order of the display
  // list is kept, so the last item is the frontmost of the chosen symbols.
  return displayList(parent, frame).flatMap((it) => ('pose' in it && symbols.includes(it.instance.symbol) ? it : []));
}

const distance = (a: { x: number; y: number }, b: { x: number; y: number }) => Math.hypot(a.x - b.x, a.y - b.y);

function createCanvas(width: number, height: number): HTMLCanvasElement {
  return Object.assign(document.createElement('canvas'), { width, height });
}

/**
 * The player hands out the same canvas for each frame, so its pixels have to be read before the
 * next call.
 */
function createPlayer(): (frame: number) => HTMLCanvasElement {
  const canvas = createCanvas(lib.properties.width, lib.properties.height);
  const clip = new MovieClip(tour);
  const stage = new Stage(canvas, clip, lib.properties.color);
  return (frame) => {
    clip.gotoAndStop(frame);
    stage.update();
    return canvas;
  };
}

test('each page has one more dot filled', () => {
  const filled = (frame: number) => shown(frame, [sliderStops]).filter((dot) => dot.frame === 1).length;
  expect(stopStartFrames.map(filled)).toEqual([1, 2, 3, 4, 5, 6]);
  expect([58, 59, 298].map(filled)).toEqual([1, 2, 5]);
});

test('ten data sources fly in to a ring, and then vanish behind the app icon', () => {
  const logos = Object.values(sources);
  const hub = { x: 768, y: 848 };
  // Frame 78 has eleven logos from ten symbols, because the cloud is then on the stage twice.
  expect([0, 5, 9, 78, 79, 89].map((frame) => shown(frame, logos).length)).toEqual([2, 5, 10, 11, 1, 0]);

  const ring = shown(59, logos);
  expect(uniq(ring.map(({ instance }) => instance.symbol))).toHaveLength(10);
  for (const { pose } of ring) {
    expect(pose.alpha).toBe(1);
    expect(Math.abs(distance(pose, hub) - 460)).toBeLessThan(40);
  }
  expect(shown(78, logos).filter(({ pose }) => distance(pose, hub) < 10)).toHaveLength(9);
});

test('the cloud swings in front of the app icon and returns behind it, without a jump', () => {
  const inFront = (frame: number) =>
    shown(frame, [orlanibarsanim, sources.logoiCloud]).at(-1)?.instance.symbol === sources.logoiCloud;
  expect([58, 59, 78, 79].map(inFront)).toEqual([false, true, true, false]);

  const poses = (frame: number) => shown(frame, [sources.logoiCloud]).map(({ pose }) => pose);
  expect(poses(59)).toEqual(poses(58));
  expect(poses(73)[0].y).toBeCloseTo(993);
  // Both clouds of frame 78 share one pose, so the front one can go in frame 79 without a visible
  // jump.
  expect(poses(78)[0]).toEqual(poses(78)[1]);
});

// The bars are the logo's own frames, one for each instance on the stage. From 84 to 89 two
// instances overlap, one going from 15 to 20 while the other starts over and goes from 0 to 5; at
// 90 the second is alone.
test.each([
  { frame: 78, bars: [10] },
  { frame: 84, bars: [15, 0] },
  { frame: 89, bars: [20, 5] },
  { frame: 90, bars: [6] },
  { frame: 113, bars: [10] },
  { frame: 114, bars: [] },
])('the logo is wiped out and drawn again: frame $frame shows its frames $bars', ({ frame, bars }) => {
  expect(shown(frame, [orlanibarsanim]).map((logo) => logo.frame)).toEqual(bars);
});

test('eleven icons fan into rows of four, three and four, and then leave', () => {
  const grid = shown(119, ICONS);
  expect(uniq(grid.map(({ instance }) => instance.symbol))).toHaveLength(11);
  const inRow = (y: number) => grid.filter(({ pose }) => pose.y === y && pose.alpha === 1 && pose.scale === 1).length;
  expect([572.7, 848.2, 1123.7].map(inRow)).toEqual([4, 3, 4]);
  expect(shown(146, ICONS)).toEqual([]);
});

test('the laptop plays its frames in order, and hands its icons to the stage where they stand', () => {
  // The laptop trails the stage by 150 frames up to 188, which gives 38. By 230 it trails by 185
  // instead, so it has paused in between, at 39. From 239 it holds frame 54.
  const frames = [149, 150, 178, 179, 188, 200, 230, 239, 279].map((frame) => shown(frame, [laptopAnim])[0].frame);
  expect(frames).toEqual([0, 0, 28, 29, 38, 39, 45, 54, 54]);

  const [{ pose: laptop }] = shown(178, [laptopAnim]);
  expect([shown(178, ICONS), shown(29, ICONS, laptopAnim)]).toEqual([[], []]);
  for (const icon of ICONS) {
    const [{ pose }] = shown(28, [icon], laptopAnim);
    // Stage frame 178 is the laptop's frame 28, the last with icons inside; one frame later they
    // are on the stage itself. Adding the laptop's position to theirs must give the same place, or
    // the icons would jump.
    expect(shown(179, [icon])[0].pose).toEqual({ ...pose, x: laptop.x + pose.x, y: laptop.y + pose.y });
  }
});

test('the app icon grows on the laptop with an overshoot', () => {
  const scales = [39, 49, 54].map((frame) => shown(frame, [orlanibarsanim], laptopAnim)[0].pose.scale);
  // At 2.92 the icon is about 5% larger than the 2.78 it settles at.
  expect(scales).toEqual([expect.closeTo(0.278), expect.closeTo(2.92), 2.78]);
});

test('seven icons land, one on each device, and stay there while the devices rise', () => {
  const row = [...Object.values(devices), laptopwithview];
  for (const frame of range(239, 300)) {
    const landed = shown(frame, ICONS);
    const carried = shown(frame, row).map(({ pose }) => landed.filter((it) => distance(it.pose, pose) < 7).length);
    expect(carried).toEqual([1, 1, 1, 1, 1, 1, 1]);
    expect(landed).toHaveLength(7);
  }
  expect(shown(299, [...row, buttonact01, buttonact02]).map(({ pose }) => Math.round(pose.y))).toEqual([
    1112, 931, 440, 474, 428, 540, 494, 477, 532,
  ]);
});

test('a frame has the same pixels however it is reached, and the end is the last frame', () => {
  const show = createPlayer();
  const picture = (frame: number) => show(frame).toDataURL();
  const forwards = [60, 87, 170, 299].map(picture);
  expect(uniq(forwards)).toHaveLength(4);
  // Frame 300 lies past the end and must give the picture of 299. Comparing to booleans keeps
  // whole data URLs out of a failure's report.
  const backwards = [300, 170, 87, 60].map(picture).reverse();
  expect(backwards.map((it, index) => it === forwards[index])).toEqual([true, true, true, true]);
});

test('no bitmap is made a second time', () => {
  const show = createPlayer();
  const showPages = () => stopStartFrames.map(show);
  // The first round makes the bitmaps; the spy has to come after it to count only what the second
  // creates.
  showPages();
  const createElement = vi.spyOn(document, 'createElement');
  showPages();
  expect(createElement).not.toHaveBeenCalled();
});

test('no cached drawing is cut off by its bitmap', () => {
  const cachedIn = ({ layers }: TourSymbol): TourSymbol[] =>
    layers.flatMap((it) => ('symbol' in it ? [...(it.cached ? [it.symbol] : []), ...cachedIn(it.symbol)] : []));
  const [margin, around] = [2, 40];

  // Each symbol is painted with 40 units of free room around its bounds. Then the bounds and a
  // margin of 2 are cleared, so ink that is left lies where a bitmap would cut it off. For bounds
  // of 100 by 50 the canvas is 180 by 130.
  const cutOff = uniq(cachedIn(tour)).filter((symbol) => {
    const [x, y, width, height] = symbol.nominalBounds;
    const canvas = createCanvas(width + 2 * around, height + 2 * around);
    const context = contextOf(canvas);
    context.translate(around - x, around - y);
    paintSymbol(context, symbol, 0, false);
    context.clearRect(x - margin, y - margin, width + 2 * margin, height + 2 * margin);
    return context.getImageData(0, 0, canvas.width, canvas.height).data.some((channel) => channel > 0);
  });
  expect(cutOff.map((symbol) => symbol.nominalBounds)).toEqual([]);
});
