/*
 * Checks what becomes of errors that nobody handles, first with the developer log alone and then
 * with a reporting client attached. In the first part, exceptions come from event handlers,
 * callbacks and promises, and the log must hold each unhandled one once. In the second, fetch is
 * replaced so that the reports can be read from posted, and fake timers step through the limits on
 * how often a report is sent. Both parts use the wrapped function fail to raise errors, and a last
 * test covers the copying that keeps data small.
 */
import { noop } from 'es-toolkit';
import { ErrorReportingClient, type Report } from 'platform/error-reporting-client';
import { getLogger } from 'platform/logging';
import { $ } from 'platform/page';
import { Cancel } from 'qv/api/cancel';
import { toDeferred } from 'qv/execution/to-deferred';
import { cutCopy } from 'qv/logging/cut-copy';
import { DevAppender } from 'qv/logging/dev-appender';
import { ErrorReporter } from 'qv/logging/error-reporter';
import { failureOf } from 'support/accounts';
import { afterEach, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';

/**
 * The wrapper catches what is thrown, which is why the tests can call fail without a try. The
 * second parameter is unused; it gives a test an argument whose value must not turn up in a
 * report.
 */
const fail = ErrorReporter.wrap((error: unknown, _secret?: string) => {
  throw error;
});

beforeEach(() => void vi.spyOn(console, 'error').mockReturnValue());

describe('before a client has loaded', () => {
  test('a throwing handler or callback is logged, and its neighbours run', () => {
    const log = new DevAppender();
    getLogger('qv').addAppender(log);
    const neighbour = vi.fn();
    const thrower = (error: Error) => () => {
      throw error;
    };

    $('<button>')
      .on('tap', thrower(new Error('In a handler')))
      .on('tap', neighbour)
      .trigger('tap');
    $.Deferred()
      .done([thrower(new Error('In a callback')), neighbour])
      .resolve(1, 2);
    // An error with this mark counts as dealt with, so the log ends with two events, not three.
    fail(Object.assign(new Error('Dealt with'), { _isHandledError: true }));

    // Once from the tap and once from the resolved Deferred, which passes it 1 and 2. Each call
    // comes after a neighbour has thrown.
    expect(neighbour).toHaveBeenCalledTimes(2);
    expect(neighbour).toHaveBeenLastCalledWith(1, 2);
    expect(log.toJSON()).toMatch(/In a handler.*In a callback/s);
    expect(log.events).toHaveLength(2);
    expect(console.error).toHaveBeenCalledTimes(2);
  });

  test('an exception that no promise passes on to anybody is logged once, and an ordinary failure never', async () => {
    const log = new DevAppender();
    getLogger('qv').addAppender(log);
    const load = async (failure: unknown) => {
      throw failure;
    };
    const thrower = (message: string) => () => {
      throw new Error(message);
    };
    const done = $.Deferred().resolve();

    load(new Error('async'));
    // No link of this chain handles a rejection: the noop passed to then is for success, and
    // always merely observes. The error passes through several promises and must still be logged
    // once.
    done.then(thrower('then')).then(noop).always(noop);
    // done listens for success alone, so the converted failure is heard by nobody.
    toDeferred(load(new Error('converted'))).done(noop);
    for (const ordinary of [new Cancel(), { status: 403 }, undefined, new DOMException('Stopped', 'AbortError')]) {
      load(ordinary);
      $.Deferred().reject(ordinary).then(noop);
    }
    // These two have a listener, one through fail and one through await, so neither "heard" nor
    // "awaited" may be logged.
    done.then(thrower('heard')).fail(noop);
    await failureOf(done.then(thrower('awaited')));

    // Takes the word after "Error: " from each event. An event without one gives undefined and
    // would spoil the comparison, so a logged ordinary failure is noticed too.
    const logged = () => log.events.map((event) => /Error: (\w+)/.exec(JSON.stringify(event))?.[1]).sort();
    await expect.poll(logged).toEqual(['async', 'converted', 'then']);
  });

  // Handlers may be wrapped when they are added, so removal has to find them by the function that
  // the caller passed in.
  test('handlers and callbacks are still removed by their own function', () => {
    const listener = vi.fn();
    $('<p>').on('a', listener).one('b', listener).off('a b', listener).trigger('a').trigger('b');
    $.Callbacks().add(listener).remove(listener).fire();
    expect(listener).not.toHaveBeenCalled();
  });
});

describe('with a client', () => {
  let posted: Report[];
  const messages = () => posted.map((report) => report.errors[0].message);

  beforeEach(() => {
    // The clock is replaced before the client is made, so that timers started from here on follow
    // it.
    vi.useFakeTimers();
    posted = [];
    vi.spyOn(window, 'fetch').mockImplementation(async (_url, request) => {
      posted.push(JSON.parse(String(request?.body)));
      return new Response();
    });
    ErrorReporter.onload(new ErrorReportingClient({ destination: '/reports' }));
  });

  afterEach(() => vi.useRealTimers());

  test('of a burst, the first is sent at once and the last when it is over, never with arguments', () => {
    // Errors come at 0, 4999 and 9998 ms, and the loop ends at 14997. One more millisecond makes
    // 5000 since the third, which ends the burst and sends "third"; "second" was replaced and is
    // never sent.
    for (const message of ['first', 'second', 'third']) {
      fail(new Error(message), 'hunter2');
      vi.advanceTimersByTime(4999);
    }
    expect(messages()).toEqual(['first']);
    vi.advanceTimersByTime(1);
    expect(messages()).toEqual(['first', 'third']);
    expect(JSON.stringify([posted, vi.mocked(console.error).mock.calls])).not.toContain('hunter2');
  });

  test('noise is dropped, and a known repeater is let through every five minutes', () => {
    const repeater = 'Error: Item is already in the collection';
    // The steps are 61 seconds apart. The repeater comes at 0, 122 and 305 seconds: the second
    // falls within five minutes of the first and is dropped, while the third is past 300 seconds
    // and goes out.
    for (const message of [repeater, 'Error:  ', repeater, 'Script error.', 'other', repeater]) {
      fail(new Error(message));
      vi.advanceTimersByTime(61_000);
    }
    expect(messages()).toEqual([repeater, 'other', repeater]);
  });

  test('in production a report keeps its error and loses page text', () => {
    // The reporter learns from this tag that it runs in production, so the tag must be gone again
    // before another test.
    const $tag = $('<meta data-airbrake-project-id="1" data-airbrake-environment-name="prod1">').appendTo('head');
    vi.stubGlobal('GlobalClientLogger', { createCustomFields: () => ({ properties: { textContent: 'Sales' } }) });
    onTestFinished(() => {
      $tag.remove();
      vi.unstubAllGlobals();
    });
    fail(new TypeError('Bad'));
    expect(posted).toMatchObject([
      { errors: [{ type: 'TypeError', message: 'Bad' }], environment: { textContent: '[Redacted]' } },
    ]);
  });
});

test('a cut copy is bounded in depth and size, and has no cycles', () => {
  // The object under e lies five levels below the argument and is replaced, whereas the plain
  // value kept at the same level survives. The undefined property disappears, which toStrictEqual
  // would notice.
  const a: Record<string, unknown> = { absent: undefined, b: { c: { d: { e: { f: 1 }, kept: 1 } } } };
  a.self = a;
  expect(cutCopy({ a })).toStrictEqual({
    a: { b: { c: { d: { e: '[Truncated]', kept: 1 } } }, self: '[Circular ~.a]' },
  });
  expect(cutCopy(new Array(5000).fill(0))).toHaveLength(500);
});
