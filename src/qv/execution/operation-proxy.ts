import { getLogger } from 'platform/logging';
import { $ } from 'platform/page';
import { setProperties } from 'platform/set-properties';
import { type ExceptionHandler, Operation, type Precondition } from 'qv/execution/operation';
import type { Thenable } from 'qv/execution/thenable';

const logger = getLogger('qv.execution.OperationProxy');

/**
 * Runs another operation's work under preconditions and an exception handler of its own, and settles that operation
 * with the outcome before it settles itself. Callers execute the proxy, never the proxied operation.
 */
export class OperationProxy<Result = unknown, Raw = Result> extends Operation<Result> {
  /** Converts what the work gave before the proxied operation sees it. */
  proxyConverter?(raw: never): Raw | Thenable<Raw>;

  declare private proxied: Operation<Result, Raw>;

  constructor(
    operation: Operation<Result, Raw>,
    preconditions?: Precondition[] | null,
    exceptionHandler?: ExceptionHandler | null,
  ) {
    super(null, preconditions, exceptionHandler);
    this.executionFunction = () => this.runProxied();
    this.operation = operation;
  }

  get operation(): Operation<Result, Raw> {
    return this.proxied;
  }

  set operation(operation: Operation<Result, Raw>) {
    this.proxied = operation;
    if (this.name === 'unnamed') this.name = `proxy_${operation.name}`;
  }

  private runProxied(): JQuery.Promise<Result> {
    logger.trace('Proxied execution');
    const { name, executionFunction, preconditions } = this.proxied;
    const internal = new Operation<Raw, never>(executionFunction, preconditions, this.exceptionHandler);
    internal.name = `internal_proxy_${name}`;
    internal.converter = this.proxyConverter;

    const recipient = this.proxied.promise.state() === 'rejected' ? this.standIn() : this.proxied;
    const outcome = $.Deferred<Result>();
    recipient.promise.done((result) => outcome.resolve(result)).fail((reason) => outcome.reject(reason));
    internal.promise
      .progress(outcome.notify)
      .done((raw) => recipient.handleResult(raw))
      .fail((reason) => recipient.handleFailure(reason));
    internal.execute();
    return outcome.promise();
  }

  /** A rejected operation cannot settle again, so a further run reports to a copy of it. */
  private standIn(): Operation<Result, Raw> {
    const { name, executionFunction, exceptionHandler, converter } = this.proxied;
    return setProperties(new Operation<Result, Raw>(executionFunction, null, exceptionHandler), { name, converter });
  }
}
