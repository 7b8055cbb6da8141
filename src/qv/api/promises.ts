import { $ } from 'platform/page';
import { Operation, type Work } from 'qv/execution/operation';

/** A promise that succeeds after a while. */
export function after(milliseconds: number): JQuery.Promise<void> {
  const elapsed = $.Deferred<void>();
  setTimeout(() => elapsed.resolve(), milliseconds);
  return elapsed.promise();
}

/** An operation with a name for the log. */
export function namedOperation<Result>(name: string, work: Work<Result>): Operation<Result> {
  return Object.assign(new Operation<Result>(work), { name });
}
