/*
 * Runs navigation stacks in a real page and watches screens, bar and back key together.
 * Transitions take time and requests made meanwhile wait in a queue, so tests either poll for the
 * resting state or push in a way that finishes before the call returns. The stack, the back key's
 * handlers and the bar must agree after each sequence: a pop removes the screen, its handler and
 * its title. Sizes are those of the stage, 400 by 600, with a bar of 44.
 */
import { $ } from 'platform/page';
import { setProperties } from 'platform/set-properties';
import { BackButtonController2 } from 'qv/backButton/back-button-controller2';
import { NavigationController, type NavigationControllerOptions } from 'qv/ui/navigation-controller';
import { NavigationItem } from 'qv/ui/navigation-item';
import { SlideTransition } from 'qv/ui/transitions/slide-transition';
import type { ViewController } from 'qv/ui/view-controller';
import { exitApp, useDeviceHost } from 'support/device';
import { useHand } from 'support/gestures';
import { LIFE_CYCLE, plainScreen, recordEvents, useStage } from 'support/screens';
import { loadStrings } from 'support/strings';
import { beforeAll, describe, expect, onTestFinished, test, vi } from 'vitest';

useDeviceHost();
beforeAll(() => loadStrings());

function showStack(options: NavigationControllerOptions = {}): NavigationController {
  const navigation = new NavigationController({ rootViewController: plainScreen('root'), ...options });
  // The element has to be in the page before the layout is requested, since there is nothing to
  // measure otherwise.
  useStage().append(navigation.el);
  navigation.requestLayout();
  onTestFinished(() => navigation.destroy());
  return navigation;
}

const titles = ({ viewControllers }: NavigationController) => viewControllers.map(({ title }) => title);
/**
 * While two titles are visible this joins their texts, so a comparison during a transition fails
 * and has to be polled.
 */
const barTitle = ({ navigationBar }: NavigationController) => navigationBar.$el.find('h4:visible').text();
const arrival = (screen: ViewController) => expect.poll(() => screen._isVisible).toBe(true);

/** The top screen and its title are all that shows, opaque and in their places. */
async function expectAtRest(navigation: NavigationController, title: string): Promise<void> {
  // At rest this finds exactly two elements, one screen and one title. An outgoing one that is
  // still visible makes the list longer and keeps the poll waiting.
  const $shown = () => navigation.$el.find('.navigation-view:visible, .nav-middle-view > :visible');
  const looks = (element: HTMLElement) => [element.textContent, $(element).css('opacity'), $(element).css('transform')];
  const atRest = [title, '1', 'none'];
  await expect.poll(() => $shown().toArray().map(looks)).toEqual([atRest, atRest]);
}

test('quick pushes arrive one after another; the back key pops one at a time and then leaves the app', async () => {
  const navigation = showStack();
  const log: string[] = [];
  const screens = ['a', 'b', 'c'].map((title) => plainScreen(title));
  for (const screen of screens) {
    recordEvents(screen, ['view_will_appear', 'view_did_appear'], log, `${screen.title} `);
    navigation.pushViewController(screen);
  }
  // The first push enters the stack at once; b and c wait for its transition to end.
  expect(titles(navigation)).toEqual(['root', 'a']);
  const inputOf = (screen: ViewController) => getComputedStyle(screen.el).pointerEvents;
  // An arriving screen takes no pointer input until its transition is over.
  expect(inputOf(screens[0])).toBe('none');
  await arrival(screens[2]);
  expect(inputOf(screens[2])).toBe('auto');
  // The order proves that the pushes do not overlap: each screen has fully appeared before the
  // next one starts.
  expect(log).toEqual(['a', 'b', 'c'].flatMap((title) => [`${title} view_will_appear`, `${title} view_did_appear`]));
  await expectAtRest(navigation, 'c');

  const backKey = BackButtonController2.sharedInstence();
  backKey.pop();
  await expectAtRest(navigation, 'b');
  backKey.pop();
  // The second press comes during the first pop. It must be queued as a pop of its own, neither
  // lost nor taken as leaving the app.
  backKey.pop();
  await expectAtRest(navigation, 'root');
  // Popped screens have given up their views.
  expect(screens.filter((screen) => screen.isViewLoaded())).toEqual([]);
  expect(exitApp).not.toHaveBeenCalled();
  backKey.pop();
  expect(exitApp).toHaveBeenCalledOnce();
});

test('a pop queued behind its push, and behind a request with nothing to do, still ends at rest', async () => {
  const navigation = showStack();
  const screen = plainScreen('a');
  const log = recordEvents(screen, LIFE_CYCLE);
  navigation.pushViewController(screen);
  // By the time this request is served, the screen is already on top and nothing has to move. It
  // must still let the queue go on, or the pop behind it would never run.
  navigation.popToViewController(screen);
  navigation.popViewController(null);
  await expect.poll(() => log).toEqual(LIFE_CYCLE);
  await expectAtRest(navigation, 'root');
});

test('after a pop to the root, the back key leaves the holder of the stack', async () => {
  const closeHolder = vi.fn();
  const navigation = showStack();
  // The holder's handler is registered before the pushes and so lies beneath those of the screens.
  // If a screen popped on the way to the root left its handler behind, the single press below
  // would not reach the holder.
  BackButtonController2.sharedInstence().push(closeHolder, navigation.el);
  for (const title of ['a', 'b']) navigation.pushViewController(plainScreen(title));
  navigation.popToRootViewController();
  await expect.poll(() => titles(navigation)).toEqual(['root']);
  BackButtonController2.sharedInstence().pop();
  expect(closeHolder).toHaveBeenCalledOnce();
});

test('a back button that is tapped after the back key has overtaken it does nothing more', async () => {
  const backKey = BackButtonController2.sharedInstence();
  const closeHolder = vi.fn();
  const navigation = showStack();
  const [a, b] = ['a', 'b'].map((title) => plainScreen(title));
  backKey.push(closeHolder, navigation.el);
  for (const screen of [a, b]) navigation.pushViewController(screen);
  await arrival(b);

  backKey.pop();
  backKey.pop();
  // The pop of a has been requested by the second press but is still waiting. The tap on a's own
  // button must not request another or use up the holder's handler, which the last press then
  // calls exactly once.
  a.navigationItem.elementsOf('leftContent').trigger('tap');
  await expectAtRest(navigation, 'root');
  backKey.pop();
  expect(closeHolder).toHaveBeenCalledOnce();
});

test('thirty screens cost the covered ones their views, and the root comes back whole', async () => {
  const navigation = showStack();
  for (let depth = 1; depth < 30; depth++) {
    const screen = plainScreen(String(depth), { destructionPolicy: depth === 5 ? 'never' : 'auto' });
    // With no transition and both flags false, the push is complete when the call returns, so the
    // loop builds the stack without waiting.
    navigation.pushViewController(screen, null, false, false);
  }
  // The root and 29 pushes make thirty screens. Of the covered ones, just the screen whose policy
  // is never keeps its view; even the root has lost its own.
  expect(navigation.viewControllers.filter((each) => each.isViewLoaded()).map(({ title }) => title)).toEqual([
    '5',
    '29',
  ]);
  navigation.popToRootViewController(new SlideTransition());
  await expectAtRest(navigation, 'root');
  // The root's view is built anew on the way back and must be laid out again: below the bar of 44,
  // and 600 - 44 = 556 high.
  expect(navigation.topViewController?.el.getBoundingClientRect()).toMatchObject({ top: 44, height: 556 });
});

test('a stack that was itself covered and destroyed comes back with its screens', () => {
  // This policy gives up the view as soon as one screen covers it, without the depth of the test
  // above.
  const inner = new NavigationController({ rootViewController: plainScreen('one'), destructionPolicy: 'always' });
  inner.pushViewController(plainScreen('two'), null, false, false);
  const outer = showStack({ rootViewController: inner, headerHidden: true });
  outer.pushViewController(plainScreen('cover'), null, false, false);
  expect(inner.isViewLoaded()).toBe(false);
  outer.popToRootViewController();
  expect(titles(inner)).toEqual(['one', 'two']);
  // The outer stack has no header, so the 44 pixels above the screen are the inner stack's own
  // bar. The inner screens survive the loss of the view because the list of controllers is kept
  // apart from it.
  expect(inner.topViewController?.el.getBoundingClientRect()).toMatchObject({ top: 44, height: 556 });
});

test('the back button bears the label of the screen below and answers only once', async () => {
  const navigation = showStack();
  const [first, second] = [plainScreen('a'), plainScreen('b')];
  first.navigationItem.backButtonLabel = '<A>';
  navigation.pushViewController(first, null);
  navigation.pushViewController(second, null);
  const [$firstBack, $secondBack] = [first, second].map((each) => each.navigationItem.elementsOf('leftContent'));
  // The label comes from the item of the screen underneath: the root has none, which gives the
  // default, while a supplies its own, shown as text and not as markup.
  expect([$firstBack.text(), $secondBack.text()]).toEqual(['Back', '<A>']);
  await useHand().tap($secondBack[0]);
  // A second tap on the same button, which belongs to b, must not pop a as well.
  $secondBack.trigger('tap');
  expect(titles(navigation)).toEqual(['root', 'a']);
});

test('an immediate push is popped with its transition from the next frame on', async () => {
  const navigation = showStack();
  navigation.pushViewController(plainScreen('a'), undefined, true, false);
  await expectAtRest(navigation, 'a');
  // Within the same frame the pop could still be immediate. One frame later it runs with its
  // transition, as a remaining in the stack right after the call shows.
  await new Promise(requestAnimationFrame);
  navigation.popToRootViewController();
  expect(titles(navigation)).toEqual(['root', 'a']);
  await expectAtRest(navigation, 'root');
});

test('with smart events the top screen appears only when the stack does', () => {
  const root = plainScreen('root');
  const navigation = showStack({ rootViewController: root, smartEvents: true });
  expect(root._isVisible).toBe(false);
  // The stack's own event is passed on to its top screen, which has been held back until then.
  navigation.trigger('view_did_appear');
  expect(root._isVisible).toBe(true);
  expect(root.presentingNavigationController).toBe(navigation);
});

test('a height that is asked for includes the bar, however often the stack is laid out', () => {
  const navigation = showStack();
  navigation.requestLayout(300, 200);
  // The second layout has no size of its own and keeps the 200. If the bar were taken off the
  // already reduced height again, the screen would shrink from 156 to 112.
  navigation.requestLayout();
  expect([navigation.el.offsetHeight, navigation.topViewController?.el.offsetHeight]).toEqual([200, 156]);
  navigation.hideNavigationBar(false);
  navigation.requestLayout();
  // Without the bar the screen gets the full 200 and starts at the top.
  expect(navigation.topViewController?.el.getBoundingClientRect()).toMatchObject({ top: 0, height: 200 });
});

test('a screen that takes a new item on its way out leaves the bar to the screen below', async () => {
  const navigation = showStack();
  const screen = plainScreen('loading');
  navigation.pushViewController(screen, null);
  navigation.popViewController(new SlideTransition());
  // The new item arrives while the screen is sliding out. If the bar took it up, "loaded" would
  // replace or join the root's title.
  screen.navigationItem = setProperties(new NavigationItem(), { middleContent: 'loaded' });
  await expectAtRest(navigation, 'root');
});

test('a full-screen screen covers the bar until it is popped', async () => {
  const navigation = showStack();
  const screen = plainScreen('a', { fullScreenLayout: true });
  navigation.pushViewController(screen, null, false, false);
  expect(screen.el.getBoundingClientRect()).toMatchObject({ top: 0, height: 600 });
  // The screen reaches up to 0 and takes all 600 pixels, so no title may remain visible behind it.
  await expect.poll(() => barTitle(navigation)).toBe('');
  navigation.popToRootViewController();
  await expectAtRest(navigation, 'root');
});

describe('replacing', () => {
  test.each([true, false])('the top screen cross-fades (destroyOld: %s)', async (destroyOld) => {
    const navigation = showStack();
    const [old, screen] = [navigation.viewControllers[0], plainScreen('new')];
    navigation.replaceViewControllerAt(screen, 0, null, destroyOld);
    await arrival(screen);
    await expect.poll(() => barTitle(navigation)).toBe('new');
    // The last argument decides about the view alone: the old screen has disappeared in both
    // cases, but its view stays loaded unless it was to be destroyed.
    expect([old._isVisible, old.isViewLoaded()]).toEqual([false, !destroyOld]);
  });

  test('a screen that takes a new item on its way in has it on the bar when it arrives', async () => {
    const navigation = showStack();
    const screen = plainScreen('loading');
    navigation.replaceViewControllerAt(screen, 0);
    // The counterpart of the pop with a late item: here the screen is arriving, so the item
    // assigned during the transition has to win over the first one.
    screen.navigationItem = setProperties(new NavigationItem(), { middleContent: 'loaded' });
    await expect.poll(() => barTitle(navigation)).toBe('loaded');
  });

  test('a covered screen changes silently', async () => {
    const navigation = showStack();
    const screen = plainScreen('new');
    const log = recordEvents(screen, LIFE_CYCLE);
    navigation.pushViewController(plainScreen('top'), null, false, false);
    navigation.replaceViewControllerAt(screen, 0);
    // The replaced screen lies beneath the top one, so it gets no life-cycle events and the bar
    // keeps its title. It shows once the pop uncovers it.
    expect([log, barTitle(navigation)]).toEqual([[], 'top']);
    navigation.popToRootViewController();
    await expectAtRest(navigation, 'new');
  });
});

test('bad requests are refused and change nothing', () => {
  const navigation = showStack();
  // With the root alone, index 1 is just past the end. Each call throws at once instead of putting
  // a request into the queue.
  expect(() => navigation.popToViewControllerAtIndex(1)).toThrow('popToViewControllerAtIndex: index is out of bounds.');
  expect(() => navigation.replaceViewControllerAt(plainScreen('a'), -1)).toThrow('index is out of bounds.');
  expect(() => navigation.popToViewController(plainScreen('a'))).toThrow('viewController not found or is invalid.');
  expect(titles(navigation)).toEqual(['root']);
});

describe('the bar', () => {
  test('centres the title, as text, between parts of unequal width', () => {
    const root = plainScreen('<b>');
    root.navigationItem.rightContent = $('<div>').width(96);
    const { navigationBar } = showStack({ rootViewController: root });
    expect(navigationBar.$el.find('b')).toHaveLength(0);
    const { left, right } = navigationBar.$el.find('h4')[0].getBoundingClientRect();
    // 200 is the middle of the 400 pixel stage. The part of 96 on the right does not shift the
    // title to the middle of the remaining space.
    expect((left + right) / 2).toBeCloseTo(200, 0);
  });

  test.each([
    { width: 260, left: 40 },
    { width: 500, left: 0 },
  ])('moves a title of $width pixels aside where that shows more of it', ({ width, left }) => {
    const root = plainScreen('');
    const $title = $('<div>').width(width);
    root.navigationItem.middleContent = $title;
    root.navigationItem.rightContent = $('<div>').width(96);
    showStack({ rootViewController: root });
    // Centred on 200, the title of 260 would reach from 70 to 330, past the limit of 300 set by
    // the right part, so it moves 30 to the left. The title of 500 cannot fit at all and is cut to
    // 0 through 300.
    expect($title[0].getBoundingClientRect()).toMatchObject({ left, right: 300 });
  });

  test('follows a new title without disturbing the other parts', async () => {
    const root = plainScreen('old');
    const $field = $('<input>');
    const onPing = vi.fn();
    root.navigationItem.rightContent = $field.on('ping', onPing);
    const navigation = showStack({ rootViewController: root });
    $field[0].focus();
    root.title = 'new';
    await expect.poll(() => barTitle(navigation)).toBe('new');
    // Rebuilding the right part would cost the field its focus and its listener. The ping is
    // triggered inside this comparison and counted on the next line.
    expect(document.activeElement).toBe($field.trigger('ping')[0]);
    expect(onPing).toHaveBeenCalledOnce();
  });

  test.each([
    { direction: 'left', left: '-100%, 0px', middle: '-50%, 0px', right: '0%, 0px' },
    { direction: 'down', left: '0px, 100%', middle: '0px, 100%', right: '0px, 100%' },
  ])('moves the covered parts in step with a slide $direction', ({ direction, left, middle, right }) => {
    const root = plainScreen('root');
    Object.assign(root.navigationItem, { leftContent: $('<i>'), rightContent: $('<i>') });
    const navigation = showStack({ rootViewController: root });
    navigation.pushViewController(plainScreen('a'), new SlideTransition({ direction }), false, false);
    // Index 0 is the root's item, now covered. The root was given side parts above so that all
    // three holders exist.
    const { $leftEl, $middleEl, $rightEl } = navigation.navigationBar.itemElements[0];
    // The inline style keeps the percentages, whereas the computed one would turn them into a
    // matrix in pixels. To the left, the parts move by different shares: the full width, half of
    // it, and not at all.
    const transforms = [$leftEl, $middleEl, $rightEl].map(($holder) => $holder?.[0].style.transform);
    expect(transforms).toEqual([left, middle, right].map((offset) => `translate(${offset})`));
  });
});
