/*
 * Checks the geometry of a popover with plain numbers: where it goes, how large it may be and
 * where its arrow sits. `place` completes a request with defaults and writes the outcome as one
 * string, in which the arrow is measured from the popover's own corner. A direction says where the
 * arrow points, so UP means that the popover hangs below its anchor.
 */
import { hasRoom, insetBox, type PlacementRequest, PopoverPlacer } from 'qv/ui/popoverClasses/placement';
import { planDimension, resolveLimits } from 'qv/ui/popoverClasses/sizing';
import { expect, test } from 'vitest';

const WINDOW = { width: 1000, height: 800 };
/**
 * Reaches from 5 to 995 across and from 5 to 795 down, so 990 × 790 can be used.
 */
const ROOM = insetBox(0, 0, WINDOW, 5);
/**
 * One bit for each direction, so that several can be joined with |.
 */
const [UP, DOWN, LEFT, RIGHT] = [1, 2, 4, 8];
const around = (x: number, y: number) => insetBox(x - 10, y - 10, { width: 20, height: 20 });

/**
 * A placer keeps state between calls, so a test gets a new one unless it hands in its own.
 */
function place(request: Partial<PlacementRequest>, placer = new PopoverPlacer()) {
  const { left, top, width, height, arrow } = placer.place({
    container: ROOM,
    anchor: around(500, 700),
    size: { width: 300, height: 200 },
    directions: UP,
    arrowSize: (name) => (name === 'up' || name === 'down' ? { width: 30, height: 17 } : { width: 15, height: 28 }),
    ...request,
  });
  return `${width}x${height} at ${left},${top}; ${arrow.name} at ${arrow.left},${arrow.top}`;
}

// In 'shifts', centring on 100 would put the left edge at 100 - 150 = -50. It stops at 5, and the
// arrow moves to 100 - 5 - 15 = 80 to stay on the anchor. In 'shrinks', only 795 - 716 = 79 of the
// 200 are left.
test.each<[string, Partial<PlacementRequest>, string]>([
  ['hangs below', { anchor: around(500, 100) }, '300x200 at 350,116; up at 135,-17'],
  ['shifts', { anchor: around(100, 100) }, '300x200 at 5,116; up at 80,-17'],
  ['flips', { directions: UP | DOWN }, '300x200 at 350,483; down at 135,199'],
  ['shrinks', {}, '300x79 at 350,716; up at 135,-17'],
  ['shrinks from the top', { anchor: around(900, 100), directions: DOWN }, '300x78 at 695,5; down at 190,77'],
  ['prefers up on a tie', { anchor: around(500, 400), directions: UP | LEFT }, '300x200 at 350,416; up at 135,-17'],
  ['avoids a shift', { anchor: around(50, 400), directions: UP | LEFT }, '300x200 at 65,300; left at -16,86'],
  ['stands on an edge', { edges: ['top'] }, '300x200 at 350,473; down at 135,199'],
  [
    'takes the first edge with room',
    { anchor: insetBox(900, 300, { width: 80, height: 40 }), edges: ['right', 'left', 'bottom', 'top'] },
    '300x200 at 585,220; right at 299,86',
  ],
  [
    'falls back to what an edge permits',
    { edges: ['bottom'], directions: [DOWN] },
    '300x200 at 350,493; down at 135,199',
  ],
])('a popover %s', (_name, request, expected) => {
  expect(place(request)).toBe(expected);
});

test('after a search over edges a popover no longer shrinks', () => {
  const placer = new PopoverPlacer();
  place({ edges: ['top'] }, placer);
  // A new placer answers this same request by shrinking to 79, as in the table above.
  expect(() => place({}, placer)).toThrow('Cannot determine the arrow direction');
});

test.each([
  { anchor: around(500, 100), edge: 'bottom', direction: UP, fits: true },
  { anchor: around(500, 100), edge: 'top', direction: DOWN, fits: false },
  { anchor: around(500, 100), edge: 'none', direction: RIGHT, fits: true },
  { anchor: around(10, 100), edge: 'left', direction: LEFT, fits: false },
] as const)('room from the edge $edge in direction $direction: $fits', ({ anchor, edge, direction, fits }) => {
  expect(hasRoom(anchor, edge, direction, { width: 300, height: 200 }, WINDOW, ROOM)).toBe(fits);
});

// Percentages refer to the 990 of the room, so 20% gives 198. An assigned maximum of 200 pulls the
// minimum down with it, and a minimum of 1200 is cut to 990.
test.each([
  { minWidth: 'auto', assigned: {}, width: { min: 380, max: 990 } },
  { minWidth: '20%', assigned: {}, width: { min: 198, max: 990 } },
  { minWidth: 'auto', assigned: { maxWidth: 200 }, width: { min: 200, max: 200 } },
  { minWidth: '0px', assigned: { minWidth: 1200 }, width: { min: 990, max: 990 } },
])('a min-width of $minWidth with $assigned gives the limits $width', ({ minWidth, assigned, width }) => {
  const style = { minWidth, minHeight: 'auto', maxWidth: 'none', maxHeight: 'none' };
  expect(resolveLimits(assigned, style, ROOM, 800).width).toEqual(width);
});

test('a modal popover takes a percentage as a share of the room', () => {
  const request = { modal: true, explicit: '80%', current: 0, available: 990, limits: { min: 0, max: 990 } };
  // 0.8 × 990 = 792; the current size of 0 plays no part.
  expect(planDimension('width', { ...request, rule: 'none' }).fixed).toBe(792);
});
