/*
 * Drives a scroller with real gestures on a faked clock: drags, flings, paging, the wheel, its
 * bar, and focus. `mount` builds one in a frame of 320 × 500, collects the pages that it reports,
 * and takes it down after the test. The vertical scroll position grows as the content moves up,
 * whereas scrollX and scrollY are the offsets of the content and have the opposite sign. Gestures
 * take their own time, and `pass` then runs the coasting or the return to its end.
 */
import { $ } from 'platform/page';
import { type PageReport, Scroller } from 'qv/ui/scroller';
import { POINTER_KINDS, useHand } from 'support/gestures';
import { afterEach, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';

const { ScrollerEvent } = Scroller;
const MIDDLE = { x: 250, y: 250 };

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * Returns vi, which is truthy. The form `pass(time) && value` below relies on this to read a value
 * once the time has gone by.
 */
const pass = (milliseconds: number) => vi.advanceTimersByTime(milliseconds);

/** A scroller of 320 × 500 pixels in the corner of the page, unless it is given a parent. */
function mount(width: number, height: number, settings: Partial<Scroller> = {}, parent?: HTMLElement) {
  const scroller = new Scroller();
  Object.assign(scroller, settings);
  const $content = $('<div>').css({ width, height });
  const $frame = $('<div>').css(
    parent ? { height: 300 } : { position: 'fixed', top: 0, left: 0, width: 320, height: 500 },
  );
  scroller.scrollContents = $content;
  $frame.append(scroller.el).appendTo(parent ?? document.body);
  // Has to follow appendTo(), as an element outside the page has no size to measure.
  scroller.validate();
  onTestFinished(() => {
    scroller.destroy();
    $frame.remove();
  });
  const pages: number[] = [];
  $(scroller).on(Scroller.EVENT_PAGE_CHANGE, (_, { pageIndex }: PageReport) => void pages.push(pageIndex));
  return { scroller, $content, pages };
}

function wheel(target: HTMLElement, init: WheelEventInit): void {
  target.dispatchEvent(new WheelEvent('wheel', { bubbles: true, cancelable: true, ...init }));
}

describe.each(POINTER_KINDS)('by %s', (kind) => {
  test('a flicked list coasts and slows, and a press stops it without tapping a row', async () => {
    const hand = useHand(kind);
    const { scroller, $content } = mount(320, 9000);
    const tapped = vi.fn();
    $content.on('tap', tapped);
    await hand.fling({ x: 100, y: 400 }, { y: -200 });
    // Three samples: at the release, after 300 ms and after 600 ms. The second stretch must be
    // shorter than the first, yet still longer than 100 pixels.
    const [first, second, third] = [0, 300, 300].map((time) => pass(time) && scroller.verticalScrollPosition);
    expect(first).toBeCloseTo(200, 0);
    expect(second - first).toBeGreaterThan(third - second);
    expect(third - second).toBeGreaterThan(100);

    await hand.press(MIDDLE);
    pass(100);
    await hand.release();
    pass(2000);
    // The press must hold the list exactly where the last sample found it, with no coasting left
    // over after the release.
    expect(scroller.verticalScrollPosition).toBe(third);
    expect(tapped).not.toHaveBeenCalled();
  });

  test('the steps of a drag and of its fling read no layout, and change nothing but transforms', async () => {
    const hand = useHand(kind);
    const { scroller } = mount(320, 9000);
    // Transforms are cut out of the markup, so that any other change to a style, class or element
    // shows up as a difference.
    const withoutTransforms = () => scroller.el.outerHTML.replace(/transform: [^;]*;/g, '');
    const sizes = ['clientWidth', 'clientHeight', 'scrollWidth', 'scrollHeight', 'scrollTop', 'scrollLeft'] as const;
    const expectOnlyTransforms = async (move: () => unknown) => {
      // The spies sit on the prototypes and so catch a read from whichever element it is made.
      const reads = [
        vi.spyOn(window, 'getComputedStyle'),
        vi.spyOn(Element.prototype, 'getBoundingClientRect'),
        vi.spyOn(HTMLElement.prototype, 'offsetHeight', 'get'),
        ...sizes.map((name) => vi.spyOn(Element.prototype, name, 'get')),
      ];
      const [markup, position] = [withoutTransforms(), scroller.verticalScrollPosition];
      await move();
      // Collects the names of the spies that were called, so a failure tells which property was
      // read.
      expect(reads.flatMap((read) => (read.mock.calls.length > 0 ? [read.getMockName()] : []))).toEqual([]);
      for (const read of reads) read.mockRestore();
      expect(withoutTransforms()).toBe(markup);
      // Without movement the checks above would pass for no good reason.
      expect(scroller.verticalScrollPosition).toBeGreaterThan(position);
    };

    await hand.press({ x: 100, y: 400 });
    // The beginning of a drag may still measure and change the markup. Only the steps after it are
    // held to the rule.
    await hand.move({ y: -50 });
    await expectOnlyTransforms(() => hand.move({ y: -100 }));
    await hand.release();
    await hand.fling({ x: 100, y: 400 }, { y: -200 });
    await expectOnlyTransforms(() => pass(300));
  });

  test('pulled 200 pixels past the top it moves 100, returns in 500 ms and can be pulled again at once', async () => {
    const hand = useHand(kind);
    const { scroller, $content } = mount(320, 2000);
    const glides = vi.fn();
    $(scroller).on(ScrollerEvent.EVENT_SCROLL_TO, (_, ...args) => void glides(...args));
    await hand.fling({ x: 100, y: 100 }, { y: 200 });
    expect($content[0].getBoundingClientRect().top).toBeCloseTo(100, 0);
    // Half of the 500 ms have gone by, so about half of the 100 pixels must be left. The 20 ms
    // allow for the start of the glide.
    pass(20 + 250);
    expect(glides).toHaveBeenCalledExactlyOnceWith(0, 0, 500);
    expect(Math.abs(scroller.scrollY - 50)).toBeLessThan(4);
    // On a busy page the transition lags behind the clock.
    for (const transition of $content[0].getAnimations()) transition.pause();
    // The end has to come from the clock, since the paused transition will not finish. A drag
    // right after it must then start from 0 and not from where the transition stands.
    pass(270);
    expect([scroller.scrollY, scroller.scrollMode]).toEqual([0, Scroller.SCROLL_MODE_IDLE]);
    await hand.drag({ x: 100, y: 100 }, { y: 100 });
    expect($content[0].getBoundingClientRect().top).toBeCloseTo(50, 0);
  });

  test('a pull goes on, and the list returns, when the row that it began on is replaced', async () => {
    const hand = useHand(kind);
    const { scroller, $content } = mount(320, 1000);
    $content.html('<div style="height: 300px">');
    await hand.press({ x: 100, y: 100 });
    await hand.move({ y: 50 });
    // Touch events go on being sent to the element on which the touch began. Once that is out of
    // the page they no longer bubble to the scroller, which must have another way to hear them.
    $content.empty();
    await hand.move({ y: 150 });
    // The two moves add up to 200, of which half counts past the top. The position is negative
    // there.
    expect(scroller.verticalScrollPosition).toBeCloseTo(-100, 0);
    await hand.release();
    pass(1000);
    expect(scroller.verticalScrollPosition).toBeCloseTo(0, 0);
  });

  test('a tap on a row fires once, and a drag from it not at all', async () => {
    const hand = useHand(kind);
    const { scroller, $content } = mount(320, 2000);
    const heard: string[] = [];
    $content.on('tap click', ({ type }) => void heard.push(type));
    for (const travel of [0, -100]) {
      await hand.press(MIDDLE);
      pass(40);
      if (travel) await hand.move({ y: travel });
      // Holding still takes the speed out of the drag. Otherwise the list would coast on past 100.
      await hand.hold(200);
      await hand.release();
      pass(100);
    }
    expect(heard).toEqual(['tap', 'click']);
    expect(scroller.verticalScrollPosition).toBeCloseTo(100, 0);
  });

  // A page is 320 wide, so a drag must pass 160 to turn it: 170 does and 150 does not. A fling
  // turns the page after only 100. The pull of 200 goes past the first page and returns, without a
  // report.
  test.each([
    { gesture: 'drag', travel: -170, position: 320, pages: [1] },
    { gesture: 'drag', travel: -150, position: 0, pages: [] },
    { gesture: 'fling', travel: -100, position: 320, pages: [1] },
    { gesture: 'drag', travel: 200, position: 0, pages: [] },
  ] as const)('a $gesture of $travel leaves a pager at $position', async ({ gesture, travel, ...expected }) => {
    const hand = useHand(kind);
    const { scroller, pages } = mount(960, 500, { snappingEnabled: true });
    // The starting point keeps the whole travel within the 320 pixels: 250 - 170 = 80, and 50 +
    // 200 = 250.
    await hand[gesture]({ x: travel < 0 ? 250 : 50, y: 250 }, { x: travel });
    pass(2000);
    expect({ position: scroller.horizontalScrollPosition, pages }).toEqual(expected);
  });

  test('an inner scroller takes its own drags, and a password field accepts typing', async () => {
    const hand = useHand(kind);
    const outer = mount(320, 2000);
    const inner = mount(320, 900, {}, outer.$content[0]);
    const $field = $('<input type="password">').appendTo(outer.$content);
    await hand.drag({ x: 100, y: 200 }, { y: -100 });
    pass(100);
    // The inner frame is 300 high and its content 900, so it has room for the drag and the outer
    // one must not move.
    expect([outer, inner].map(({ scroller }) => Math.round(scroller.verticalScrollPosition))).toEqual([0, 100]);

    await hand.tap($field[0]);
    // Polling and typing need the real clock.
    vi.useRealTimers();
    await expect.poll(() => document.activeElement).toBe($field[0]);
    await userEvent.keyboard('secret');
    expect($field.val()).toBe('secret');
  });

  test('an element that claims the press keeps the whole gesture', async () => {
    const hand = useHand(kind);
    const { scroller, $content } = mount(320, 2000);
    const released = vi.fn();
    $content.on('mouseup touchend', released);
    // Mouse and touch begin with different events, and both have to carry the claim for the test
    // to hold for either kind.
    for (const type of ['mousedown', 'touchstart'])
      $content[0].addEventListener(type, (press) => (press.qvHandled = true));
    await hand.press(MIDDLE);
    pass(25);
    await hand.move({ y: -100 }, 1500);
    await hand.release();
    pass(1000);
    expect(scroller.verticalScrollPosition).toBe(0);
    // The content must get its own release, once: neither taken away by the scroller nor sent a
    // second time.
    expect(released).toHaveBeenCalledOnce();
  });
});

test('a sideways wobble keeps the position, and a drag may end over a field', async () => {
  const hand = useHand();
  const { scroller } = mount(320, 2000);
  // After the moves the pointer is at (255, 150), which is over this field, so the release happens
  // there.
  const $field = $('<input style="position: fixed; top: 140px; left: 240px; height: 30px">').appendTo(document.body);
  onTestFinished(() => void $field.remove());
  await hand.press(MIDDLE);
  await hand.move({ y: -100 });
  await hand.move({ x: 5 });
  await hand.hold(200);
  await hand.release();
  // The button is up by now, so this move must not scroll. If the release over the field had been
  // missed, the list would follow it back to 0.
  await hand.move({ y: 100 });
  expect(scroller.verticalScrollPosition).toBeCloseTo(100, 0);
});

test('a fling within an explicit content size runs, overshoots the end and comes back', async () => {
  const { scroller } = mount(0, 0);
  // The content itself measures 0 × 0, so the end at 1000 - 500 = 500 can only come from this
  // value.
  scroller.set_contentHeight(1000);
  scroller.layout();
  scroller.verticalScrollPosition = 100;
  let furthest = 0;
  // The overshoot is over by the time the test looks, so the largest position is noted on the way.
  $(scroller).on(ScrollerEvent.EVENT_CHANGE, (_, _x, y: number) => {
    furthest = Math.max(furthest, y);
  });
  await useHand().fling(MIDDLE, { y: -150 });
  pass(3000);
  expect(furthest).toBeGreaterThan(500);
  expect(scroller.verticalScrollPosition).toBe(500);
});

test('without over-scroll and with a reporting view, it pages while the content stays still', async () => {
  const hand = useHand();
  const { scroller, $content, pages } = mount(960, 500, { snappingEnabled: true, overScrollEnabled: false });
  // From here on positions are reported while the content stays where it is, as the last check of
  // the test confirms.
  scroller.set_view(true);
  await hand.drag({ x: 50, y: 250 }, { x: 100 });
  // The pull to the right starts on the first page, and without over-scroll it has nowhere to go.
  expect(scroller.scrollX).toBe(0);
  pass(20);
  await hand.fling(MIDDLE, { x: -100 });
  pass(1000);
  scroller.smoothScrollToPage(9, 0, 500);
  pass(1000);
  // Page 9 is cut to the last one, at 2 × 320 = 640. Only the page turned by the fling was
  // reported, not the one reached by the call.
  expect([scroller.horizontalScrollPosition, pages]).toEqual([640, [1]]);
  expect($content[0].getBoundingClientRect().left).toBe(0);
});

test('the bar is proportional, follows the content and fades after 2.75 s', () => {
  const { scroller } = mount(320, 2000);
  scroller.verticalScrollPosition = 750;
  // Height 500 × 500 / 2000 = 125, and top 750 / 2000 × 500 = 187.5. The list must hold exactly
  // one bar, since the content is no wider than the view.
  const bars = Array.from(scroller.el.querySelectorAll('.qv-scroll-bar'), (bar) => bar.getBoundingClientRect());
  expect(bars).toMatchObject([{ top: 187.5, height: 125, right: 320 }]);
  // Looks one millisecond before the limit and again right on it.
  const faded = [2749, 1].map((time) => pass(time) && scroller.$el.hasClass('state-inactive'));
  expect(faded).toEqual([false, true]);
});

test('a smooth scroll keeps to the limits and survives a layout on the way', () => {
  const { scroller, $content } = mount(320, 2000);
  scroller.smoothScrollTo(0, -5000);
  pass(300);
  // A layout in the middle must neither stop the scroll nor put the content back. The end is at
  // 500 - 2000 = -1500, however far the call asks to go.
  scroller.layout();
  pass(700);
  expect([scroller.scrollY, $content[0].style.transform]).toEqual([-1500, 'translate(0px, -1500px)']);
});

test('the wheel moves by pixels or lines, as one scroll, in the nearest scroller that has room', () => {
  const outer = mount(320, 2000);
  // Content of 100 in a frame of 300 leaves nothing to scroll, so the wheel over it has to move
  // the outer one.
  const inner = mount(320, 100, {}, outer.$content[0]);
  const heard: string[] = [];
  $(outer.scroller).on('scrolling_started scrolling_stopped', ({ type }) => void heard.push(type));
  wheel(inner.$content[0], { deltaY: 100, deltaX: 2 });
  pass(20);
  // A line counts as 10 pixels, so 100 + 3 × 10 = 130. It comes 20 ms after the first turn, soon
  // enough to belong to the same scroll and to send no second start.
  wheel(inner.$content[0], { deltaY: 3, deltaMode: WheelEvent.DOM_DELTA_LINE });
  // With the control key the wheel zooms in browsers, so this turn must add nothing.
  wheel(inner.$content[0], { deltaY: 100, ctrlKey: true });
  pass(50);
  expect(outer.scroller.verticalScrollPosition).toBe(130);
  expect(heard).toEqual(['scrolling_started', 'scrolling_stopped']);
});

test('a field that gets the focus is brought into view by a translation', async () => {
  vi.useRealTimers();
  const { scroller, $content } = mount(320, 2000);
  $('<input style="position: absolute; top: 1200px">').appendTo($content)[0].focus();
  // A field at 1200 comes into a view of 500 only beyond 700.
  await expect.poll(() => scroller.verticalScrollPosition).toBeGreaterThan(700);
  // Browsers scroll the element itself to show a focused field. That offset must be turned into a
  // translation, or it would add to the scroller's own position.
  expect(scroller.el.scrollTop).toBe(0);
});

test('content that is no element is refused', () => {
  const { scroller, $content } = mount(320, 2000);
  // An empty set has no element in it. The refusal must come before the old content is let go,
  // which is why it is still there afterwards.
  expect(() => (scroller.scrollContents = $())).toThrow(/^Scroller.scrollContents:/);
  expect(scroller.scrollContents).toBe($content[0]);
});
