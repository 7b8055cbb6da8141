import { $ } from 'platform/page';

/** The page library knows a handler by its `guid`, so a wrapper with the same one is removed by the original. */
export type Callback<Args extends unknown[] = unknown[], Result = unknown> = ((...args: Args) => Result) & {
  guid?: number;
};

type Handler = Callback | { handler: Callback };

declare global {
  interface JQueryStatic {
    guid: number;
  }

  namespace JQuery {
    interface EventExtensions {
      add(target: unknown, types: string, handler: Handler, data?: unknown, selector?: string): void;
    }
  }
}

function isCallback(value: unknown): value is Callback {
  return typeof value === 'function';
}

/** From now on, the page library holds every event handler, deferred callback and ready callback in wrapped form. */
export function guardCallbacks(wrap: (callback: Callback) => Callback): void {
  // One wrapper for each function, so that callback lists can still find it. The function itself holds it: most are
  // short-lived, and a weak map of them would keep the size that it needed between two collections.
  const WRAPPER = Symbol('wrapper');
  type Wrapped = Callback & { [WRAPPER]?: Wrapped };

  function wrapOnce(callback: Wrapped): Callback {
    const wrapper: Wrapped = callback[WRAPPER] ?? wrap(callback);
    callback[WRAPPER] = wrapper[WRAPPER] = wrapper;
    return wrapper;
  }

  function wrapHandler(handler: Callback): Callback {
    handler.guid ??= $.guid++;
    return Object.assign(wrapOnce(handler), { guid: handler.guid });
  }

  function wrapArgument(value: unknown): unknown {
    if (Array.isArray(value)) return value.map(wrapArgument);
    return isCallback(value) ? wrapOnce(value) : value;
  }

  function withWrappedArguments<Result>(method: (...args: never[]) => Result) {
    return function (this: unknown, ...args: unknown[]): Result {
      return Reflect.apply(method, this, args.map(wrapArgument));
    };
  }

  const addHandler = $.event.add.bind($.event);
  $.event.add = (target, types, handler, data, selector) => {
    const guarded = isCallback(handler) ? wrapHandler(handler) : { ...handler, handler: wrapHandler(handler.handler) };
    addHandler(target, types, guarded, data, selector);
  };

  const createList = $.Callbacks;
  $.Callbacks = (flags?: string) => {
    const list = createList<never>(flags);
    list.add = withWrappedArguments(list.add);
    list.remove = withWrappedArguments(list.remove);
    list.has = withWrappedArguments(list.has);
    return list;
  };

  $.fn.ready = withWrappedArguments($.fn.ready);
}
