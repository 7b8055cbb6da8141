/*
 * Exercises a scroll view with simulated and real pointers, keys and the wheel, and also its
 * links, nested views and indicators. `setUp` mounts a renderer, builds a view on it and returns a
 * mouse for that renderer. Tests send input, step frames on a mocked clock so that flings and
 * springs play out, and then read the scroll position. The position grows as the content moves up
 * or left, so an upward drag has negative moves but a positive result.
 */
import { sum } from 'es-toolkit';
import { setProperties } from 'platform/set-properties';
import type { Renderer } from 'qv/display/renderer';
import { PixiScrollView } from 'qv/ui/pixi-scroll-view';
import { PixiView } from 'qv/ui/pixi-view';
import { FlingMotion, placeBar } from 'qv/ui/pixiScrollClasses/scroll-motion';
import { ScrollBarView } from 'qv/ui/scroll-bar-view';
import { frames, useFrames } from 'support/frames';
import { POINTER_KINDS, useHand } from 'support/gestures';
import { mountRenderer, ScenePointer } from 'support/scene';
import { describe, expect, onTestFinished, test, vi } from 'vitest';

useFrames();

/**
 * Long enough for a fling or a spring to finish; tests that rely on it can also check that no
 * timer is left.
 */
const SETTLE_FRAMES = 400;

/** A view of 320 × 400 that is ready for input. */
function scrollView(renderer: Renderer, width: number, height: number, settings: Partial<PixiScrollView> = {}) {
  const content = setProperties(new PixiView({ renderer }), { width, height });
  const box = { width: 320, height: 400, autoSizeContent: false };
  // The content goes in last, once the view has its size and the test's own settings, which may
  // override those of the box.
  const view = setProperties(new PixiScrollView({ renderer }), box, settings, { content });
  renderer.addChild(view.displayObject);
  onTestFinished(() => void view.destroy());
  // The first layout has to be done before any input, since scroll limits depend on the sizes.
  frames(6);
  return view;
}

function setUp(width: number, height: number, settings?: Partial<PixiScrollView>) {
  const renderer = mountRenderer();
  return { renderer, view: scrollView(renderer, width, height, settings), mouse: new ScenePointer(renderer) };
}

/** A child of 100 × 100 at the content's top, and the types of the events that it gets. */
function addChild(view: PixiScrollView): string[] {
  const child = setProperties(new PixiView(), { width: 100, height: 100 });
  const types: string[] = [];
  for (const type of ['mousedown', 'mousemove', 'mouseup', 'click'])
    child.displayObject.on(type, () => types.push(type));
  view.content?.addChild(child);
  return types;
}

const key = (name: string, shiftKey = false, target: EventTarget = window) =>
  !target.dispatchEvent(new KeyboardEvent('keydown', { key: name, shiftKey, cancelable: true, bubbles: true }));

function wheel(deltaY: number, ctrlKey = false): boolean {
  const event = new WheelEvent('wheel', { deltaY, ctrlKey, cancelable: true });
  // A native event is stamped with the browser's real clock. The override ties it to the mocked
  // one, so gaps between wheel events match the timers that a test advances.
  Object.defineProperty(event, 'timeStamp', { value: performance.now() });
  return !window.dispatchEvent(event);
}

describe('dragging', () => {
  test('content follows one to one past an edge, and springs back without overshoot', () => {
    const { view, mouse } = setUp(320, 1000);
    mouse.press(100, 50).move(5, 20, 6);
    // The content is 100 down, not 120, because the first of the six moves only starts the drag.
    // Sideways nothing moves, as the content is exactly as wide as the view.
    expect([view.horizontalScrollPosition, view.content?.displayObject.y]).toEqual([0, 100]);

    const positions: number[] = [];
    view.on(PixiScrollView.EVENT_SCROLL, (_event, { y }) => positions.push(y));
    // Holding still lets the speed die away, so that the release leaves only the spring at work.
    frames(15);
    mouse.release();
    frames(SETTLE_FRAMES);
    // The way back runs from about -100 up to 0. An overshoot would rise above 0 and fall again,
    // which breaks the sorted order.
    expect(positions).toEqual(positions.toSorted((a, b) => a - b));
    expect([positions.at(-1), vi.getTimerCount()]).toEqual([0, 0]);
  });

  test('a fling coasts 500 px for each px/ms, or to where the hook says', () => {
    const { view, mouse } = setUp(320, 5000);
    mouse.press(100, 300).move(0, -16, 6).release();
    frames(SETTLE_FRAMES);
    // Five of the six moves count, which makes 80 px, and 16 px a frame is about 1 px/ms, hence
    // 500 more. The precision of -1 allows an error of 5 px.
    expect(view.verticalScrollPosition).toBeCloseTo(80 + 500, -1);

    // The hook gets the planned end and returns the one to use; here it keeps x and replaces y.
    view.scrollViewWillEndDraggingAt = ({ x }) => ({ x, y: 800 });
    mouse.press(100, 300).move(0, -16, 6).release();
    frames(SETTLE_FRAMES);
    expect(view.verticalScrollPosition).toBeCloseTo(800, 0);
  });

  test('the spring stays calm when frames are slow', () => {
    const fling = new FlingMotion(0, () => 1000);
    let position = -200;
    // Steps of 250 ms are far longer than a frame, and a spring computed in one go over such a
    // step could swing wider each time. It has to land on exactly 0.
    for (let frame = 0; frame < 10; frame++) position = fling.advance(position, 250);
    expect([position, fling.isOver]).toEqual([0, true]);
  });

  // Speed decides, not distance: 200 px is more than half of a 320 px page, yet at 4 px a frame
  // the view returns to page 0, while 8 px a frame turns the page. From the last page, 2, there is
  // nowhere further to go.
  test.each([
    { from: 0, perFrame: -4, page: 0 },
    { from: 0, perFrame: -8, page: 1 },
    { from: 2, perFrame: -8, page: 2 },
    { from: 2, perFrame: 8, page: 1 },
  ])('from page $from, 200 px at $perFrame px a frame end on page $page', ({ from, perFrame, page }) => {
    const { view, mouse } = setUp(960, 400, { horizontalPagingEnabled: true });
    view.horizontalPageIndex = from;
    frames();
    const stop = vi.fn();
    view.on(PixiScrollView.EVENT_SCROLL_STOP, stop);
    mouse
      .press(160, 100)
      .move(perFrame, 0, 200 / Math.abs(perFrame))
      .release();
    for (let frame = 0; frame < 40; frame++) {
      // A layout pass in every frame must neither cut the page animation short nor start it again;
      // the single stop event below proves it.
      view.invalidateLayout();
      frames();
    }
    expect(view.horizontalScrollPosition).toBe(320 * page);
    // With paging on, the stop event gives the page index, not pixels: x is 1 when the position is
    // 320.
    expect(stop).toHaveBeenCalledExactlyOnceWith(expect.anything(), expect.objectContaining({ x: page, y: 0 }));
  });

  test('a second finger is ignored until the first lifts, and then takes over without a jump', async () => {
    const first = useHand('touch');
    const second = first.nextFinger();
    const { view } = setUp(320, 5000);
    const steps: number[] = [];
    // The earlier steps add up to the previous position, so each entry is the change since the
    // last event.
    view.on(PixiScrollView.EVENT_SCROLL, (_event, { y }) => steps.push(y - sum(steps)));
    await first.press({ x: 50, y: 300 });
    await first.move({ y: -100 });
    await second.press({ x: 250, y: 350 });
    // Taken before the second finger moves, so its move and the first finger's release can both be
    // shown to change nothing.
    const handOver = view.verticalScrollPosition;
    await second.move({ y: -50 });
    await first.release();
    expect(view.verticalScrollPosition).toBe(handOver);

    await second.move({ y: -100 });
    // The pause removes the speed, so the release adds no fling to the distance.
    await second.hold(200);
    await second.release();
    frames(SETTLE_FRAMES);
    // The first move of the new gesture is its press, and the second too short to be a drag.
    expect(view.verticalScrollPosition - handOver).toBeCloseTo(80, 0);
    // A largest step of about 10 px rules out a jump by the gap between the fingers or by the 50
    // px that were ignored earlier.
    expect(Math.max(...steps.map(Math.abs))).toBeCloseTo(10, 0);
  });

  test('without diagonal scrolling a drag keeps to its main axis', () => {
    const { view, mouse } = setUp(2000, 2000, { diagonalScrollingEnabled: false });
    mouse.press(300, 300).move(-20, -5, 6);
    // Five moves of 20 give 100 across. Down, only the 5 px of one move get through before the
    // axis is locked; unlocked it would be 25.
    expect([view.horizontalScrollPosition, view.verticalScrollPosition]).toEqual([100, 5]);
  });

  test.each(POINTER_KINDS)('a real %s drags the content', async (kind) => {
    const hand = useHand(kind);
    const { view } = setUp(320, 5000);
    await hand.press({ x: 100, y: 350 });
    await hand.move({ y: -200 });
    // The start of the drag is lost to recognizing it, so the test asks for more than 150 of the
    // 200 px.
    await expect.poll(() => view.verticalScrollPosition).toBeGreaterThan(150);
    await hand.release();
  });
});

describe('the views inside', () => {
  test('get a tap, but nothing of a drag', () => {
    const { view, mouse } = setUp(320, 1000);
    const types = addChild(view);
    mouse.press(50, 50).release();
    expect(types).toEqual(['mousedown', 'mouseup', 'click']);
    mouse.press(50, 90).move(0, -20, 3).release();
    // Not even a mousedown gets through, so the view has to hold back a press until it knows that
    // it is no drag.
    expect(types).toHaveLength(3);
  });

  test('take over after a long press, and nothing scrolls', () => {
    const { view, mouse } = setUp(320, 1000);
    const types = addChild(view);
    mouse.press(50, 90);
    // Once the hold is long enough, the press is handed to the child, and the later moves belong
    // to it too.
    vi.advanceTimersByTime(300);
    mouse.move(0, -20, 2).release();
    frames(10);
    expect(types).toEqual(['mousedown', 'mousemove', 'mousemove', 'mouseup', 'click']);
    expect(view.verticalScrollPosition).toBe(0);
  });

  test('may be scroll views, which pass a tap on in turn', () => {
    const { view, mouse, renderer } = setUp(320, 1000);
    const inner = scrollView(renderer, 320, 1000);
    view.content?.addChild(inner);
    const types = addChild(inner);
    mouse.press(50, 50).release();
    // Each of the nested views may hold the tap back for a while, so time has to pass before the
    // child has all three events.
    vi.advanceTimersByTime(1000);
    expect(types).toEqual(['mousedown', 'mouseup', 'click']);
  });
});

describe('keys and wheel', () => {
  test('act only while the mouse is over the view and nobody is typing or zooming', () => {
    const { view, mouse } = setUp(320, 1000);
    const field = document.body.appendChild(document.createElement('input'));
    onTestFinished(() => field.remove());
    expect([wheel(25), key('ArrowDown')]).toEqual([false, false]);
    mouse.hover(10, 10);
    // Both true results are for input over the view that it can use. The letter means nothing to
    // it, and the space belongs to the text field that is its target.
    expect([wheel(25), key('ArrowDown'), key('a'), key(' ', false, field)]).toEqual([true, true, false, false]);
    // Ctrl with the wheel is the browser's zoom, so it must be left alone.
    expect(wheel(25, true)).toBe(false);
    mouse.hover(500, 10);
    expect([wheel(25), view.verticalScrollPosition]).toEqual([false, 40]);
  });

  test('keys stay within the content, also along an axis where it is smaller than the view', () => {
    const { view, mouse } = setUp(200, 1000);
    mouse.hover(10, 10);
    // Space moves by the view's height, to 400; the second one stops at 600, which is 1000 less
    // the height of 400, and the arrow cannot go beyond that.
    const keys: [string, boolean?][] = [[' '], [' '], ['ArrowDown'], [' ', true], ['End'], ['Home'], ['ArrowLeft']];
    const positions = keys.map(([name, shift]) => {
      key(name, shift);
      frames(40);
      return view.verticalScrollPosition;
    });
    expect(positions).toEqual([400, 600, 600, 0, 600, 0, 0]);
    // The content is 120 px narrower than the view, and that negative difference must not become a
    // scroll range.
    expect(view.horizontalScrollPosition).toBe(0);
  });

  test('one burst of the wheel turns one page', () => {
    const { view, mouse } = setUp(320, 2000, { verticalPagingEnabled: true });
    mouse.hover(10, 10);
    // Sixty events 10 ms apart add up to 1800 px, enough for several pages, but without a pause
    // between them they count as one turn.
    for (let event = 0; event < 60; event++) {
      wheel(30);
      vi.advanceTimersByTime(10);
    }
    expect(view.verticalScrollPosition).toBe(400);
  });
});

test('linked views stay level along the linked axis only, through an animated move', () => {
  const { view, renderer } = setUp(1000, 1000);
  const other = scrollView(renderer, 1000, 1000);
  // This reads back as 70 below. It differs from the 100 that the first view moves to, so a link
  // that also covered the horizontal axis would be noticed.
  other.setScrollPosition(-70, 0);
  view.link(other, PixiScrollView.DIRECTION_VERTICAL);
  const move = view.setScrollPosition(100, 50, true);
  frames(20);
  expect([move.state(), view.horizontalScrollPosition]).toEqual(['resolved', 100]);
  expect([other.horizontalScrollPosition, other.verticalScrollPosition]).toEqual([70, 50]);
});

// The bar scales by 400 / contentSize: at 300 of 1000 it starts at 300 × 0.4 = 120 and is 400 ×
// 0.4 = 160 long. Being 100 px past either edge takes 40 off its length and keeps it against that
// end, as in 280 + 120 = 400. For very long content, 1.6 is raised to the minimum of 50.
test.each([
  { position: 300, contentSize: 1000, bar: { start: 120, length: 160 } },
  { position: -100, contentSize: 1000, bar: { start: 0, length: 120 } },
  { position: 700, contentSize: 1000, bar: { start: 280, length: 120 } },
  { position: 0, contentSize: 100_000, bar: { start: 0, length: 50 } },
])('at $position of $contentSize the indicator is $bar', ({ position, contentSize, bar }) => {
  expect(placeBar(position, 400, contentSize)).toEqual(bar);
});

test('the indicator of the axis that scrolls shows during a drag and fades after it', () => {
  const { view, mouse } = setUp(320, 1000, { enableHorizontalScrollBar: true, enableVerticalScrollBar: true });
  mouse.press(100, 300).move(0, -20, 3);
  const shown = view.displayObject.children.map((child) => child.pixiView).filter((child) => child?.visible);
  const bars = shown.filter((child) => child instanceof ScrollBarView);
  // Both bars are enabled, but the content is no wider than the view, so just the vertical one
  // shows.
  expect(bars).toMatchObject([{ x: 315, height: 160, animatedAlpha: 0.6 }]);
  mouse.release();
  frames(10);
  expect(bars[0].animatedAlpha).toBe(0);
});
