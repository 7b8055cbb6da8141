/** Runs inside the worker, so it can use nothing from the scope in which it was written. */
export type WorkFunction = (data: string) => unknown;

/**
 * A worker that exchanges JSON texts with the page and hands its messages, of type `M`, to one handler.
 * It starts once it has both a handler and work, and starts afresh when either is assigned again.
 */
export class WebWorker<M = unknown> {
  /** When set at the start, the work function answers each message; otherwise it runs once and listens by itself. */
  messageFromReturn = false;
  /** Called when the script can't be loaded or throws. */
  onerror?: (error: Error) => void;

  private handler?: (message: M) => void;
  private work?: string | WorkFunction;
  private worker?: Worker;
  private objectUrl?: string;

  constructor(work?: string | WorkFunction, onMessage?: (message: M) => void) {
    this.work = work;
    this.onmessage = onMessage;
  }

  get onmessage(): ((message: M) => void) | undefined {
    return this.handler;
  }

  set onmessage(handler: ((message: M) => void) | undefined) {
    this.handler = handler;
    this.start();
  }

  get workFunction(): WorkFunction | undefined {
    return typeof this.work === 'function' ? this.work : undefined;
  }

  set workFunction(work: WorkFunction | undefined) {
    this.work = work;
    this.start();
  }

  /** The address of the worker's script. */
  get workFunctionPath(): string | undefined {
    return typeof this.work === 'string' ? this.work : undefined;
  }

  set workFunctionPath(address: string | undefined) {
    this.work = address;
    this.start();
  }

  /** A text goes as it is, anything else as JSON. */
  postMessage(message: unknown): void {
    this.worker?.postMessage(typeof message === 'string' ? message : JSON.stringify(message));
  }

  terminate(): void {
    this.postMessage({ quit: true });
    if (this.objectUrl) URL.revokeObjectURL(this.objectUrl);
    this.worker?.terminate();
    this.worker = undefined;
    this.objectUrl = undefined;
  }

  private start(): void {
    if (!this.handler || !this.work) return;
    this.terminate();
    this.worker = new Worker(typeof this.work === 'string' ? this.work : this.scriptOf(this.work), { type: 'module' });
    this.worker.onmessage = ({ data }) => this.handler?.(parseMessage(data) as M);
    this.worker.onerror = (event) => this.onerror?.(workerFailure(event));
  }

  private scriptOf(work: WorkFunction): string {
    const script = this.messageFromReturn
      ? `onmessage = (event) => postMessage(JSON.stringify((${work})(event.data)));`
      : `(${work})();`;
    this.objectUrl = URL.createObjectURL(new Blob([script], { type: 'text/javascript' }));
    return this.objectUrl;
  }
}

/** The error behind a worker's "error" event, which has no message when the script didn't load. */
export function workerFailure(event: ErrorEvent): Error {
  return new Error(event.message || 'The worker script could not be started');
}

function parseMessage(data: string): unknown {
  try {
    return JSON.parse(data);
  } catch (error) {
    console.warn('parsing webworker failed: ', error);
    return data;
  }
}
