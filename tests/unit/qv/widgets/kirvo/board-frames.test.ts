/*
 * Computes the frames of the board for given window sizes and compares the parts that matter for
 * tablet, low window and phone, then checks how a dragged list picks its resting place.
 */
import { boardFrames } from 'qv/widgets/kirvo/board/board-frames';
import { nearestSnapIndex } from 'qv/widgets/kirvo/board/list-sheet';
import { expect, test } from 'vitest';

/**
 * Derives the device flags from the size alone: a shorter side under 415 makes a phone, and a
 * square window counts as upright.
 */
const framesFor = (width: number, height: number, indicatorCount = 14) =>
  boardFrames({ width, height, indicatorCount, isPhone: Math.min(width, height) < 415, isLandscape: width > height });

test('a wide tablet has the chart over the list, and tiles only for several indicators', () => {
  expect(framesFor(1280, 800)).toMatchObject({
    label: { height: 96 },
    chart: { height: 376 },
    list: { top: 496 },
    tile: { width: 256, height: 90 },
  });
  expect(framesFor(1280, 800, 1)).toMatchObject({ tiles: undefined, chart: { width: 1267.2 } });
});

test('in a low window the chart gives way to the list', () => {
  expect(framesFor(900, 420)).toMatchObject({ list: { height: 160 }, chart: { height: expect.closeTo(189.6) } });
});

test('a phone lets the list down only where enough of it stays', () => {
  expect(framesFor(375, 667).snapPoints).toEqual([273.35, 385.35, 485.35].map((top) => expect.closeTo(top)));
  expect(framesFor(375, 600).snapPoints).toHaveLength(2);
});

test('halfway between two snap points, the list goes to the upper', () => {
  // 150 is 50 away from both 100 and 200 and goes to index 0, 151 goes to 1, and 900 stays at the
  // last.
  expect([150, 151, 900].map((top) => nearestSnapIndex([100, 200, 300], top))).toEqual([0, 1, 2]);
});
