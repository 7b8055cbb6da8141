import { $ } from 'platform/page';

/** Maps the fraction of the time that has passed to the fraction of the way. */
export type Easing = (elapsed: number) => number;

/** One `scrollTo` of a scroll view, from its start until it has arrived or is replaced. */
export class SmoothScroll {
  private readonly deferred = $.Deferred<void>();
  private frame?: number;
  private timer?: number;

  get promise(): JQuery.Promise<void> {
    return this.deferred.promise();
  }

  /** Calls `step` on every frame with the fraction of the way, at the end with exactly 1. */
  animate(duration: number, easing: Easing | undefined, step: (fraction: number) => void): void {
    const startTime = performance.now();
    const onFrame = () => {
      const elapsed = duration > 0 ? (performance.now() - startTime) / duration : 1;
      if (elapsed < 1) {
        this.frame = requestAnimationFrame(onFrame);
        step(easing?.(elapsed) ?? elapsed);
      } else {
        step(1);
        this.finish();
      }
    };
    this.frame = requestAnimationFrame(onFrame);
  }

  /** For a motion that something else carries out. */
  finishAfter(milliseconds: number): void {
    this.timer = window.setTimeout(() => this.finish(), milliseconds);
  }

  finish(): void {
    this.cancel();
    this.deferred.resolve();
  }

  /** The promise then never settles. */
  cancel(): void {
    if (this.frame !== undefined) cancelAnimationFrame(this.frame);
    clearTimeout(this.timer);
  }
}
