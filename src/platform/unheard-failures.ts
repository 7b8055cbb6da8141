import { $ } from 'platform/page';

type Prepare = (this: JQuery.Deferred<unknown>, deferred: JQuery.Deferred<unknown>) => void;

/**
 * From now on, `report` is given the failure of every deferred to whose failure nobody listens, which is also where an
 * exception in a `then` ends up. The browser does the same for standard promises, with "unhandledrejection".
 */
export function watchDeferreds(report: (failure: unknown) => void): void {
  const create = $.Deferred;

  function createWatched(prepare?: Prepare): JQuery.Deferred<unknown> {
    const deferred = create<unknown>();
    const promise = deferred.promise();
    const { done, fail, then } = promise;
    let isHeard = false;

    function listening<Args extends unknown[], Result>(listen: (...args: Args) => Result) {
      return function (this: unknown, ...args: Args): Result {
        isHeard = true;
        return Reflect.apply(listen, this, args);
      };
    }

    const listeners = {
      fail: listening(fail),
      // biome-ignore lint/suspicious/noThenProperty: deferreds take this over in place of their own.
      then: listening(then),
      // Whoever only tidies up does not deal with the failure.
      always(...callbacks: [never]) {
        done(...callbacks);
        fail(...callbacks);
        return this;
      },
    };
    Object.assign(promise, listeners);
    Object.assign(deferred, listeners);
    // An `await` begins to listen only after the current turn.
    fail((failure: unknown) => isHeard || setTimeout(() => isHeard || report(failure)));
    prepare?.call(deferred, deferred);
    return deferred;
  }

  $.Deferred = Object.assign(createWatched, create) as typeof create;
}
