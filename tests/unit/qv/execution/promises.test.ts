/*
 * Compares two promise types that offer jQuery-like callbacks and a readable state. The first
 * takes the place of the global `Promise` and calls its handlers asynchronously, as the language
 * requires. The second, for workers, settles on the spot and may carry several values, so its test
 * needs no waiting.
 */
import { Deferred } from 'qv/execution/deferred';
import { PromiseOverride } from 'qv/execution/promise-override';
import { describe, expect, test, vi } from 'vitest';

describe('PromiseOverride', () => {
  test('is the global promise type, and native promises still count as promises', () => {
    expect(Promise).toBe(PromiseOverride);
    // An async function returns a native promise whatever the global name refers to, so
    // `instanceof` has to accept that kind as well.
    expect((async () => 1)()).toBeInstanceOf(Promise);
  });

  test('tells its state at once, and follows a promise that it was resolved with', async () => {
    // The exception thrown in the executor becomes a rejection. `fail` returns the same promise
    // and marks it as handled.
    const failed = new PromiseOverride(() => JSON.parse('{')).fail(() => undefined);
    const following = new PromiseOverride((resolve, reject) => {
      resolve(failed);
      // Once resolved with another promise, this one is bound to it. The later `reject` is
      // ignored, and the state stays 'pending' until the other's rejection has been passed on.
      reject('too late');
    });
    expect([new PromiseOverride((resolve) => resolve(1)), failed, following].map((it) => it.state())).toEqual([
      'resolved',
      'rejected',
      'pending',
    ]);
    await expect(following).rejects.toThrow(SyntaxError);
    expect(following.state()).toBe('rejected');
  });

  test('chains callbacks on one promise, and `done` leaves no rejection unhandled', async () => {
    const [done, fail, always] = [vi.fn(), vi.fn(), vi.fn()];
    // `done` takes lists as well as single functions and does not drop duplicates, hence three
    // calls for the one value.
    new PromiseOverride((resolve) => resolve('value')).always(always).done([done, done], done).fail(fail);
    new PromiseOverride((_, reject) => reject('reason')).done(done).fail(fail).always(always);
    await expect.poll(() => always.mock.calls).toEqual([['value'], ['reason']]);
    expect(done).toHaveBeenCalledTimes(3);
    expect(fail).toHaveBeenCalledExactlyOnceWith('reason');
  });
});

test('the deferred for workers settles once, synchronously, in the order of its promises', () => {
  const deferred = new Deferred<[number, number]>();
  const heard: unknown[] = [];
  const [first, second] = [deferred.promise(), deferred.promise()];
  // These callbacks are added before those of `first`, but the order in which the promises were
  // made decides.
  second.done(() => heard.push('second')).fail(() => heard.push('failed'));
  first.done(() => heard.push('first'));
  deferred.resolve(1, 2);
  deferred.reject();
  deferred.resolve(3, 4);
  // The deferred has already settled, so this callback runs at once, with the values of the first
  // `resolve`.
  deferred.promise().done((...values) => heard.push(values));
  expect(heard).toEqual(['first', 'second', [1, 2]]);
});
