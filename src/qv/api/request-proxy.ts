import { $ } from 'platform/page';
import { Operation, type Precondition } from 'qv/execution/operation';
import { OperationProxy } from 'qv/execution/operation-proxy';
import type { Thenable } from 'qv/execution/thenable';
import { memberOf } from 'qv/utils/member-of';

/** What a proxy does around each run of its request. */
export interface RequestPolicy {
  beforeRun?(): void;
  /** Sees what the work gave. Returns that, or a promise of a replacement or of a failure. */
  check?(raw: unknown): unknown;
  /** Returns a promise whose success runs the request again, or nothing to let the failure stand. */
  recover(failure: unknown): Thenable | undefined;
  /** Chooses what the caller receives for a failure that stands. */
  translate?(failure: unknown): unknown;
}

/**
 * The proxy of both tiers of a server call. Unlike a plain `OperationProxy` it offers each failure for recovery once,
 * and cancelling it stops the request: the cancellation is passed inwards, and nothing is run again.
 */
export class RequestProxy<Result, Raw> extends OperationProxy<Result, Raw> {
  private readonly offered = new Set<unknown>();
  private running: unknown;

  constructor(
    name: string,
    operation: Operation<Result, Raw>,
    preconditions: Precondition[],
    private readonly policy: RequestPolicy,
  ) {
    super(operation, preconditions);
    this.name = name;
    this.exceptionHandler = (failure: unknown) => this.offer(failure);
    this.proxyConverter = (raw) => this.track(() => (policy.check ? policy.check(raw) : raw));

    const work = operation.executionFunction;
    operation.executionFunction = () =>
      this.track(() => {
        policy.beforeRun?.();
        return work.run();
      });
  }

  override cancel(): void {
    super.cancel();
    this.operation.cancel();
    if (isCancellable(this.running)) this.running.cancel();
  }

  override handleFailure(failure: unknown): void {
    super.handleFailure(this.policy.translate?.(failure) ?? failure);
  }

  /** Runs a step unless the proxy is cancelled, and remembers what the step started. */
  private track(step: () => unknown): Raw | Thenable<Raw> {
    this.running = this.status === Operation.STATUS_CANCELLED ? $.Deferred().promise() : step();
    return this.running as Raw | Thenable<Raw>;
  }

  private offer(failure: unknown): Thenable | undefined {
    if (this.status === Operation.STATUS_CANCELLED || this.offered.has(failure)) return undefined;
    this.offered.add(failure);
    return this.policy.recover(failure);
  }
}

function isCancellable(value: unknown): value is { cancel(): void } {
  return typeof memberOf(value, 'cancel') === 'function';
}
