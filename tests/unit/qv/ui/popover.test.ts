/*
 * Exercises a popover in a real page: its events, focus, dismissal, placement, and how it follows
 * the size of its content. `makePopover` builds one with a body 100 pixels high and logs its
 * events into an array that goes on growing, so tests poll the log or the geometry where a
 * transition has to end first. With the transition turned off, the events have been sent by the
 * time that the showing call returns. Tests that resize the window register the way back to 1024 ×
 * 768 beforehand, so that a failure cannot spoil the next test.
 */
import { nextEvent } from 'platform/next-event';
import { $ } from 'platform/page';
import { Alert } from 'qv/ui/alert';
import { NavigationController } from 'qv/ui/navigation-controller';
import { Popover } from 'qv/ui/popover';
import { POINTER_KINDS, useHand } from 'support/gestures';
import { plainScreen, recordEvents, useStage } from 'support/screens';
import { loadStrings } from 'support/strings';
import { beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';

beforeAll(() => loadStrings());

const CYCLE = ['will_show', 'show', 'will_dismiss', 'dismiss'];
const OUTSIDE = { x: 900, y: 700 };

function makePopover(settings: Partial<Popover> = {}) {
  const popover = new Popover();
  popover.content = $('<div>').append($('<div>').height(100));
  // Follows the default content, so that settings can replace it.
  Object.assign(popover, settings);
  onTestFinished(async () => {
    // A blocked popover would refuse the dismissal and stay on the page for the next test.
    popover.blockDismiss = false;
    popover.dismiss();
    await expect.poll(() => popover.isShown()).toBe(false);
  });
  const log = recordEvents(popover, CYCLE);
  return { popover, log, shown: () => expect.poll(() => log).toContain('show') };
}

/** Whether the page can be scrolled with the wheel in the corner of the window. */
function wheelReachesPage(): boolean {
  // dispatchEvent() returns false once a listener has cancelled the event, so false means that the
  // page is held still.
  const wheel = new WheelEvent('wheel', { bubbles: true, cancelable: true, clientX: 1, clientY: 1 });
  return document.body.dispatchEvent(wheel);
}

test.each(POINTER_KINDS)('a press by %s closes it from outside only, and does not reach the page', async (kind) => {
  const hand = useHand(kind);
  const onPage = vi.fn();
  useStage({ width: '100%', height: '100%' }).on('tap click', onPage);
  const { popover, log, shown } = makePopover({ showShade: true });
  popover.showAt(300, 100);
  await shown();
  // The width of 320 is centred on x = 300, hence left = 300 - 160 = 140.
  expect(popover.el.getBoundingClientRect()).toMatchObject({ left: 140, top: 116, width: 320, height: 100 });
  expect(wheelReachesPage()).toBe(false);

  await hand.tap(popover.el);
  expect(log).not.toContain('will_dismiss');
  // The popover has gone by the time that a slow finger lets go.
  await hand.press(OUTSIDE);
  // The whole cycle runs while the finger is still down, because the press dismisses and not the
  // release. The release and a click after it must still be kept from the page, although the
  // popover and its shade are gone by then.
  await expect.poll(() => log).toEqual(CYCLE);
  expect($('.popover, .popover-shade, .popover-anchor')).toHaveLength(0);
  await hand.release();
  // Leaves time for a click that comes late, which the next check would otherwise miss.
  await hand.hold(100);
  expect(onPage).not.toHaveBeenCalled();
  expect(wheelReachesPage()).toBe(true);
});

test.each(POINTER_KINDS)('answering an alert above it by %s leaves it open', async (kind) => {
  const hand = useHand(kind);
  const { popover, log } = makePopover({ useShowTransition: false });
  popover.showAt(100, 20);
  // The alert lies outside the element of the popover, yet a press on it must not count as a press
  // outside.
  const answer = Alert.show('Sure?');
  await hand.tap($('.alert button')[0]);
  await answer;
  await expect.poll(() => $('.alert, .alert-shade').length).toBe(0);
  expect(log).toEqual(['will_show', 'show']);
});

test('opened with a key it takes the focus, and gives it back', async () => {
  const { popover, shown } = makePopover();
  const [opener] = $('<button>Open</button>')
    .on('click', () => popover.showAt(300, 100))
    .appendTo(useStage());
  await userEvent.tab();
  expect(document.activeElement).toBe(opener);
  await userEvent.keyboard('{Enter}');
  // The focus moves before the transition has ended, so this check comes ahead of shown().
  expect(document.activeElement).toBe(popover.el);
  await shown();
  await userEvent.keyboard('{Escape}');
  expect(document.activeElement).toBe(opener);
});

test('Escape closes it, even on its way in, and it can be shown again', async () => {
  const { popover, log } = makePopover();
  popover.show();
  await userEvent.keyboard('{Escape}');
  await expect.poll(() => log).toEqual(CYCLE);
  popover.show();
  // Dismissed in the same turn in which it was shown, it must still send the four events in order.
  popover.dismiss();
  await expect.poll(() => log).toEqual([...CYCLE, ...CYCLE]);
});

test('a blocked popover reports the attempt and stays', () => {
  const { popover, log } = makePopover({ blockDismiss: true, useShowTransition: false });
  popover.show();
  popover.dismiss();
  // will_dismiss is sent even when the popover is blocked, so a listener can learn of the attempt;
  // only dismiss is held back.
  expect([log, popover.$el.is('.out')]).toEqual([CYCLE.slice(0, 3), false]);
});

test('the dismissing press can be passed on as a click', async () => {
  const onClick = vi.fn();
  const $stage = useStage().on('click', ({ originalEvent }) => onClick(originalEvent?.applicationEvent));
  const { popover } = makePopover({ allowDismissEventPassthrough: true, useShowTransition: false });
  popover.showAt(800, 100);
  await useHand().tap($stage[0]);
  expect(onClick).toHaveBeenCalledWith(true);
});

test('a bad anchor or a failed layout leaves nothing behind, and the next showing works', async () => {
  const screen = plainScreen('A');
  const { popover, shown } = makePopover({ showShade: true });
  popover.content = screen;
  expect(() => popover.show($())).toThrow('Popover.show: anchor must be an Element or a valid');
  // Makes only the first measuring throw. The show() further down uses the same screen and
  // measures normally.
  vi.spyOn(screen, 'measure').mockImplementationOnce(() => expect.unreachable());
  expect(() => popover.showAt(50, 50)).toThrow();
  expect($('.popover, .popover-shade, .popover-anchor')).toHaveLength(0);
  // The hold on the page's scrolling has to be undone together with the elements, or the page
  // would stay stuck without a popover to dismiss.
  expect(wheelReachesPage()).toBe(true);
  popover.show();
  await shown();
  expect(screen._isVisible).toBe(true);
});

test('without room beside its anchor it is centred, and stays so when the window changes', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const { popover } = makePopover({ useShowTransition: false });
  popover.showAt(500, 5000);
  expect(warn).toHaveBeenCalledOnce();
  // Centred in the window: (1024 - 320) / 2 = 352 and (768 - 100) / 2 = 334. At 300 × 400 a margin
  // of 5 on both sides leaves a width of 290, and the top becomes (400 - 100) / 2 = 150.
  expect(popover.el.getBoundingClientRect()).toMatchObject({ left: 352, top: 334 });
  onTestFinished(() => page.viewport(1024, 768));
  await page.viewport(300, 400);
  await expect.poll(() => popover.el.getBoundingClientRect()).toMatchObject({ left: 5, width: 290, top: 150 });
});

test('where a low window has no room for its minimum, it shrinks to the room, and its screen with it', async () => {
  const screen = plainScreen('tall', {}, 900);
  const { popover } = makePopover({ useShowTransition: false, minHeight: 470, maxHeight: 470 });
  popover.content = screen;
  onTestFinished(() => page.viewport(1024, 768));
  await page.viewport(932, 430);
  popover.showAt(500, 40);
  // The room ends 5 pixels above the lower edge, at 425, which leaves 425 - 56 = 369. That is less
  // than the minimum of 470, so the room outranks the minimum. In a window 700 high the popover
  // would end at 526, and it gets its 470 back.
  expect(popover.el.getBoundingClientRect()).toMatchObject({ top: 56, bottom: 425 });
  expect(popover.$el.find('.popover-body-content').outerHeight()).toBe(369);
  expect(screen.el.offsetHeight).toBeLessThanOrEqual(369);
  await page.viewport(932, 700);
  await expect.poll(() => popover.el.offsetHeight).toBe(470);
});

test('it is named by the title on its bar, or else by its label', () => {
  const navigation = new NavigationController({ rootViewController: plainScreen('Filters') });
  for (const [content, name] of [[navigation, 'Filters'] as const, [$('<p>'), 'Library'] as const]) {
    const popover = new Popover({ label: 'Library' });
    popover.content = content;
    popover.show();
    onTestFinished(() => popover.dismiss());
    // The test dismisses neither popover before its end, so the name has to pick out the right
    // one.
    expect(page.getByRole('dialog', { name, exact: true }).elements()).toEqual([popover.el]);
  }
});

test('a window that changed while it was popping in is caught up with', async () => {
  const { popover, shown } = makePopover();
  onTestFinished(() => page.viewport(1024, 768));
  // Keeps a timer from ending the pop-in while the window changes.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  popover.show();
  const [popIn] = popover.el.getAnimations();
  popIn.pause();
  // Listening starts before the change, or the event could be missed.
  const resized = nextEvent(window, 'resize');
  await page.viewport(300, 400);
  await resized;
  // Timers that were set while faked do not fire after this, so the showing has to end through
  // finish() on the animation.
  vi.useRealTimers();
  popIn.finish();
  await shown();
  expect(popover.el.getBoundingClientRect()).toMatchObject({ left: 5, width: 290, top: 150 });
});

test('following both dimensions, it is as wide as its widest node and as high as all of them', () => {
  const content = $('<p style="width: 200px; height: 40px; margin: 0"></p><p style="width: 300px; height: 60px"></p>');
  const { popover } = makePopover({ content, resizeRule: 'both' });
  popover.show();
  // The widest node gives max(200, 300) = 300, and the heights add up to 40 + 60 = 100.
  expect([popover.width, popover.height]).toEqual([300, 100]);
});

test('a stack of screens lends it its bar, and resizes it smoothly as far as its limit', async () => {
  const navigation = new NavigationController({ rootViewController: plainScreen('root') });
  const { popover, shown } = makePopover({ maxHeight: 400 });
  popover.content = navigation;
  popover.showAt(500, 50);
  await shown();
  expect(popover.$el.find('.popover-header h4').text()).toBe('root');
  // The bar takes 44 and the screen 100. At the limit of 400 the same bar leaves 356 for the
  // stack.
  expect(popover.el.offsetHeight).toBe(144);

  const transitions: unknown[] = [];
  // transitionrun bubbles up from the content, so the target is compared to count only the
  // popover's own transitions.
  popover.el.addEventListener(
    'transitionrun',
    (event) => event.target === popover.el && transitions.push(event.propertyName),
  );
  navigation.pushViewController(plainScreen('tall', {}, 900), null, false, false);
  await expect.poll(() => [popover.el.offsetHeight, navigation.el.offsetHeight]).toEqual([400, 356]);
  navigation.popToRootViewController();
  await expect.poll(() => popover.el.offsetHeight).toBe(144);
  await expect.poll(() => transitions).toContain('height');
});

test('a modal one slides up from below its shade and keeps its size', async () => {
  const navigation = new NavigationController({ rootViewController: plainScreen('root') });
  const { popover, shown } = makePopover({ modal: true, height: 440 });
  popover.content = navigation;
  popover.show();
  // The top edge starts where the shade ends, which is just out of sight.
  expect(popover.el.getBoundingClientRect().top).toBe($('.popover-shade').height());
  await shown();
  navigation.pushViewController(plainScreen('tall', {}, 900), null, false, false);
  // (768 - 440) / 2 = 164. The tall screen changes neither value and is given 440 - 44 = 396.
  await expect.poll(() => popover.el.getBoundingClientRect()).toMatchObject({ top: 164, height: 440 });
  expect(navigation.topViewController?.el.offsetHeight).toBe(396);
});
