/*
 * Feeds a gesture recognizer a press, a series of timed moves and a release, and compares the
 * events it emits. `play` does this on a mocked clock, so delays are exact and a long press needs
 * no real waiting. One test looks at the event types alone, the other at the measurements carried
 * by a drag and its fling.
 */
import { MOUSE_IDENTIFIER, ScenePointerEvent, type ScenePointerType } from 'platform/scene/scene-pointer-event';
import { type GestureRecord, PixiGr } from 'qv/ui/pixi-gr';
import { useFrames } from 'support/frames';
import { expect, test, vi } from 'vitest';

useFrames();

/** Presses at 0, moves to each x after its delay, holds, and releases. */
function play(moves: number[][], holdMs = 0): [string, GestureRecord][] {
  const recognizer = new PixiGr();
  const log: [string, GestureRecord][] = [];
  for (const type of [PixiGr.EVENT_TAP, PixiGr.EVENT_DRAG, PixiGr.EVENT_FLING, PixiGr.EVENT_LONG_PRESS]) {
    // The copy keeps the numbers as they were at this event, even if the recognizer goes on to
    // change the same record.
    recognizer.on(type, (_event, record) => log.push([type, { ...record }]));
  }
  const at = (type: ScenePointerType, x = 0) => new ScenePointerEvent(type, MOUSE_IDENTIFIER, { x, y: 0 });
  recognizer.downEvent(at('touchstart'));
  for (const [delay, x] of moves) {
    vi.advanceTimersByTime(delay);
    recognizer.moveEvent(at('mousemove', x));
  }
  vi.advanceTimersByTime(holdMs);
  recognizer.upEvent(at('mouseup'));
  return log;
}

// Distance and time both matter: 6 px within 60 ms is still a tap, but 3 px after 120 ms is not.
// The move that starts a drag emits no event of its own, so a single move yields just a fling.
test.each([
  { gesture: 'a quick press', moves: [], events: ['tap'] },
  { gesture: 'a held press', moves: [], holdMs: 300, events: ['longPress', 'tap'] },
  {
    gesture: 'a tremble',
    moves: [
      [30, 3],
      [30, 6],
    ],
    events: ['tap'],
  },
  { gesture: 'one far move', moves: [[10, -20]], events: ['fling'] },
  { gesture: 'one late move', moves: [[120, 3]], events: ['fling'] },
  {
    gesture: 'moves after a hold',
    moves: [
      [300, 1],
      [10, 2],
    ],
    events: ['longPress', 'draging', 'fling'],
  },
])('$gesture gives $events', ({ moves, holdMs, events }) => {
  expect(play(moves, holdMs).map(([type]) => type)).toEqual(events);
});

test('a drag counts its moves, and its fling sums up the last four', () => {
  const records = play([20, 30, 50, 80, 120].map((x) => [10, x])).map(([, record]) => record);
  expect(records.map(({ moveCount }) => moveCount)).toEqual([0, 1, 2, 3, 0]);
  // The x values 20, 30, 50, 80, 120 end with steps of 10, 20, 30 and 40. The last step is `ddx`,
  // the four add up to `ddxn` 100 over 40 ms, and `dt` and `dx` span the whole gesture.
  expect(records.at(-1)).toMatchObject({ dt: 50, dx: 120, ddx: 40, ddn: 4, ddxn: 100, ddtn: 40 });
});
