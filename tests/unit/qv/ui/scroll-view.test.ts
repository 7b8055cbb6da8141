/*
 * Checks a scrolling view in its several styles: assigned positions, keys, gestures, and views
 * that are linked. `mount` puts 600 × 1200 of content into 300 × 500, so positions end at 300
 * across and 700 down unless a test brings other content. The clock is faked, and a test has to
 * let time go by before a render, a smooth scroll or a fling shows its result. Some tests compare
 * both the position that the view reports and the place where its content is seen, as the two
 * could drift apart.
 */
import { setProperties } from 'platform/set-properties';
import { PixiView } from 'qv/ui/pixi-view';
import { ScrollView, type ScrollViewOptions } from 'qv/ui/scroll-view';
import { View2 } from 'qv/ui/view2';
import { POINTER_KINDS, useHand } from 'support/gestures';
import { afterEach, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const pass = (milliseconds: number) => vi.advanceTimersByTime(milliseconds);

/** A view of 300 × 500 pixels over content of 600 × 1200. */
function mount(options: ScrollViewOptions = {}, left = 0): ScrollView {
  const content = new View2({ width: 600, height: 1200 });
  const view = new ScrollView({
    scrollStyle: 'ELASTIC',
    width: 300,
    height: 500,
    autoSizeContent: false,
    content,
    ...options,
  });
  view.$el.css({ position: 'fixed', top: 0, left }).appendTo(document.body);
  // Lets the first render happen, so that tests start with the content in place.
  pass(20);
  onTestFinished(() => void view.destroy().$el.remove());
  return view;
}

/** How far the content is seen to be scrolled. */
const shownOffset = (view: ScrollView) => 0 - (view.content?.el?.getBoundingClientRect().top ?? Number.NaN);

function pressKey(init: KeyboardEventInit & { keyCode: number }, target: Element = document.body): void {
  target.dispatchEvent(new KeyboardEvent('keydown', { bubbles: true, ...init }));
}

describe.each(['DEFAULT', 'ELASTIC'] as const)('in the %s style', (scrollStyle) => {
  test('assigned positions are shown at the next render, even if the content changes before it', () => {
    const view = mount({ scrollStyle });
    view.horizontalScrollPosition = 50;
    view.verticalScrollPosition = 900;
    // 900 lies past the old end of 700 but within the new one of 2000 - 500 = 1500. The position
    // must therefore not be cut to the limit before the render.
    Object.assign(view.content ?? {}, { height: 2000 });
    pass(20);
    expect([view.horizontalScrollPosition, view.verticalScrollPosition, shownOffset(view)]).toEqual([50, 900, 900]);
  });

  test('the position outlasts a change of style', () => {
    const view = mount({ scrollStyle, verticalScrollPosition: 200 });
    view.scrollStyle = scrollStyle === 'DEFAULT' ? 'ELASTIC' : 'DEFAULT';
    pass(20);
    expect(shownOffset(view)).toBe(200);
  });

  // An arrow key moves by 88 and a page by the view's height of 500. From 600, page down is
  // stopped by the end at 700, and shift with space goes back to 100.
  test.each([
    { name: 'down', key: { keyCode: 40 }, position: [0, 688] },
    { name: 'page down', key: { keyCode: 34 }, position: [0, 700] },
    { name: 'shift and space', key: { keyCode: 32, shiftKey: true }, position: [0, 100] },
    { name: 'home', key: { keyCode: 36 }, position: [0, 0] },
    { name: 'end', key: { keyCode: 35 }, position: [0, 700] },
    { name: 'command and right', key: { keyCode: 39, metaKey: true }, position: [300, 600] },
  ])('$name scrolls the hovered view to $position', ({ key, position }) => {
    const view = mount({ scrollStyle, verticalScrollPosition: 600 });
    // The key is sent to the body, so hovering alone decides which view it is for.
    view.el.dispatchEvent(new MouseEvent('mouseenter'));
    pressKey(key);
    pass(1000);
    expect([view.horizontalScrollPosition, view.verticalScrollPosition]).toEqual(position);
  });
});

test('keys leave a view alone that the pointer has left, or while the user types', () => {
  const view = mount();
  view.el.dispatchEvent(new MouseEvent('mouseenter'));
  // The pointer is over the view at this moment, so only the field can be the reason to ignore the
  // key.
  pressKey({ keyCode: 32 }, view.el.appendChild(document.createElement('input')));
  view.el.dispatchEvent(new MouseEvent('mouseleave'));
  pressKey({ keyCode: 40 });
  pass(1000);
  expect(view.verticalScrollPosition).toBe(0);
});

test("the browser's own scrolling is announced, and read when asked for", () => {
  const view = mount({ scrollStyle: 'DEFAULT' });
  const scrolled = vi.fn();
  view.on(ScrollView.EVENT_SCROLL, scrolled);
  // Must leave nothing behind that the next render would write, or it would undo the 150 that the
  // browser reached meanwhile.
  view.verticalScrollPosition = 0;
  view.el.scrollTop = 150;
  view.el.dispatchEvent(new Event('scroll'));
  pass(20);
  expect(scrolled).toHaveBeenCalledOnce();
  expect([view.verticalScrollPosition, shownOffset(view)]).toEqual([150, 150]);
});

test('scene-graph content is moved, and its fling reports a finite velocity that ends at 0', async () => {
  const content = setProperties(new PixiView(), { width: 300, height: 5000 });
  const view = mount({ content, needVelocity: true });
  const velocities: number[] = [];
  view.on(ScrollView.EVENT_VELOCITY, (_, _x, y) => velocities.push(y));
  await useHand().fling({ x: 100, y: 400 }, { y: -200 });
  pass(3000);
  expect(view.verticalScrollPosition).toBeGreaterThan(1000);
  expect(content.displayObject.y).toBe(-view.verticalScrollPosition);
  expect(velocities[0]).toBeGreaterThan(1);
  // Velocity is distance over time, so a step of no duration would make it infinite or NaN.
  expect(velocities.every(Number.isFinite)).toBe(true);
  expect(velocities.at(-1)).toBe(0);
});

test.each(POINTER_KINDS)('linked views stay level through a fling and a bounce, by %s', async (kind) => {
  const hand = useHand(kind);
  const [leader, follower] = [mount(), mount({}, 400)];
  leader.link(follower, ScrollView.DIRECTION_VERTICAL);
  await hand.fling({ x: 200, y: 400 }, { x: -20, y: -200 });
  // Looks after each frame, because a follower that lags behind is level again once both have
  // stopped.
  const positions = Array.from({ length: 150 }, () => {
    vi.advanceTimersToNextFrame();
    expect(follower.verticalScrollPosition).toBeCloseTo(leader.verticalScrollPosition, 0);
    return leader.verticalScrollPosition;
  });
  expect(positions.at(-1)).toBe(700);
  // The fling also went 20 pixels sideways, which a vertical link must not pass on.
  expect(follower.horizontalScrollPosition).toBe(0);

  // x = 500 lies over the follower, so this tests the link in the other direction. Past the end a
  // pull counts half: 700 + 100 / 2 = 750.
  await hand.drag({ x: 500, y: 400 }, { y: -100 });
  expect(leader.verticalScrollPosition).toBeCloseTo(750, 0);
  pass(1000);
  expect([leader, follower].map((view) => view._scroller?.verticalScrollPosition)).toEqual([700, 700]);
});

test('a hidden view follows a smooth scroll without dragging its leader along', () => {
  const [leader, follower] = [mount(), mount({ scrollStyle: 'HIDDEN' }, 400)];
  leader.link(follower);
  const stops = vi.fn();
  leader.on(ScrollView.EVENT_SMOOTH_SCROLL_STOP, (_, x, y) => stops(x, y));
  const arrival = leader.scrollTo(0, 400);
  pass(150);
  // The style names the target and not a point on the way, as a transition covers the distance.
  expect(leader.content?.el?.style.transform).toBe('translate(0px, -400px)');
  pass(250);
  expect([arrival.state(), leader.verticalScrollPosition, follower.verticalScrollPosition]).toEqual([
    'resolved',
    400,
    400,
  ]);
  // Were the follower to send positions back, the leader's scroll could be cut short, and this
  // event would come with other values or more than once.
  expect(stops).toHaveBeenCalledExactlyOnceWith(0, 400);
});
