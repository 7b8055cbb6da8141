/** Lets one movement run at a time. Requests made meanwhile wait their turn. */
export class MovementQueue {
  isMoving = false;

  private readonly waiting: (() => void)[] = [];

  whenIdle(request: () => void): void {
    if (this.isMoving) this.waiting.push(request);
    else request();
  }

  /** Runs the waiting requests up to the next movement. One that fails does not hold up those behind it. */
  resume(): void {
    const request = this.isMoving ? undefined : this.waiting.shift();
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
