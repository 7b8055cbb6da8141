import { $ } from 'platform/page';

/** The page library's promise for a standard one, so that `async` code can serve callers who use `done` or `state`. */
export function toDeferred<T>(promise: PromiseLike<T>): JQuery.Promise<T> {
  const deferred = $.Deferred<T>();
  promise.then(deferred.resolve, deferred.reject);
  return deferred.promise();
}
