import { $ } from 'platform/page';
import { observe, stateOf, type Thenable } from 'qv/execution/thenable';
import { UidUtil } from 'qv/utils/uid-util';

/**
 * Raises the outcome of a replaceable promise as the page-library events "resolve", "reject", "progress" and
 * "always" on itself. A promise that has been replaced raises nothing.
 */
export class PromiseProxy {
  private current?: Thenable | null;
  private assignmentId?: string;

  constructor(promise?: Thenable | null) {
    this.promise = promise;
  }

  get promise(): Thenable | null | undefined {
    return this.current;
  }

  set promise(promise: Thenable | null | undefined) {
    const id = UidUtil.generateUID();
    this.assignmentId = id;
    this.current = promise;
    if (!promise) return;

    const raise = (type: string, values: unknown[]) => {
      if (this.assignmentId === id) $(this).triggerHandler(type, values);
    };
    const settle = (type: string, values: unknown[]) => {
      raise(type, values);
      raise('always', values);
    };
    const follow = () =>
      observe(promise, {
        resolved: (...values) => settle('resolve', values),
        rejected: (...values) => settle('reject', values),
        progress: (value) => raise('progress', [value]),
      });
    // The owner attaches its handlers after the assignment.
    if (stateOf(promise) === 'pending') follow();
    else setTimeout(follow);
  }
}
