type State = 'PENDING' | 'RESOLVED' | 'REJECTED';
type Callback<Values extends unknown[]> = (...values: Values) => void;

/** The reading side of a `Deferred`. Callbacks run synchronously, and at once when the outcome is known. */
export interface Promise<Values extends unknown[], Failure extends unknown[]> {
  done(callback: Callback<Values>): this;
  fail(callback: Callback<Failure>): this;
}

/** One of the two ways in which a deferred can end, and who waits for it. */
class Outcome<Values extends unknown[]> {
  private values?: Values;
  /** One queue for each promise, in the order in which the promises were handed out. */
  private queues: Callback<Values>[][] = [];

  /** Returns the function by which a new promise subscribes. */
  openQueue(isPending: () => boolean): (callback: Callback<Values>) => void {
    const queue: Callback<Values>[] = [];
    if (isPending()) this.queues.push(queue);
    return (callback) => {
      if (this.values) callback(...this.values);
      else if (isPending()) queue.push(callback);
    };
  }

  announce(values: Values): void {
    this.values = values;
    for (const callback of this.release()) callback(...values);
  }

  release(): Callback<Values>[] {
    return this.queues.splice(0).flatMap((queue) => queue.splice(0));
  }
}

/** A minimal deferred for workers, where the page library cannot load. */
export class Deferred<Values extends unknown[] = unknown[], Failure extends unknown[] = unknown[]> {
  static readonly STATE_PENDING = 'PENDING';
  static readonly STATE_RESOLVED = 'RESOLVED';
  static readonly STATE_REJECTED = 'REJECTED';

  private state: State = Deferred.STATE_PENDING;
  private readonly success = new Outcome<Values>();
  private readonly failure = new Outcome<Failure>();

  resolve(...values: Values): void {
    if (this.state !== Deferred.STATE_PENDING) return;
    this.state = Deferred.STATE_RESOLVED;
    this.failure.release();
    this.success.announce(values);
  }

  reject(...values: Failure): void {
    if (this.state !== Deferred.STATE_PENDING) return;
    this.state = Deferred.STATE_REJECTED;
    this.success.release();
    this.failure.announce(values);
  }

  /** A new promise on every call. */
  promise(): Promise<Values, Failure> {
    const isPending = () => this.state === Deferred.STATE_PENDING;
    const onSuccess = this.success.openQueue(isPending);
    const onFailure = this.failure.openQueue(isPending);
    return {
      done(callback) {
        onSuccess(callback);
        return this;
      },
      fail(callback) {
        onFailure(callback);
        return this;
      },
    };
  }
}
