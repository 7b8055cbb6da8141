/*
 * Runs threads on fake timers, frame by frame, so that each test decides when work may go on. A
 * thread steps through a sequence of function calls, shares the frame with other running threads
 * and stops when the frame's time is used up. Progress and completion come as events, and
 * exceptions go either to the thread's own handler or to the window. The rest covers progress in
 * nested sequences and the helpers that count frames.
 */
import { Ticker } from 'qv/core/ticker';
import { SteppableFunctionCall } from 'qv/execution/steppable-function-call';
import { SteppableSequence } from 'qv/execution/steppable-sequence';
import { Thread } from 'qv/execution/thread';
import { FrameUtil } from 'qv/utils/frame-util';
import { TickerUtil } from 'qv/utils/ticker-util';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function threadOf(steps: number, body: () => unknown): Thread {
  return new Thread(new SteppableSequence(Array.from({ length: steps }, () => new SteppableFunctionCall(body))));
}

test('a long job gives way when the frame is used up, and reports its progress', () => {
  let now = 0;
  // Only the work moves this clock. Each call takes 20 ms, so two calls use up a frame and four
  // need two frames.
  vi.spyOn(performance, 'now').mockImplementation(() => now);
  const thread = threadOf(4, () => (now += 20));
  const heard: unknown[] = [];
  thread.on(Thread.EVENT_PROGRESS, (_, progress) => heard.push(progress));
  thread.on(Thread.EVENT_COMPLETE, () => heard.push(thread.state));
  thread.start();

  vi.advanceTimersToNextFrame();
  expect(heard).toEqual([0.25, 0.5]);
  vi.advanceTimersToNextFrame();
  expect(heard).toEqual([0.25, 0.5, 0.75, 'complete']);
  // No frame may stay requested once there is nothing left to run.
  expect(vi.getTimerCount()).toBe(0);
});

test('threads take turns; a cancelled or broken one drops out', () => {
  // The stub keeps the deliberate error from surfacing as an uncaught one, which would fail the
  // test run.
  const report = vi.spyOn(window, 'reportError').mockImplementation(() => undefined);
  let order = '';
  const [a, b, cancelled] = ['a', 'b', 'c'].map((name) => threadOf(3, () => (order += name)));
  const broken = threadOf(2, () => JSON.parse('{'));
  for (const thread of [a, b, cancelled, broken]) thread.start();
  cancelled.cancel();
  vi.advanceTimersToNextFrame();

  // Each thread takes one step per turn, and the one started last goes first. The cancelled thread
  // never adds its 'c', and the broken one drops out at its first step.
  expect(order).toBe('bababa');
  expect([a, b, cancelled, broken].map(({ state }) => state)).toEqual(['complete', 'complete', 'canceled', 'canceled']);
  expect(report).toHaveBeenCalledOnce();
});

test('a thread with an exception handler goes on', () => {
  const thread = threadOf(2, () => JSON.parse('{'));
  thread.uncaughtExceptionHandler = vi.fn();
  thread.start();
  vi.advanceTimersToNextFrame();
  // Both steps throw, and both are reached, because the handler takes the exception and the thread
  // is not cancelled.
  expect(thread.uncaughtExceptionHandler).toHaveBeenCalledTimes(2);
  expect(thread.state).toBe('complete');
});

test('nested work counts a tenth per level', () => {
  const outer = new SteppableSequence();
  for (const length of [2, 5]) {
    const nested = new SteppableSequence(Array.from({ length }, () => new SteppableSequence()));
    // One step finishes one child, so the two sequences stand at 1/2 and 1/5.
    nested.step();
    outer.queueNested(nested);
  }
  // The first nested sequence counts a tenth and the next one a hundredth: 0.5 / 10 + 0.2 / 100 =
  // 0.052.
  expect(outer.getNestedProgress()).toBeCloseTo(0.052, 6);
});

test('frame helpers count frames, stop from inside and keep the last ten rates', () => {
  const after = FrameUtil.after(2);
  const loop = new TickerUtil();
  loop.callback = vi.fn(() => loop.stop());
  // The list is read once, before any frame has run, so the ticker must go on updating this same
  // array.
  const { fpsEntries } = Ticker.getInstance();
  // `advanceTimersToNextFrame` returns `vi`, which is truthy, so each entry is the state after
  // that frame.
  const states = Array.from({ length: 12 }, () => vi.advanceTimersToNextFrame() && after.state());

  expect(states.slice(0, 2)).toEqual(['pending', 'resolved']);
  expect(loop.callback).toHaveBeenCalledOnce();
  // A fake frame lasts 16 ms, and 1000 / 16 = 62.5. Twelve frames ran, but only ten rates are
  // kept.
  expect(fpsEntries).toEqual(Array(10).fill(62.5));
});
