/*
 * Checks how listeners are ordered and told apart by the dispatcher, and then how real pointer
 * input reaches a motion listener. The drag is made with each kind of pointer that the gesture
 * helper offers. Its handlers note the last position for each action, so one comparison at the end
 * covers the whole gesture.
 */
import { Event } from 'qv/events/event';
import { EventDispatcher } from 'qv/events/event-dispatcher';
import type { MotionEvent } from 'qv/events/motion-event';
import { MotionEventListener } from 'qv/events/motion-event-listener';
import { POINTER_KINDS, useHand } from 'support/gestures';
import { expect, onTestFinished, test } from 'vitest';

test('listeners run by priority, once for each context and capture flag', () => {
  const dispatcher = new EventDispatcher();
  const heard: string[] = [];
  function listener(this: string) {
    heard.push(this);
  }
  dispatcher.addEventListener('x', listener, 'low');
  dispatcher.addEventListener('x', listener, 'high', true, 10);
  dispatcher.addEventListener('x', listener, 'middle', false, 5);
  // This repeats the first registration, with the same context and capture flag, and adds nothing.
  // The removal below gives no capture flag, so it does not match 'high', which was added with
  // one.
  dispatcher.addEventListener('x', listener, 'low');
  dispatcher.removeEventListener('x', listener, 'high');
  dispatcher.dispatchEvent(new Event('x'));
  expect(heard).toEqual(['high', 'middle', 'low']);
});

test.each(POINTER_KINDS)('a drag by %s is followed beyond the element', async (kind) => {
  const hand = useHand(kind);
  const element = document.body.appendChild(document.createElement('div'));
  // Without `touch-action: none` the browser could take a touch for scrolling and cancel the
  // pointer in mid-drag.
  element.style.cssText = 'position: fixed; inset: 0; width: 50px; height: 50px; touch-action: none';
  const listener = new MotionEventListener(document.createElement('div'));
  onTestFinished(() => {
    listener.destroy();
    element.remove();
  });
  const latest: Record<string, number> = {};
  const note = (event: MotionEvent) => (latest[event.type] = Math.round(event.get_x(0, true) ?? -1));
  const { DOWN, MOVE, UP } = MotionEventListener;
  for (const action of [DOWN, MOVE, UP]) listener.addEventListener(action, note, null, true);
  // The listener was built on another element, and handlers added before the switch must work on
  // the new one.
  listener.element = element;

  await hand.drag(element, { x: 100 });
  // The drag starts in the middle of the 50 pixel box, at 25, and ends 100 further on, well
  // outside it.
  expect(latest).toEqual({ [DOWN]: 25, [MOVE]: 125, [UP]: 125 });
});
