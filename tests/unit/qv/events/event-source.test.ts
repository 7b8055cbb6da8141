/*
 * Binds handlers to event sources, triggers events, and compares which handlers ran, in what order
 * and with which arguments. The newer source is covered for priority, stopping, changes during an
 * event and exact removal. The older source has its own rules for names and argument lists, and
 * collection events are checked for how they fill their paths.
 */
import { IEventSource } from 'qv/core/i-event-source';
import { CollectionEvent } from 'qv/events/collection-event';
import { EventSource, type EventType } from 'qv/events/event-source';
import { expect, test, vi } from 'vitest';

const PING: EventType<[count: number]> = 'ping';

// A higher priority runs first, and among equals the handler added last does. With 5, 10, 5 that
// is index 1, then 2, then 0.
test.each([
  { priorities: [0, 0, 5], order: [2, 1, 0] },
  { priorities: [5, 10, 5], order: [1, 2, 0] },
])('handlers of priorities $priorities run in the order $order', ({ priorities, order }) => {
  const source = new EventSource();
  const calls: number[] = [];
  for (const [index, priority] of priorities.entries()) {
    source.on(PING, () => calls.push(index), null, null, false, priority);
  }
  source.trigger(PING, 1);
  expect(calls).toEqual(order);
});

test('a handler can stop the rest, for that one event', () => {
  const later = vi.fn();
  // The stopping handler is added last, so it runs first. It stops the event only for count 1,
  // which leaves `later` with the second event alone.
  const source = new EventSource().on(PING, later).on(PING, (event, count) => count === 1 && event.stopPropagation());
  source.trigger(PING, 1).trigger(PING, 2);
  expect(later).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ type: 'ping', target: source }), 2);
});

test('an event under way reaches the handlers that it started with', () => {
  const [removed, added] = [vi.fn(), vi.fn()];
  // The newer handler runs first and swaps the registrations while the event is under way.
  // `removed` still gets event 1, and `added` has to wait for event 2.
  const source: EventSource = new EventSource().on(PING, removed).on(PING, () => source.off(PING).on(PING, added));
  source.trigger(PING, 1).trigger(PING, 2);
  expect(removed).toHaveBeenCalledExactlyOnceWith(expect.anything(), 1);
  expect(added).toHaveBeenCalledExactlyOnceWith(expect.anything(), 2);
});

test('off removes only the registrations that match all of its arguments', () => {
  const handler = vi.fn();
  const source = new EventSource().on(PING, handler, 'a').on(PING, handler, 'b');
  // Naming the handler without its context matches neither registration. The second call matches
  // 'a' exactly, so only 'b' is left for event 1, and after `destroy` nobody hears event 2.
  source.off(null, handler).off(PING, handler, 'a').trigger(PING, 1);
  source.destroy().trigger(PING, 2);
  expect(handler.mock.contexts).toEqual(['b']);
});

// A location of 0 is a real position and must give a path, although it is falsy.
test.each([
  { fields: { locations: [2, 5] }, paths: [[2], [5]] },
  { fields: { location: 0 }, paths: [[0]] },
  { fields: {}, paths: [] },
])('promoting $fields gives the paths $paths', ({ fields, paths }) => {
  const event = new CollectionEvent(fields);
  CollectionEvent.promote(event);
  expect(event.paths).toEqual(paths);
});

test('the older source spreads a single list, unbinds by namespace and refuses an empty name', () => {
  const handler = vi.fn();
  const source = new IEventSource().on('ping.mine', handler);
  // The array arrives as two separate arguments, 1 and 2.
  source.trigger('ping', [1, 2]);
  source.off('.mine').trigger('ping', 3);
  expect(handler).toHaveBeenCalledExactlyOnceWith(expect.anything(), 1, 2);
  expect(() => source.trigger('')).toThrow('Invalid event name');
});
