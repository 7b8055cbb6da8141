/** Lets one movement run at a time. Requests made meanwhile wait their turn. */
export class MovementQueue {
  _viewInTransition = false;

  private readonly waiting: (() => void)[] = [];

  whenIdle(request: () => void): void {
    if (this._viewInTransition) this.waiting.push(request);
    else request();
  }

  /** Runs the waiting requests up to the next movement. One that fails does not hold up those behind it. */
  resume(): void {
    const request = this._viewInTransition ? undefined : this.waiting.shift();
    if (!request) return;
    try {
      request();
    } finally {
      this.resume();
    }
  }

  clear(): void {
    this.waiting.length = 0;
  }
}
