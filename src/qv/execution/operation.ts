import { describeError, getLogger } from 'platform/logging';
import { $ } from 'platform/page';
import { Cancel } from 'qv/api/cancel';
import { EventSource, type EventType } from 'qv/events/event-source';
import { PropertyChangeEvent } from 'qv/events/property-change-event';
import { FunctionCall } from 'qv/execution/function-call';
import { isThenable, observe, stateOf, type Thenable } from 'qv/execution/thenable';
import { register } from 'qv/utils/register';

export type OperationStatus = 'PENDING' | 'EXECUTING' | 'RESOLVED' | 'REJECTED' | 'CANCELLED';

/** An operation's promise, through which the operation can also be cancelled. */
export type OperationPromise<Result> = JQuery.Promise<Result> & { cancel(): void; abort(): void };

export type Work<Raw> = () => Raw | Thenable<Raw>;
export type Converter<Raw, Result> = (raw: Raw) => Result | Thenable<Result>;
export type Precondition = Thenable | { readonly name: string; execute(): Thenable };

/**
 * Called with the failure values, on the operation. When the promise that it returns resolves, the work runs again;
 * when that is rejected, or nothing is returned, the failure stands.
 */
export type ExceptionHandler = (...failure: never[]) => unknown;

const logger = getLogger('qv.execution.Operation');

/**
 * Named asynchronous work that is used once: it waits for its preconditions, runs, and converts what the work gave
 * (`Raw`) into its `Result`. Whatever is already known happens synchronously, inside `execute`.
 */
export class Operation<Result = unknown, Raw = Result> extends EventSource {
  static readonly STATUS_PENDING = 'PENDING';
  static readonly STATUS_EXECUTING = 'EXECUTING';
  static readonly STATUS_RESOLVED = 'RESOLVED';
  static readonly STATUS_REJECTED = 'REJECTED';
  static readonly STATUS_CANCELLED = 'CANCELLED';
  /** Raised by the operation's owner. */
  static readonly PROGRESS_EVENT: EventType<[fraction: number]> = 'progress';

  name = 'unnamed';
  preconditions: Precondition[];
  exceptionHandler?: ExceptionHandler;
  /** Needed wherever `Raw` and `Result` differ. */
  converter?(raw: Raw): Result | Thenable<Result>;
  /** For the owner's use. */
  context?: unknown;
  readonly promise: OperationPromise<Result>;

  private readonly deferred = $.Deferred();
  private work: FunctionCall = new FunctionCall(() => undefined);
  private currentStatus: OperationStatus = Operation.STATUS_PENDING;
  private isExecuted = false;
  private isCancelled = false;

  constructor(
    work?: Work<Raw> | FunctionCall | null,
    preconditions?: Precondition[] | null,
    exceptionHandler?: ExceptionHandler | null,
  ) {
    super();
    if (work) this.executionFunction = work;
    this.preconditions = preconditions ?? [];
    this.exceptionHandler = exceptionHandler ?? undefined;
    const cancel = () => this.cancel();
    this.promise = Object.assign(this.deferred.promise(), { cancel, abort: cancel });
  }

  get executionFunction(): FunctionCall {
    return this.work;
  }

  set executionFunction(work: Work<Raw> | FunctionCall) {
    this.work = work instanceof FunctionCall ? work : new FunctionCall(work);
  }

  /** Every assignment raises "propertyChange", also of the same value. */
  get status(): OperationStatus {
    return this.currentStatus;
  }

  set status(value: OperationStatus) {
    this.currentStatus = value;
    this.log('trace', `status changed to: ${value}`);
    this.trigger(PropertyChangeEvent.PROPERTY_CHANGE, new PropertyChangeEvent({ path: 'status', value }));
  }

  /** Starts the operation on the first call. Every call returns the same promise. */
  execute(): OperationPromise<Result> {
    if (!this.isExecuted) {
      this.isExecuted = true;
      this.awaitPreconditions();
    }
    return this.promise;
  }

  /** From now on the promise never settles. The work is not interrupted: if it can stop, it watches `status`. */
  cancel(): void {
    this.isCancelled = true;
    this.status = Operation.STATUS_CANCELLED;
  }

  abort(): void {
    this.cancel();
  }

  /** Takes a result of the work. Public for proxies, which run the work in the operation's stead. */
  handleResult(raw: Raw): void {
    if (this.isCancelled) return;
    if (!this.converter) {
      this.resolve(raw);
      return;
    }
    this.log('trace', 'result conversion');
    this.attempt(
      () => this.converter?.(raw),
      (converted) => {
        if (isThenable(converted)) this.awaitConversion(converted);
        else this.resolve(converted);
      },
    );
  }

  /** Takes a failure of the work, and offers it to the exception handler. Public for proxies. */
  handleFailure(...failure: unknown[]): void {
    const recovery = this.consultHandler(failure);
    if (!isThenable(recovery)) {
      this.giveUp(failure);
      return;
    }
    this.log('debug', 'exception being handled');
    observe(recovery, {
      resolved: () => {
        this.log('debug', 'exception caught');
        this.run();
      },
      rejected: (reason) => this.giveUp(reason instanceof Cancel ? [reason] : failure),
    });
  }

  private awaitPreconditions(): void {
    const promises = this.preconditions.map((precondition, index) => {
      const [name, promise] =
        'execute' in precondition ? [precondition.name, precondition.execute()] : ['promise', precondition];
      this.log('trace', `preconditions[${index}] ${name} ${stateOf(promise) === 'pending' ? 'pending' : 'complete'}`);
      return promise;
    });
    const unmet = promises.filter((promise) => stateOf(promise) !== 'resolved');
    if (unmet.length === 0) {
      this.run();
      return;
    }
    let pending = unmet.length;
    let hasFailed = false;
    const resolved = () => {
      pending--;
      this.log('trace', 'had precondition met');
      this.log('trace', pending > 0 ? `has ${pending} preconditions pending` : 'all preconditions met');
      if (pending === 0) this.run();
    };
    const rejected = (...failure: unknown[]) => {
      if (hasFailed) return;
      hasFailed = true;
      this.log('trace', 'precondition failed');
      this.reject(failure);
    };
    for (const promise of unmet) observe(promise, { resolved, rejected });
  }

  private run(): void {
    if (this.isCancelled) return;
    this.log('trace', 'executing...');
    this.status = Operation.STATUS_EXECUTING;
    this.attempt(
      () => this.work.run() as ReturnType<Work<Raw>>,
      (outcome) => {
        if (isThenable<Raw>(outcome)) this.awaitWork(outcome);
        else this.handleResult(outcome);
      },
    );
  }

  private awaitWork(work: Thenable<Raw>): void {
    observe(work, {
      resolved: (raw) => this.handleResult(raw),
      rejected: (...failure) => this.handleFailure(...failure),
      progress: (...values) => {
        if (!this.isCancelled) this.deferred.notify(...values);
      },
    });
  }

  private awaitConversion(conversion: Thenable): void {
    this.log('trace', 'waiting for result conversion');
    observe(conversion, {
      resolved: (result) => {
        this.log('trace', 'conversion completed');
        this.resolve(result);
      },
      rejected: (reason) => {
        this.log('warn', 'conversion failed');
        this.handleFailure(reason);
      },
    });
  }

  /** Only what `step` throws is a failure of the work; what `next` sets off belongs to the operation's callers. */
  private attempt<T>(step: () => T, next: (outcome: T) => void): void {
    let outcome: T;
    try {
      outcome = step();
    } catch (error) {
      this.logError(error);
      this.handleFailure(error);
      return;
    }
    next(outcome);
  }

  private consultHandler(failure: unknown[]): unknown {
    try {
      return this.exceptionHandler && Reflect.apply(this.exceptionHandler, this, failure);
    } catch (error) {
      this.logError(error);
      return undefined;
    }
  }

  private giveUp(failure: unknown[]): void {
    this.log('warn', 'exception uncaught');
    logger.warn(failure.map(describeError).join(', '));
    this.reject(failure);
  }

  private resolve(result: unknown): void {
    if (this.isCancelled) return;
    this.status = Operation.STATUS_RESOLVED;
    this.deferred.resolve(result);
  }

  private reject(failure: unknown[]): void {
    if (this.isCancelled) return;
    this.status = Operation.STATUS_REJECTED;
    this.deferred.reject(...failure);
  }

  private log(level: 'trace' | 'debug' | 'warn', text: string): void {
    logger[level](`${this.name} ${text}`);
  }

  private logError(error: unknown): void {
    this.log('warn', error instanceof Error ? error.message : String(error));
    if (error instanceof Error && error.stack) this.log('warn', error.stack);
  }
}

register('qv.execution.Operation', Operation);
