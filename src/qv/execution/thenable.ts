import { noop } from 'es-toolkit';
import { memberOf } from 'qv/utils/member-of';

/** A promise of either kind: the page library's or the standard one. */
export type Thenable<T = unknown> = JQuery.Promise<T> | PromiseLike<T>;

interface Observer<T> {
  resolved?(value: T, ...more: unknown[]): void;
  rejected?(...failure: unknown[]): void;
  progress?(...values: unknown[]): void;
}

/** Whether a value is a promise of either kind. */
export function isThenable<T>(value: T | Thenable<T>): value is Thenable<T> {
  return typeof memberOf(value, 'then') === 'function';
}

function isDeferredPromise<T>(promise: Thenable<T>): promise is JQuery.Promise<T> {
  return 'pipe' in promise;
}

/** The state of a promise; one that cannot tell counts as pending. */
export function stateOf(promise: Thenable): 'pending' | 'resolved' | 'rejected' {
  return 'state' in promise ? promise.state() : 'pending';
}

/** Follows a promise. The page library's kind calls back synchronously, with all its values and its progress. */
export function observe<T>(promise: Thenable<T>, { resolved = noop, rejected = noop, progress }: Observer<T>): void {
  if (!isDeferredPromise(promise)) {
    promise.then(resolved, rejected);
    return;
  }
  if (progress) promise.progress(progress);
  promise.done(resolved).fail(rejected);
}
