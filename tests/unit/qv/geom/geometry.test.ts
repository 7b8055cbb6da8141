/*
 * Checks that a rectangle stays consistent when some of its edges and sizes are given and others
 * are changed later. It also pins down that edges are inclusive, and how a point is mapped for
 * each screen orientation.
 */
import { setProperties } from 'platform/set-properties';
import { Point } from 'qv/geom/point';
import { Rectangle } from 'qv/geom/rectangle';
import { expect, test } from 'vitest';

// A new value displaces an older one on the same axis. With left 10 and right 110, a width of 50
// moves the right edge; setting right to 200 then gives a width of 190. With height 30, a bottom
// of 100 puts the top at 70. A margin of 10 grows each side, so 100 by 50 becomes 120 by 70.
test.each([
  { options: { left: 10, top: 20, right: 110, bottom: 70 }, change: {}, box: [10, 20, 100, 50] },
  { options: { right: 100, width: 20 }, change: {}, box: [80, 0, 20, 0] },
  { options: { left: 10, right: 110 }, change: { width: 50 }, box: [10, 0, 50, 0] },
  { options: { left: 10, right: 110 }, change: { width: 50, right: 200 }, box: [10, 0, 190, 0] },
  { options: { height: 30 }, change: { bottom: 100 }, box: [0, 70, 0, 30] },
  { options: { width: 100, height: 50 }, change: { margin: 10 }, box: [-10, -10, 120, 70] },
])('a rectangle of $options given $change is $box', ({ options, change, box }) => {
  const { x, y, width, height } = setProperties(new Rectangle(options), change);
  expect([x, y, width, height]).toEqual(box);
});

test('the edges belong to a rectangle', () => {
  const square = new Rectangle({ width: 10, height: 10 });
  // Touching is enough: the corner itself, a neighbour that begins at x = 10, and the square
  // within itself.
  expect([
    square.contains(10, 10),
    square.intersects(square.offsets(10, 0)),
    square.containsRectangle(square),
  ]).not.toContain(false);
  expect([
    square.contains(11, 5),
    square.intersects(square.offsets(0, 11)),
    square.containsRectangle(square.offsets(1, 0)),
  ]).not.toContain(true);
});

// Mirrored coordinates count from the last pixel: 200 - 1 - 50 = 149 and 100 - 1 - 25 = 74.
test.each([
  ['portrait', 25, 50],
  ['portraitUpsideDown', 25, 149],
  ['landscapeLeft', 24, 149],
  ['landscapeRight', 74, 49],
])('a point turns to %s', (orientation, x, y) => {
  const point = new Point(25, 50);
  point.orient(orientation, new Rectangle({ width: 100, height: 200 }));
  expect(point).toEqual(new Point(x, y));
});
