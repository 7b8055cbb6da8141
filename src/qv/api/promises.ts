import { $ } from 'platform/page';
import { setProperties } from 'platform/set-properties';
import { Cancel } from 'qv/api/cancel';
import { PropertyChangeEvent } from 'qv/events/property-change-event';
import { Operation, type Work } from 'qv/execution/operation';

/** A promise that succeeds after a while. */
export function after(milliseconds: number): JQuery.Promise<void> {
  const elapsed = $.Deferred<void>();
  setTimeout(() => elapsed.resolve(), milliseconds);
  return elapsed.promise();
}

/** An operation with a name for the log. */
export function namedOperation<Result>(name: string, work: Work<Result>): Operation<Result> {
  return setProperties(new Operation<Result>(work), { name });
}

/** The outcome of a job, or `Cancel` when it is cancelled: its own promise would then never settle. */
export function failOnCancel<Result>(job: Operation<Result>): Promise<Result> {
  return new Promise((resolve, reject) => {
    job.on(PropertyChangeEvent.PROPERTY_CHANGE, () => {
      if (job.status === Operation.STATUS_CANCELLED) reject(new Cancel());
    });
    job.promise.done(resolve).fail(reject);
  });
}
