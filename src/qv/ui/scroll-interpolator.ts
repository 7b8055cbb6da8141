import { register } from 'qv/utils/register';

/**
 * The path of a fling: a straight line at constant deceleration, in whole pixels from its start. It goes by the
 * clock, so steps that come late are longer and the fling is no slower.
 */
export class ScrollInterpolator {
  /** Pixels per second squared. */
  readonly deceleration = 1000;
  /** The last step's velocity, in pixels per millisecond. */
  velocityX = 0;
  velocityY = 0;

  private startX = 0;
  private startY = 0;
  private currentX = 0;
  private currentY = 0;
  private speed = 0;
  private coeffX = 1;
  private coeffY = 1;
  private startTime = 0;
  private stepTime = 0;
  private isFinished = true;

  /** Velocities are pixels per second. */
  fling(startX: number, startY: number, velocityX: number, velocityY: number): void {
    this.speed = Math.hypot(velocityX, velocityY);
    this.coeffX = this.speed ? velocityX / this.speed : 1;
    this.coeffY = this.speed ? velocityY / this.speed : 1;
    this.startX = this.currentX = startX;
    this.startY = this.currentY = startY;
    this.velocityX = velocityX / 1000;
    this.velocityY = velocityY / 1000;
    this.startTime = this.stepTime = performance.now();
    this.isFinished = false;
  }

  /** Takes a step, unless the fling is over. The step that finds it at rest still counts. */
  computeScrollOffset(): boolean {
    if (this.isFinished) return false;
    const now = performance.now();
    const seconds = (now - this.startTime) / 1000;
    if (seconds >= this.speed / this.deceleration) {
      this.velocityX = this.velocityY = 0;
      this.isFinished = true;
      return true;
    }
    const distance = this.distanceAfter(this.speed, seconds);
    const x = this.startX + Math.round(distance * this.coeffX);
    const y = this.startY + Math.round(distance * this.coeffY);
    // Less than a millisecond tells nothing about a motion in whole pixels: the velocity so far stands.
    if (now - this.stepTime >= 1) {
      this.velocityX = (x - this.currentX) / (now - this.stepTime);
      this.velocityY = (y - this.currentY) / (now - this.stepTime);
    }
    this.currentX = x;
    this.currentY = y;
    this.stepTime = now;
    return true;
  }

  /** How far a fling of that speed gets in that time. */
  distanceAfter(speed: number, seconds: number): number {
    return speed * seconds - (this.deceleration * seconds ** 2) / 2;
  }

  getCurX(): number {
    return this.currentX;
  }

  getCurY(): number {
    return this.currentY;
  }

  stopInterpolator(): void {
    this.isFinished = true;
  }
}

register('qv.ui.ScrollInterpolator', ScrollInterpolator);
