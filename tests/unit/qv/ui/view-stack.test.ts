/*
 * Checks how screens are stacked and what the transitions leave in the inline styles. The stack
 * tests mount a fresh 300 by 200 stack in the body, push and pop views with no transition or a
 * short slide, and read opacity, pointer events and transform from the element around a view. The
 * last test plays a fade directly on two bare elements, without a stack.
 */
import { $ } from 'platform/page';
import { BackButtonController2 } from 'qv/backButton/back-button-controller2';
import { FadeTransition } from 'qv/ui/transitions/fade-transition';
import { SlideTransition2 } from 'qv/ui/transitions/slide-transition2';
import { ViewStack } from 'qv/ui/view-stack';
import { View2 } from 'qv/ui/view2';
import { expect, onTestFinished, test } from 'vitest';

const quick = () => new SlideTransition2({ duration: 20 });
const containerOf = (view: View2) => view.$el.parent()[0].style;

function mountStack(): ViewStack {
  const stack = new ViewStack({ width: 300, height: 200 });
  stack.$el.appendTo('body');
  onTestFinished(() => void stack.$el.remove());
  return stack;
}

test('a push covers the screen below, and the back button brings it back', async () => {
  const stack = mountStack();
  const [a, b] = [new View2(), new View2()];
  await stack.pushView(a, false);
  await stack.pushView(b, quick());
  // Polled because the covered screen may be hidden a little after the promise of the push has
  // resolved.
  await expect.poll(() => containerOf(a).opacity).toBe('0');
  expect([b.width, containerOf(a).pointerEvents, containerOf(b).transform]).toEqual([300, 'none', '']);

  // The pop goes through the shared controller, so the push must have registered itself there.
  // Nothing is awaited, so list and styles must be final when pop() returns.
  BackButtonController2.sharedInstence().pop();
  expect(stack.views).toEqual([a]);
  expect(containerOf(a)).toMatchObject({ opacity: '1', pointerEvents: '', transform: '' });
  expect(containerOf(b)).toMatchObject({ opacity: '0', transform: 'translate(100%, 0px)' });
});

test('a pop in the middle of a push leaves the lower screen visible', async () => {
  const stack = mountStack();
  const a = new View2();
  stack.pushView(a, false);
  const pushed = stack.pushView(new View2(), quick());
  await Promise.all([stack.popView(new SlideTransition2({ duration: 80 })), pushed]);
  expect(containerOf(a)).toMatchObject({ opacity: '1', transform: '' });
});

test('the last screen cannot be popped, nor can the stack pop to a stranger', () => {
  const stack = mountStack();
  stack.pushView(new View2(), false);
  // A refused popView() still returns a resolved promise, while popToView() throws synchronously
  // for an unknown view.
  expect(stack.popView().state()).toBe('resolved');
  expect(() => stack.popToView(new View2())).toThrow('Failed to find View in ViewStack');
  expect(stack.views).toHaveLength(1);
});

test('a fade reports its end by event before its promise, and reversed undoes itself', async () => {
  const [fromView, toView] = [document.createElement('div'), document.createElement('div')];
  const fade = new FadeTransition({ fromView, toView, duration: 10 });
  const order: string[] = [];
  $(fade).one('transitionEnd', () => order.push('event'));
  await fade.play().done(() => order.push('promise'));
  expect([...order, fromView.style.opacity, toView.style.opacity]).toEqual(['event', 'promise', '0', '1']);
  // The finished transition is reused, so reversing has to swap both end opacities back.
  await fade.reverse();
  expect([fromView.style.opacity, toView.style.opacity]).toEqual(['1', '0']);
});
