/*
 * Plays scripted touches to the drag, fling and tap detectors and records what they report. `play`
 * moves the fake clock and the events' time stamps together, so delays inside a detector expire
 * between two events just as they would for a real finger. Each script gives the fingers that are
 * down after the event, from which the changed touches are worked out. Detectors are destroyed and
 * the element is removed after each test, so that no listener carries over.
 */
import { ActivateGestureDetector } from 'qv/gestures/activate-gesture-detector';
import { DragGestureDetector } from 'qv/gestures/drag-gesture-detector';
import { FlingGestureDetector } from 'qv/gestures/fling-gesture-detector';
import { afterEach, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';

/** An event's type, its time in milliseconds, and the x of each finger that is down after it. */
type Step = [type: 'start' | 'move' | 'end' | 'cancel', time: number, ...fingers: number[]];

let element: HTMLElement;

beforeEach(() => {
  vi.useFakeTimers();
  element = document.body.appendChild(document.createElement('div'));
});

afterEach(() => {
  vi.useRealTimers();
  element.remove();
});

/** Scripted touches, for exact times and several fingers. */
function play(steps: Step[], target = element): TouchEvent[] {
  let previous: Touch[] = [];
  let now = 0;
  return steps.map(([type, time, ...fingers]) => {
    // Timers that are due before this event must fire before it is dispatched.
    vi.advanceTimersByTime(time - now);
    now = time;
    // A finger is identified by its place in the list, so lifting one takes away the last, and the
    // first keeps its identity.
    const touches = fingers.map((clientX, identifier) => new Touch({ identifier, target, clientX, clientY: 0 }));
    // With fewer fingers than before, the lifted ones have changed. Otherwise all that are down
    // are reported, including those that did not move.
    const changedTouches = touches.length < previous.length ? previous.slice(touches.length) : touches;
    const event = new TouchEvent(`touch${type}`, { bubbles: true, cancelable: true, touches, changedTouches });
    // `timeStamp` is a read-only getter on the prototype, so an own property has to cover it to
    // give an exact time.
    target.dispatchEvent(Object.defineProperty(event, 'timeStamp', { value: time }));
    previous = touches;
    return event;
  });
}

function keep(detector: { destroy(): void }): void {
  onTestFinished(() => detector.destroy());
}

describe('a drag', () => {
  function record(): number[][] {
    const steps: number[][] = [];
    keep(
      new DragGestureDetector(element, (drag) =>
        steps.push([drag.get_startX(), drag.get_previousX(), drag.get_endX()]),
      ),
    );
    return steps;
  }

  test('all its steps come in one event, with one record for the finger', () => {
    const seen = new Set<unknown>();
    const detector = new DragGestureDetector(element, (event) =>
      seen.add(event).add(event.touchList.get(event.touchListMap[0])),
    );
    onTestFinished(() => detector.destroy());
    play([['start', 0, 10], ...[20, 30, 40].map((x): Step => ['move', x, x])]);
    expect(seen.size).toBe(2);
  });

  test('begins beyond the smudge radius, pauses under a second finger and ends with a cancel', () => {
    const steps = record();
    play([
      ['start', 0, 10],
      ['move', 10, 11],
      ['move', 20, 15],
      ['move', 30, 10],
      ['start', 40, 10, 90],
      ['move', 50, 30, 90],
      ['cancel', 60],
      ['move', 70, 99],
    ]);
    // The move to 11 is too small to begin a drag but still counts as the previous position of the
    // first step. Once begun, the drag may return to 10, inside the radius. Nothing is reported
    // for the move with two fingers or the one after the cancel.
    expect(steps).toEqual([
      [10, 11, 15],
      [10, 15, 10],
    ]);
  });

  test.each(['password', 'number', 'date'])('leaves a %s field to the browser', (type) => {
    const steps = record();
    const field = element.appendChild(Object.assign(document.createElement('input'), { type }));
    const events = play(
      [
        ['start', 0, 10],
        ['move', 10, 50],
        ['end', 20],
      ],
      field,
    );
    expect(steps).toEqual([]);
    // Preventing the default could keep the browser from focusing the field or opening its own
    // picker.
    expect(events.some((event) => event.defaultPrevented)).toBe(false);
  });
});

// Velocity is in pixels per second. A flick of 30 pixels in 20 ms counts as 60 ms, which gives
// 500. Sixty pixels in 40 ms and a pause of 80 ms count as 120 ms, again 500. After 70 pixels in
// 70 ms the same pause is left out, which gives 1000. In the fourth case the early jump to the
// right is too old to count, so the result is negative.
test.each<[string, Step[], number[]]>([
  [
    'a short flick counts as 60 ms',
    [
      ['move', 10, 30],
      ['end', 20],
    ],
    [500],
  ],
  [
    'a short flick and a pause count together',
    [
      ['move', 20, 30],
      ['move', 40, 60],
      ['end', 120],
    ],
    [500],
  ],
  [
    'after a longer motion a brief pause is not counted',
    [
      ['move', 35, 35],
      ['move', 70, 70],
      ['end', 150],
    ],
    [1000],
  ],
  [
    'only the last 120 ms count',
    [
      ['move', 10, 500],
      ['move', 200, 450],
      ['move', 300, 400],
      ['end', 300],
    ],
    [-1000],
  ],
  [
    'a pointer that has come to rest does not fling',
    [
      ['move', 35, 35],
      ['move', 70, 70],
      ['end', 400],
    ],
    [],
  ],
  [
    'a hold does not fling',
    [
      ['move', 10, 1],
      ['move', 320, 50],
      ['move', 330, 90],
      ['end', 340],
    ],
    [],
  ],
  [
    'two fingers do not fling',
    [
      ['start', 5, 0, 9],
      ['move', 10, 50, 59],
      ['end', 20, 50],
      ['end', 25],
    ],
    [],
  ],
  [
    'a cancelled touch does not fling',
    [
      ['move', 10, 30],
      ['cancel', 20],
    ],
    [],
  ],
])('fling: %s', (_, steps, expected) => {
  const velocities: number[] = [];
  keep(new FlingGestureDetector(element, (fling) => velocities.push(Math.round(fling.get_velocityX()))));
  // Each script goes on from one finger put down at x = 0 at time 0.
  play([['start', 0, 0], ...steps]);
  expect(velocities).toEqual(expected);
});

// The script continues a touch at x = 7. A press of 250 ms is too long for a tap, and a drift of
// 21 pixels is too far. In the last case the long press also ends the count begun by the first
// tap, so the tap at 2050 is a new single one and not a second.
test.each<[string, Step[], string[]]>([
  ['one tap', [['end', 50]], ['1 at 7']],
  [
    'two taps',
    [
      ['end', 50],
      ['start', 200, 9],
      ['end', 340],
    ],
    ['2 at 9'],
  ],
  ['a long press', [['end', 250]], []],
  [
    'a finger that drifts',
    [
      ['move', 20, 28],
      ['end', 50],
    ],
    [],
  ],
  [
    'a tap after a tap and a long press',
    [
      ['end', 50],
      ['start', 200, 7],
      ['end', 900],
      ['start', 2000, 8],
      ['end', 2050],
    ],
    ['1 at 8'],
  ],
])('the single- and double-tap detectors share %s', (_, steps, expected) => {
  const heard: string[] = [];
  // Both detectors listen to the same element, so the single-tap one must hold back its report
  // until a second tap can no longer follow.
  for (const taps of [1, 2]) {
    keep(new ActivateGestureDetector(element, (tap) => heard.push(`${taps} at ${tap.get_x()}`), null, false, taps));
  }
  play([['start', 0, 7], ...steps]);
  // The script ends with the last touch. This gives a waiting single tap the time to be reported.
  vi.advanceTimersByTime(250);
  expect(heard).toEqual(expected);
});

test("only the mouse's main button taps", () => {
  const heard: unknown[] = [];
  keep(new ActivateGestureDetector(element, (tap) => heard.push(tap.get_x())));
  for (const button of [2, 1, 0]) {
    for (const type of ['mousedown', 'mouseup']) {
      // The x position equals the button's number, so the recorded value tells which button was
      // taken for a tap.
      element.dispatchEvent(new MouseEvent(type, { bubbles: true, button, clientX: button }));
    }
    // This wait keeps the clicks of different buttons from being joined into a double tap.
    vi.advanceTimersByTime(250);
  }
  expect(heard).toEqual([0]);
});
