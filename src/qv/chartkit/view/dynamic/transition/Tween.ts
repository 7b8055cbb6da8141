export type Easing = (fraction: number) => number;

/** Overshoots by a tenth. */
const BACK_OVERSHOOT = 1.70158;

/** Runs a number from one value to another on animation frames, by the clock. */
export class Tween {
  static readonly startValue = 0;
  static readonly endValue = 1;
  static readonly duration = 500;

  static easeInOutQuadratic(t: number): number {
    return t < 0.5 ? 2 * t ** 2 : 1 - 2 * (1 - t) ** 2;
  }

  /** Passes the end and swings back to it. */
  static easeOutBack(t: number, overshoot = BACK_OVERSHOOT): number {
    const left = t - 1;
    return left ** 2 * ((overshoot + 1) * left + overshoot) + 1;
  }

  easingFunction: Easing = Tween.easeInOutQuadratic;
  startedCallback?: (value: number) => void;
  updatedCallback?: (value: number, eased: number) => void;
  completedCallback?: (value: number) => void;
  stoppedCallback?: (value: number) => void;

  private value: number;
  private running = false;
  private hasStarted = false;
  private startTime = 0;
  private frameRequest = 0;

  constructor(
    private readonly startValue: number = Tween.startValue,
    private readonly endValue: number = Tween.endValue,
    private readonly duration: number = Tween.duration,
  ) {
    this.startValue ||= 0;
    this.value = this.startValue;
  }

  get tweening(): boolean {
    return this.running;
  }

  /** The current value. Once the tween has completed, it is the start value again. */
  get progress(): number {
    return this.value;
  }

  get regress(): number {
    return 1 - this.value;
  }

  /** The first step comes on the next frame. */
  start(): void {
    this.running = true;
    this.hasStarted = false;
    this.startTime = performance.now();
    this.requestTick();
  }

  stop(): void {
    if (!this.running) return;
    cancelAnimationFrame(this.frameRequest);
    this.running = false;
    this.stoppedCallback?.(this.value);
  }

  tick(): void {
    // A callback may have stopped the tween.
    if (this.update(performance.now()) && this.running) this.requestTick();
  }

  /** Steps to a reading of the clock, and answers whether there is further to go. */
  update(time: number): boolean {
    if (!this.hasStarted) this.startedCallback?.(this.value);
    this.hasStarted = true;

    const fraction = this.duration > 0 ? Math.min((time - this.startTime) / this.duration, 1) : 1;
    const eased = this.easingFunction(fraction);
    this.value = this.startValue + (this.endValue - this.startValue) * eased;
    this.updatedCallback?.(this.value, eased);
    if (fraction < 1) return true;

    this.running = false;
    this.completedCallback?.(this.value);
    this.value = this.startValue;
    return false;
  }

  /** Ends the tween without a word to its callbacks. */
  destroy(): void {
    this.startedCallback = this.updatedCallback = this.completedCallback = this.stoppedCallback = undefined;
    this.stop();
  }

  private requestTick(): void {
    cancelAnimationFrame(this.frameRequest);
    this.frameRequest = requestAnimationFrame(() => this.tick());
  }
}
