/*
 * Sends pointer input to a mounted renderer and checks which scene objects receive which events.
 * The first tests move a simulated hand, the later ones dispatch DOM events themselves or press
 * through ScenePointer. square puts a box into the scene and collects its events under both mouse
 * and touch names, so an event that arrives twice, once of each kind, is noticed.
 */
import type { Container } from 'pixi.js-legacy';
import type { ScenePointerEvent } from 'platform/scene/scene-pointer-event';
import { setProperties } from 'platform/set-properties';
import { PixiContainer } from 'qv/display/pixi-container';
import { POINTER_KINDS, useHand } from 'support/gestures';
import { mountRenderer, ScenePointer } from 'support/scene';
import { describe, expect, test, vi } from 'vitest';

const NAMES = {
  mouse: { down: 'mousedown', move: 'mousemove', up: 'mouseup', outside: 'mouseupoutside', tap: 'click' },
  touch: { down: 'touchstart', move: 'touchmove', up: 'touchend', outside: 'touchendoutside', tap: 'tap' },
};
const ALL_TYPES = Object.values(NAMES).flatMap(Object.values);

/** An interactive square of 100 px that records what it receives. */
function square(parent: Container, x: number, y: number) {
  const box = parent.addChild(setProperties(new PixiContainer(), { x, y, width: 100, height: 100, interactive: true }));
  const events: ScenePointerEvent[] = [];
  for (const type of ALL_TYPES) box.on(type, (event: ScenePointerEvent) => events.push(event));
  const types = () => events.map(({ type }) => type).filter((type) => !type.endsWith('move'));
  return { box, events, types };
}

describe.each(POINTER_KINDS)('by %s', (kind) => {
  const { down, move, up, outside, tap } = NAMES[kind];

  test('a tap arrives once, at its place', async () => {
    const hand = useHand(kind);
    const renderer = mountRenderer();
    const { box, events, types } = square(renderer.stage, 20, 30);
    const pageClick = new Promise((resolve) => renderer.view.addEventListener('click', resolve));
    await hand.tap({ x: 50, y: 70 });
    // The page's click comes last, so by then an echo of the touch as mouse events would have been
    // recorded.
    await pageClick;
    expect(types()).toEqual([down, up, tap]);
    // With the box at 20, 30, the press at 50, 70 lies at 30, 40 within it; a precision of -1
    // allows a difference of less than 5.
    expect(events[0].getLocalPosition(box)).toMatchObject({ x: expect.closeTo(30, -1), y: expect.closeTo(40, -1) });
  });

  test('a press is followed beyond the canvas', async () => {
    const hand = useHand(kind);
    const { events, types } = square(mountRenderer(100, 100).stage, 0, 0);
    await hand.drag({ x: 50, y: 50 }, { x: 120 });
    await expect.poll(types).toEqual([down, outside]);
    // The drag goes from 50 by 120 to 170, well past the canvas width of 100.
    expect(events.findLast(({ type }) => type === move)?.data.global.x).toBeGreaterThan(160);
  });

  test('the moves of a press share one event and read no layout; the press keeps its place', async () => {
    const hand = useHand(kind);
    const { stage, view } = mountRenderer();
    const { box, events, types } = square(stage, 0, 0);
    const measure = vi.spyOn(view, 'getBoundingClientRect');
    // Forgets the measuring done up to the press, so that only what follows is counted.
    box.once(down, () => measure.mockClear());
    await hand.drag({ x: 20, y: 50 }, { x: 60 });
    await expect.poll(types).toContain(up);

    const [press, ...moves] = events.slice(
      events.findIndex(({ type }) => type === down),
      events.findIndex(({ type }) => type === up),
    );
    expect(moves.length).toBeGreaterThan(1);
    expect(new Set(moves).size).toBe(1);
    // Because the moves are one object, the first shows the last place too, 20 + 60 = 80; a
    // handler that needs an earlier place has to copy it. The press is an object of its own.
    expect([press.global.x, moves[0].global.x]).toEqual([expect.closeTo(20, -1), expect.closeTo(80, -1)]);
    // For the release, and for a touch's echo as mouse events.
    expect(measure.mock.calls.length).toBeLessThan(Math.min(moves.length, 3));
  });
});

test('mouse events made by a script count like real ones', () => {
  const renderer = mountRenderer();
  const { types } = square(renderer.stage, 0, 0);
  for (const type of ['mousemove', 'mousedown', 'mouseup']) {
    renderer.view.dispatchEvent(new MouseEvent(type, { bubbles: true, clientX: 10, clientY: 10 }));
  }
  expect(types()).toEqual(['mousedown', 'mouseup', 'click']);
});

test('what appears under a resting mouse learns of it from the wheel, before the window hears that', () => {
  const { stage, view } = mountRenderer();
  // The mouse comes to rest before the square exists, so no further move tells the square about
  // it.
  view.dispatchEvent(new MouseEvent('mousemove', { clientX: 10, clientY: 10 }));
  const { box } = square(stage, 0, 0);
  const heard: string[] = [];
  box.on('mouseover', () => heard.push('mouseover'));
  window.addEventListener('wheel', () => heard.push('wheel'), { once: true });
  view.dispatchEvent(new WheelEvent('wheel', { bubbles: true, clientX: 10, clientY: 10, deltaY: 100 }));
  expect(heard).toEqual(['mouseover', 'wheel']);
});

test('a cancelled touch ends without a tap', () => {
  const { stage, view } = mountRenderer();
  const { types } = square(stage, 0, 0);
  const changedTouches = [new Touch({ identifier: 3, target: view, clientX: 10, clientY: 10 })];
  for (const type of ['touchstart', 'touchcancel', 'touchend']) {
    view.dispatchEvent(new TouchEvent(type, { bubbles: true, changedTouches }));
  }
  // The cancelling counts as a release outside, and the touchend after it adds nothing.
  expect(types()).toEqual(['touchstart', 'touchendoutside']);
});

test('the topmost interactive object and its ancestors get the press; what is passive or hidden is passed through', () => {
  const renderer = mountRenderer();
  const parent = square(renderer.stage, 0, 0);
  const [covered, top, passive, hidden] = Array.from({ length: 4 }, () => square(parent.box, 150, 0));
  passive.box.interactive = false;
  hidden.box.visible = false;
  // Later children lie above earlier ones, so the press passes the hidden and the passive square
  // before it meets top. The parent's own square reaches from 0 to 100, so it gets the press at
  // 160 as an ancestor.
  new ScenePointer(renderer).press(160, 10);
  expect([parent, covered, top, passive, hidden].map(({ events }) => events.length)).toEqual([1, 0, 1, 0, 0]);
});
