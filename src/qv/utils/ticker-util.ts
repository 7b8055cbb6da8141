import { FrameRequest } from 'platform/frame-request';

type FrameCallback = (elapsedMs: number) => void;

/** A frame loop that calls one callback with the time since the previous frame, until it is stopped. */
export class TickerUtil {
  private _callback?: FrameCallback | null;
  private timeBase = performance.now();
  private isRunning = false;
  private readonly nextFrame = new FrameRequest(() => this.tick());

  get callback(): FrameCallback | null | undefined {
    return this._callback;
  }

  /** Assigning another function starts the loop. */
  set callback(callback: FrameCallback | null | undefined) {
    if (callback === this._callback) return;
    this._callback = callback;
    this.timeBase = performance.now();
    this.start();
  }

  get elapsedTime(): number {
    return performance.now() - this.timeBase;
  }

  start(): void {
    this.isRunning = true;
    this.nextFrame.request();
  }

  stop(): void {
    this.isRunning = false;
    this.nextFrame.cancel();
  }

  private tick(): void {
    const now = performance.now();
    this._callback?.(now - this.timeBase);
    this.timeBase = now;
    if (this.isRunning) this.start();
  }
}

export { TickerUtil as Ticker };
