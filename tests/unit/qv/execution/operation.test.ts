/*
 * Drives operations through preconditions, work, conversion and recovery, mostly with jQuery
 * deferreds. These run their callbacks synchronously, so a test can read the outcome right after
 * `execute` without waiting. An operation first waits for its preconditions, then works, then
 * converts the raw result; a failure in the last two steps goes to the recovery handler, whose
 * answer decides whether the work runs again. A proxy wraps an operation and adds its own
 * preconditions, handler and converter. The last test covers a proxy for exchangeable promises.
 */
import { $ } from 'platform/page';
import { Cancel } from 'qv/api/cancel';
import type { PropertyChangeEvent } from 'qv/events/property-change-event';
import { Operation } from 'qv/execution/operation';
import { OperationProxy } from 'qv/execution/operation-proxy';
import { PromiseProxy } from 'qv/utils/promise-proxy';
import { describe, expect, test, vi } from 'vitest';

const resolved = (...values: unknown[]) =>
  $.Deferred()
    .resolve(...values)
    .promise();
const rejected = (...values: unknown[]) =>
  $.Deferred()
    .reject(...values)
    .promise();

/** How a promise has settled so far, and with what. */
function outcomeOf(promise: JQuery.Promise<unknown>): unknown[] {
  const outcome: unknown[] = [promise.state()];
  // For a settled promise the callback runs at once, so the values are in the array before it is
  // returned. A pending promise gives just its state.
  promise.always((...values) => outcome.push(...values));
  return outcome;
}

describe('Operation', () => {
  test('runs once, converts and resolves inside execute', () => {
    const work = vi.fn(() => 5);
    const operation = new Operation<number>(work);
    operation.converter = (raw) => raw * 2;
    const statuses: unknown[] = [];
    operation.on('propertyChange', (_, change: PropertyChangeEvent) => statuses.push(change.value));

    expect(outcomeOf(operation.execute())).toEqual(['resolved', 10]);
    // A second call hands back the same promise and does not repeat the work.
    expect(operation.execute()).toBe(operation.promise);
    expect(work).toHaveBeenCalledOnce();
    expect(statuses).toEqual(['EXECUTING', 'RESOLVED']);
  });

  test('waits for every precondition, and executes those that are operations', () => {
    const gate = $.Deferred();
    // Nobody executes the inner operation here. The outer one has to start it, and then stays
    // PENDING until the gate opens.
    const operation = new Operation(() => 'done', [resolved(), new Operation(() => gate.promise())]);
    operation.execute();
    expect(operation.status).toBe('PENDING');
    gate.resolve();
    expect(outcomeOf(operation.promise)).toEqual(['resolved', 'done']);
  });

  test('fails with the first failed precondition and never works', () => {
    const work = vi.fn();
    const later = $.Deferred();
    // One precondition is still open and two have failed. The failure is reported without waiting
    // for the open one, and with both values of the first rejection, 'a' and 'b'.
    const operation = new Operation(work, [later.promise(), rejected('a', 'b'), rejected('c')]);
    expect(outcomeOf(operation.execute())).toEqual(['rejected', 'a', 'b']);
    // The last open precondition must not start the work after the operation has failed.
    later.resolve();
    expect(work).not.toHaveBeenCalled();
  });

  // A resolved recovery runs the work again. If the recovery fails, is absent or throws, the
  // caller gets the original 401 and not the recovery's own error. Only a `Cancel` takes the place
  // of that error, so that a user's choice can be told from a failure.
  test.each([
    ['resolves', () => resolved(), ['resolved', 'second']],
    ['is rejected', () => rejected('other'), ['rejected', 401, 'Unauthorized']],
    ['is cancelled by the user', () => rejected(new Cancel()), ['rejected', new Cancel()]],
    ['is not given', () => undefined, ['rejected', 401, 'Unauthorized']],
    ['cannot be made', () => JSON.parse('{'), ['rejected', 401, 'Unauthorized']],
  ])('after a failure whose recovery %s', (_, handler, expected) => {
    // The first run fails and each later one gives 'second', so that value proves a second run.
    const work = vi.fn().mockReturnValueOnce(rejected(401, 'Unauthorized')).mockReturnValue('second');
    expect(outcomeOf(new Operation(work, [], handler).execute())).toEqual(expected);
  });

  test('a converter that throws makes the work run again', () => {
    // The first result, '{', is not valid JSON, so the converter throws. The handler resolves, the
    // work runs again, and '7' is parsed to 7.
    const work = vi.fn().mockReturnValueOnce('{').mockReturnValue('7');
    const operation = new Operation<number, string>(work, [], () => resolved());
    operation.converter = JSON.parse;
    expect(outcomeOf(operation.execute())).toEqual(['resolved', 7]);
  });

  test('passes progress on, and never settles once cancelled', () => {
    const work = $.Deferred();
    const progress = vi.fn();
    const operation = new Operation(() => work.promise());
    operation.execute().progress(progress);
    work.notify(0.5);
    // Aborting leaves the promise pending for good. The work resolves afterwards, and that late
    // result must not reach anyone.
    operation.promise.abort();
    work.resolve();
    expect(progress).toHaveBeenCalledExactlyOnceWith(0.5);
    expect([operation.status, operation.promise.state()]).toEqual(['CANCELLED', 'pending']);
  });

  test('takes standard promises', async () => {
    const operation = new Operation<string, number>(async () => 1, [Promise.resolve()]);
    // A converter may return a promise too; the operation then settles with its value, not with
    // the promise itself.
    operation.converter = async (raw) => `#${raw}`;
    expect(await operation.execute()).toBe('#1');
  });
});

describe('OperationProxy', () => {
  test('retries under its own handler and settles the proxied operation', () => {
    const request = new Operation<string, number>(vi.fn().mockReturnValueOnce(rejected(401)).mockReturnValue(2));
    request.name = 'list';
    request.converter = (raw) => `got ${raw}`;
    const proxy = new OperationProxy(request, [resolved()], () => resolved());
    // The proxy's converter comes first and the request's own second: the retried work gives 2,
    // which becomes 3 and then 'got 3'.
    proxy.proxyConverter = (raw: number) => raw + 1;

    expect(outcomeOf(proxy.execute())).toEqual(['resolved', 'got 3']);
    expect([proxy.name, request.status]).toEqual(['proxy_list', 'RESOLVED']);
  });

  test('can still succeed after the proxied operation was rejected', () => {
    const request = new Operation(vi.fn().mockReturnValueOnce(rejected(500)).mockReturnValue('ok'));
    // The first answer offers no recovery, so the request ends as REJECTED. The second answer lets
    // the proxy run the work again and resolve with 'ok', while the settled request keeps its
    // status.
    const handler = vi.fn().mockReturnValueOnce(undefined).mockReturnValueOnce(resolved());
    expect(outcomeOf(new OperationProxy(request, [], handler).execute())).toEqual(['resolved', 'ok']);
    expect(request.status).toBe('REJECTED');
  });
});

test('a PromiseProxy reports only its current promise, also one that had settled', async () => {
  const first = $.Deferred();
  const proxy = new PromiseProxy(first.promise());
  // From here on the first promise is no longer current, so its rejection below must stay unheard.
  // The new one has settled before the handlers are bound, yet they still hear of it.
  proxy.promise = resolved(1, 2);
  const heard: unknown[] = [];
  $(proxy).on('resolve reject always', ({ type }, ...values) => void heard.push([type, ...values]));
  first.reject();
  await expect
    .poll(() => heard)
    .toEqual([
      ['resolve', 1, 2],
      ['always', 1, 2],
    ]);
});
