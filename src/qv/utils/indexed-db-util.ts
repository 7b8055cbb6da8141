import { $ } from 'platform/page';

/** Promises over the database's event interface. */
export const IndexedDbUtil = {
  /** Follows one request. For a write, success doesn't yet mean that it is stored: see `transactionToPromise`. */
  requestToPromise<T>(request: IDBRequest<T>): JQuery.Promise<T> {
    const deferred = $.Deferred<T>();
    request.addEventListener('success', () => deferred.resolve(request.result));
    request.addEventListener('error', () => deferred.reject(request.error));
    return deferred.promise();
  },

  /** Resolves with the completion event once the transaction has been committed, and rejects when it aborts. */
  transactionToPromise(transaction: IDBTransaction): JQuery.Promise<globalThis.Event> {
    const deferred = $.Deferred<globalThis.Event>();
    transaction.addEventListener('complete', (event) => deferred.resolve(event));
    transaction.addEventListener('abort', () => deferred.reject(transaction.error ?? undefined));
    return deferred.promise();
  },
};
