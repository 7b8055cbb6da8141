/*
 * Runs the tour through its singleton manager: its layout, the stored state that decides whether
 * it shows, the messages from its frame and the ways to close it. Messages are dispatched on the
 * window as the frame would send them. Since the manager and localStorage outlive a test, both are
 * reset after each one.
 */
import 'css/base.css';
import { BackButtonController2 } from 'qv/backButton/back-button-controller2';
import { Popover } from 'qv/ui/popover';
import { layOutTour } from 'qv/veveravod/client/tour/tour-layout';
import { TourManager } from 'qv/veveravod/client/tour/tour-manager';
import { useDeviceHost } from 'support/device';
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';

const BUTTON = { width: 44, height: 44 };
const manager = TourManager.getInstance();

/**
 * The default source is read at each call, so it is the frame of the tour open at that moment.
 */
function post(data: string, source = manager.tourView?.iframe.contentWindow): void {
  dispatchEvent(new MessageEvent('message', { data, source }));
}

useDeviceHost();
afterEach(() => {
  manager.tourView?.trigger('close');
  localStorage.clear();
});

test('the frame is a centred square, with the close button above it or else on its corner', () => {
  const upright = layOutTour({ width: 480, height: 800 }, 600, 5, BUTTON);
  // The side is 480 less two margins of 5, so 470, which is under the limit of 600; the top is
  // (800 - 470) / 2 = 165. The button then sits at 165 - 44 - 5 = 116.
  expect(upright.frame).toEqual({ left: 5, top: 165, width: 470, height: 470 });
  expect(upright.close).toEqual({ right: 5, top: 116 });
  // Here the square has 165 free on either side but just 5 above, too little for the button. It
  // goes 10 inside the corner instead: 165 + 10 and 5 + 10.
  expect(layOutTour({ width: 800, height: 480 }, 600, 5, BUTTON).close).toEqual({ right: 175, top: 15 });
});

test.each([
  { stored: '{"lastTourTaken":1}', isShown: false },
  { stored: '{"tourDisabled":true}', isShown: false },
  { stored: '{"lastTourTaken":0.5}', isShown: true },
  { stored: 'not JSON', isShown: true },
])('with $stored stored, the tour shows at start: $isShown', ({ stored, isShown }) => {
  localStorage.OrlaniTourManager = stored;
  TourManager.showTourIfAppropriate();
  expect(manager.tourView !== undefined).toBe(isShown);
});

test('only the tour’s own frame is heard, and its action is announced once it has left', async () => {
  // Returns false only if the manager has dropped the view and its element has left the page by
  // the time the action is announced.
  const onAction = vi.fn(() => manager.tourView ?? view?.el.isConnected);
  const shown = TourManager.showTour();
  const view = manager.tourView;
  TourManager.onNextAction(onAction);
  // If this message from another window were heard, the action would be announced with samples as
  // well.
  post('samples', window);
  // The lower index that comes last must not reduce the maximum of 5.
  for (const message of ['tourReady', 'scroll/5', 'scroll/3']) post(message);
  expect([TourManager.isVisible, manager.maxScrollIndex]).toEqual([true, 5]);

  post('getStarted');
  await shown;
  await vi.waitFor(() => expect(onAction).toHaveBeenCalledExactlyOnceWith('getStarted'), { timeout: 10_000 });
  expect(onAction).toHaveReturnedWith(false);
});

test('closing a tour that never became ready lets the start-up go on', async () => {
  // Timers started while the tour opens and closes are held back and dropped, so the promise has
  // to settle without them.
  vi.useFakeTimers();
  const shown = TourManager.showTour();
  manager.tourView?.$el.find('button').trigger('tap');
  vi.useRealTimers();
  await shown;
  expect(manager.tourView).toBeUndefined();
});

test('Back closes the tour, even if a popover has come up beneath it', () => {
  TourManager.showTour();
  const popover = new Popover();
  onTestFinished(() => popover.dismiss());
  popover.show();
  // One pop must reach the tour although the popover was shown later.
  BackButtonController2.sharedInstence().pop();
  expect([manager.tourView, popover.isShown()]).toEqual([undefined, true]);
});
