/*
 * Checks templates, observables, the tap event and transitions as the page module offers them.
 * Boxes made by show lie fixed at the top left corner, so the places of the hand are page
 * coordinates as well; those with the class subject are removed after each test. run wraps
 * transition in a promise that its complete callback fulfils.
 */
import { $, transition } from 'platform/page';
import { POINTER_KINDS, useHand } from 'support/gestures';
import { afterEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';

function show(markup: string): JQuery {
  return $(markup).css({ position: 'fixed', left: 0, top: 0, width: 200, height: 200 }).appendTo(document.body);
}

afterEach(() => void $('.subject').remove());

test('templates and observables work on this version of the page library', () => {
  const model = { name: '<b>', tags: { a: 1 } };
  const changed = vi.fn();
  $(model).on('propertyChange', changed);
  $.observable(model).setProperty('name', '<i>');
  expect($.templates('{{>name}}{{props tags}} {{:key}}{{/props}}').render(model)).toBe('&lt;i&gt; a');
  expect(changed).toHaveBeenCalledOnce();
});

describe.each(POINTER_KINDS)('tap by %s', (kind) => {
  test('fires once, bubbles, can be delegated and tells where', async () => {
    const hand = useHand(kind);
    const $outer = show('<div class="subject"><p style="margin: 0; height: 100%"></p></div>');
    const heard: unknown[] = [];
    $outer.find('p').on('tap', () => void heard.push('inner'));
    $outer.on('tap.Test', 'p', ({ pageX = 0, pageY = 0 }) => void heard.push([Math.round(pageX), Math.round(pageY)]));
    const clicked = vi.fn();
    $outer.on('click', clicked);

    await hand.tap({ x: 40, y: 60 });
    // The click comes after the tap, so waiting for it gives a second tap time to show.
    await expect.poll(() => clicked).toHaveBeenCalled();
    expect(heard).toEqual(['inner', [40, 60]]);
  });

  test('does not fire for a drag, even one that comes back', async () => {
    const hand = useHand(kind);
    const tapped = vi.fn();
    show('<div class="subject" style="touch-action: none"></div>').on('tap', tapped);
    await hand.press({ x: 100, y: 50 });
    await hand.move({ y: 60 });
    // Back at the starting point the distance is zero, so the tap has to be ruled out by the way
    // there, not by where the release happens.
    await hand.move({ y: -60 });
    await hand.release();
    expect(tapped).not.toHaveBeenCalled();
  });
});

test('a button is tapped from the keyboard, also where clicks name no pointer', async () => {
  const tapped = vi.fn();
  const $button = show('<div class="subject"><button>OK</button></div>').on('tap', tapped).find('button');
  $button.on('tap', () => undefined)[0].focus();
  await userEvent.keyboard('{Enter}');
  expect(tapped).toHaveBeenCalledOnce();

  const { pointerType } = Object.getOwnPropertyDescriptors(PointerEvent.prototype);
  onTestFinished(() => void Object.defineProperty(PointerEvent.prototype, 'pointerType', pointerType));
  // Without the property a click tells nothing of its pointer, as where it is a plain mouse event.
  // Enter before, Enter now and the click then make three taps.
  Reflect.deleteProperty(PointerEvent.prototype, 'pointerType');
  await userEvent.keyboard('{Enter}');
  await userEvent.click($button[0]);
  expect(tapped).toHaveBeenCalledTimes(3);
});

describe('transition', () => {
  const run = (target: JQuery, styles: Parameters<typeof transition>[1]) =>
    new Promise<void>((complete) => transition(target, styles, { duration: 30, complete }));

  test('animates, keeps the other parts of the transform and cleans up', async () => {
    const $box = show('<div class="subject"></div>');
    // Sets the starting state at once. The next call names neither y nor scale, which have to
    // survive in the shared transform; its two animations are the transform and the opacity.
    transition($box, { x: 10, y: '50%', scale: 2 }, { duration: 0 });
    const arrival = run($box, { x: 30, opacity: 0.5 });
    expect($box[0].getAnimations()).toHaveLength(2);
    await arrival;
    expect($box[0].style).toMatchObject({ transform: 'translate(30px, 50%) scale(2)', opacity: '0.5', transition: '' });
  });

  // In these cases the browser runs no transition and reports no end of one, so completion cannot
  // rest on that event.
  test.each([
    ['unchanged', () => show('<div class="subject" style="opacity: 0"></div>')],
    ['hidden', () => show('<div class="subject" hidden></div>')],
    ['detached', () => $('<div>')],
    ['missing', () => $()],
  ])('completes on an element that is %s', async (_, make) => {
    await expect(run(make(), { opacity: 0 })).resolves.toBeUndefined();
  });

  test('completes at once without a duration', () => {
    const complete = vi.fn();
    transition($('<div>'), { x: 1 }, { duration: 0, complete });
    expect(complete).toHaveBeenCalledOnce();
  });
});
