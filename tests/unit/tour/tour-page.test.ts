/*
 * Runs the tour page in a browser window with gestures, resizes and requests from the host. The
 * outcome is read from the clip's current frame, the canvas's rectangle and the messages posted to
 * the parent window, which a spy records instead of sending. Gestures are awaited by polling in
 * real time, whereas the last group of tests steps through a mocked clock.
 */
import 'css/tour-page.css';
import { frames, useFrames } from 'support/frames';
import { POINTER_KINDS, useHand } from 'support/gestures';
import type { PointerKind } from 'support/hand';
import { frameAt, pageAfterTurn } from 'tour/paging';
import { Stage } from 'tour/runtime/stage';
import { TourPage } from 'tour/tour-page';
import { describe, expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';

const SIDE = 400;
const MIDDLE = { x: SIDE / 2, y: SIDE / 2 };

/** A point of the stage, in the window. */
const onStage = (x: number, y: number) => ({ x: Math.round((x * SIDE) / 1536), y: Math.round((y * SIDE) / 1536) });

/**
 * The spy is set before the page is built, so that tourReady cannot slip past it.
 */
async function openTour(kind: PointerKind) {
  await page.viewport(SIDE, SIDE);
  const hand = useHand(kind);
  const postMessage = vi.spyOn(parent, 'postMessage').mockImplementation(() => {});
  const canvas = Object.assign(document.createElement('canvas'), { width: 1536, height: 1536 });
  const tour = new TourPage(canvas);
  onTestFinished(() => tour.destroy());

  const frame = () => tour.exportRoot.currentFrame;
  const messages = () => postMessage.mock.calls.map(([message]) => message);
  // A flick covers 90 of 400 pixels, less than half a page, so its speed has to turn the page.
  // Waiting for each message keeps the flicks from overlapping.
  async function flickOnTo(...pages: number[]) {
    for (const next of pages) {
      await hand.fling(MIDDLE, { x: -90 });
      await expect.poll(() => messages().at(-1)).toBe(`scroll/${next}`);
    }
  }
  return { hand, canvas, frame, messages, flickOnTo };
}

test('it draws at most once per frame, and only after scrolling', async () => {
  const { hand, messages } = await openTour('mouse');
  const drawnAt: unknown[] = [];
  const { update } = Stage.prototype;
  // Notes the time and still draws. The timeline's time stays the same within a frame, so two
  // draws in one frame would leave a duplicate and make the set below smaller than the list.
  vi.spyOn(Stage.prototype, 'update').mockImplementation(function (this: Stage) {
    drawnAt.push(document.timeline.currentTime);
    update.call(this);
  });
  await hand.drag({ x: 350, y: 200 }, { x: -240 });
  await expect.poll(messages).toContain('scroll/1');
  const passFrames = async () => {
    for (let frame = 0; frame < 5; frame++) await new Promise(requestAnimationFrame);
  };
  // These five frames let the scroll settle; the next five must add no draw.
  await passFrames();
  const draws = drawnAt.length;
  await passFrames();
  expect(draws).toBeGreaterThan(1);
  expect([drawnAt.length, new Set(drawnAt).size]).toEqual([draws, draws]);
});

// Pages lie 60 frames apart, but the first stops at frame 1: halfway to 60 is 30.5, shown as 31.
// From a whole page a turn goes to its neighbour, from between two pages to the one on that side,
// and it stays within 0 and 5.
test.each([
  { progress: 0, frame: 1, next: 1, previous: 0 },
  { progress: 0.5, frame: 31, next: 1, previous: 0 },
  { progress: 2, frame: 120, next: 3, previous: 1 },
  { progress: 2.5, frame: 150, next: 3, previous: 2 },
  { progress: 4.5, frame: 270, next: 5, previous: 4 },
  { progress: 5, frame: 300, next: 5, previous: 4 },
])('$progress pages in, frame $frame shows, between pages $previous and $next', ({ progress, ...expected }) => {
  const [next, previous] = [pageAfterTurn(progress, 'next'), pageAfterTurn(progress, 'previous')];
  expect({ frame: frameAt(progress), next, previous }).toEqual(expected);
});

describe.each(POINTER_KINDS)('by %s', (kind) => {
  test('a drag scrubs the still canvas, and snaps back before halfway and onward after it', async () => {
    const { hand, canvas, frame, messages } = await openTour(kind);
    await hand.press({ x: 350, y: 200 });
    await hand.move({ x: -160 });
    await expect.poll(frame).toBe(frameAt(160 / SIDE));
    expect(canvas.getBoundingClientRect()).toMatchObject({ x: 0, y: 0, width: SIDE, height: SIDE });
    // Resting first takes the speed out of the release, so the distance decides: 160 of 400 pixels
    // falls short of half, while the 240 below pass it.
    await hand.rest();
    await hand.release();
    await expect.poll(frame).toBe(1);

    await hand.drag({ x: 350, y: 200 }, { x: -240 });
    await expect.poll(messages).toEqual(['tourReady', 'scroll/1']);
    expect(frame()).toBe(60);
  });

  test('a pull past either end moves and draws nothing', async () => {
    const { hand, canvas, frame, flickOnTo } = await openTour(kind);
    const update = vi.spyOn(Stage.prototype, 'update');
    async function expectNoGive(x: number) {
      // Forgets the draws of earlier flicks, so that only this pull is judged.
      update.mockClear();
      await hand.press(MIDDLE);
      await hand.move({ x });
      expect(canvas.getBoundingClientRect().x).toBe(0);
      await hand.release();
      expect(update).not.toHaveBeenCalled();
    }
    await expectNoGive(120);
    await flickOnTo(1, 2, 3, 4, 5);
    await expectNoGive(-120);
    // Page 5 asks for frame 300, but the clip's last frame is 299.
    expect(frame()).toBe(299);
  });

  test('a closing button takes one press on its capsule or label, and none beside it or before it is shown', async () => {
    const { hand, messages, flickOnTo } = await openTour(kind);
    const actions = () => messages().filter((message) => !/^(tourReady|scroll)/.test(message));
    const label = onStage(560, 931);
    await hand.tap(label);
    await flickOnTo(1, 2, 3, 4, 5);
    // Inside the button's rectangle, but outside its round end.
    await hand.tap(onStage(422, 885));
    // A little above it: this window is so small that a finger is given more room than the capsule.
    await hand.tap(onStage(768, 865));
    // In the 400-pixel window this is about 28 pixels above the label, too far even for a finger;
    // the tap before, about 17 above, counts for touch alone.
    await hand.tap(onStage(768, 820));
    await hand.tap(label);
    await hand.tap(onStage(1065, 1112));
    await expect.poll(actions).toEqual([...(kind === 'touch' ? ['getStarted'] : []), 'getStarted', 'samples']);
  });
});

test('a resize keeps the page and recentres the square', async () => {
  const { hand, canvas, frame, messages, flickOnTo } = await openTour('mouse');
  await flickOnTo(1, 2, 3);
  for (const [width, height, square] of [
    [900, 300, { x: 300, y: 0, width: 300 }],
    [250, 450, { x: 0, y: 100, width: 250 }],
  ] as const) {
    await page.viewport(width, height);
    await expect.poll(() => canvas.getBoundingClientRect()).toMatchObject(square);
    // The point lies outside the square in both windows, and a tap there must not turn the page.
    await hand.tap({ x: 10, y: 10 });
    expect(frame()).toBe(180);
  }
  await flickOnTo(4);
  expect(messages()).toEqual(['tourReady', 'scroll/1', 'scroll/2', 'scroll/3', 'scroll/4']);
});

describe('a turn that the host asks for', () => {
  useFrames();

  /** Only a script of the parent's own can send a message in its name. */
  async function ask(request: string) {
    // Listening starts before the message is sent, so it cannot be missed, and the function
    // returns only once it has arrived.
    const heard = new Promise((resolve) => addEventListener('message', resolve, { once: true }));
    parent.window.Function('frame', 'request', 'frame.postMessage(request, "*")')(window, request);
    await heard;
  }

  test('takes half a second', async () => {
    const { frame, messages } = await openTour('mouse');
    await ask('scroll/next');
    vi.advanceTimersByTime(480);
    expect(frame()).toBeGreaterThan(50);
    expect(messages()).toEqual(['tourReady']);
    // These 20 ms complete the half second, and two more frames let the end of the turn take
    // effect.
    vi.advanceTimersByTime(20);
    frames(2);
    expect([frame(), messages().at(-1)]).toEqual([60, 'scroll/1']);
  });

  test.each([250, 900])('ends on its page although the window becomes %i wide on the way', async (width) => {
    const { frame } = await openTour('mouse');
    await ask('scroll/next');
    vi.advanceTimersByTime(250);
    // The window has to change halfway through the turn, and its resize event must have come
    // before the clock goes on.
    const resized = new Promise((resolve) => addEventListener('resize', resolve, { once: true }));
    await Promise.all([page.viewport(width, SIDE), resized]);
    vi.advanceTimersByTime(1500);
    expect(frame()).toBe(60);
  });
});
