import { noop } from 'es-toolkit';
import { isThenable } from 'qv/execution/thenable';

type State = 'pending' | 'resolved' | 'rejected';
type Callback<T> = (value: T) => unknown;
type Callbacks<T> = (Callback<T> | Callback<T>[] | undefined)[];

const NativePromise = Promise;
const states = new WeakMap<object, { state: State }>();

const listed = <T>(callbacks: Callbacks<T>) => callbacks.flat().filter((callback) => typeof callback === 'function');

/**
 * The page's promise type once this module has loaded: a standard promise that knows its state and has the members
 * of the page library's promises, so that code written for those takes either kind.
 */
export class PromiseOverride<T> extends NativePromise<T> {
  constructor(executor: (resolve: (value: T | PromiseLike<T>) => void, reject: (reason?: unknown) => void) => void) {
    const status: { state: State } = { state: 'pending' };
    super((resolve, reject) => {
      const fail = (reason: unknown) => {
        status.state = 'rejected';
        reject(reason);
      };
      const follow = (value: T | PromiseLike<T>) => {
        if (isThenable(value)) {
          NativePromise.resolve(value).then(follow, fail);
        } else {
          status.state = 'resolved';
          resolve(value);
        }
      };
      let isDecided = false;
      const first =
        <V>(decide: Callback<V>) =>
        (value?: V) => {
          if (isDecided) return;
          isDecided = true;
          decide(value as V);
        };
      try {
        executor(first(follow), first(fail));
      } catch (error) {
        first(fail)(error);
      }
    });
    states.set(this, status);
  }

  /** The browser goes on making native promises, and `instanceof Promise` has to recognise them. */
  static override [Symbol.hasInstance](value: unknown): boolean {
    return value instanceof NativePromise;
  }

  done(...callbacks: Callbacks<T>): this {
    // A rejection is the business of `fail`; it must not also surface as unhandled once per `done`.
    for (const callback of listed(callbacks)) this.then(callback, noop);
    return this;
  }

  fail(...callbacks: Callbacks<unknown>): this {
    for (const callback of listed(callbacks)) this.then(undefined, callback);
    return this;
  }

  always(...callbacks: Callbacks<unknown>): this {
    const callAll = (outcome: unknown) => {
      for (const callback of listed(callbacks)) callback(outcome);
    };
    this.then(callAll, callAll);
    return this;
  }

  /** Standard promises report no progress. */
  progress(..._callbacks: Callbacks<never>): this {
    return this;
  }

  promise(): this {
    return this;
  }

  state(): State {
    return states.get(this)?.state ?? 'pending';
  }
}

// Promises from `async` functions and from the browser get every member but `state`, which they cannot answer.
for (const name of ['done', 'fail', 'always', 'progress', 'promise'] as const) {
  const value = PromiseOverride.prototype[name];
  Object.defineProperty(NativePromise.prototype, name, { value, writable: true, configurable: true });
}
Object.assign(globalThis, { Promise: PromiseOverride });
