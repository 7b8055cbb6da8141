import { $ } from 'platform/page';
import { isPending } from 'qv/collections/list';

/** A promise that has its value already, and so calls `done` callbacks at once. */
export function resolved<T>(value: T): JQuery.Promise<T> {
  return $.Deferred<T>().resolve(value).promise();
}

/** For an answer that may be at hand or on its way. One at hand reaches `done` callbacks at once. */
export function promiseOf<T>(answer: T | JQuery.Promise<T>): JQuery.Promise<T> {
  return isPending(answer) ? answer : resolved(answer);
}

/** A promise that has failed already. */
export function rejected<T = never>(reason?: unknown): JQuery.Promise<T> {
  return $.Deferred<T>().reject(reason).promise();
}

/** Like `then`, but in the same turn in which the promise resolves, which keeps answers in their order. */
export function chain<T, U>(promise: JQuery.Promise<T>, next: (value: T) => U | JQuery.Promise<U>): JQuery.Promise<U> {
  return promise.pipe(next) as JQuery.Promise<U>;
}

/** Resolves in the turn in which the last promise does, or fails with the first failure. Plain values count as done. */
export function whenAll(promises: readonly unknown[]): JQuery.Promise<void> {
  // `$.when` would answer a single promise a turn late.
  return chain($.when(undefined, undefined, ...promises), () => undefined);
}
