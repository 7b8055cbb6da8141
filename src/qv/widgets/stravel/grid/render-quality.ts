import { clamp } from 'es-toolkit';

/** In pixels per millisecond. */
const FAST = 1.5;
const SLOW = 0.4;
/** The frame rate that counts as too low rises between these two, from a fast speed to twice that. */
const LOW_FRAME_RATE = { least: 10, most: 12 };
const REST_MS = 250;

/** Whether scrolling at this speed and frame rate is better done without the cells. */
export function shouldDowngrade(speed: number, framesPerSecond: number): boolean {
  const { least, most } = LOW_FRAME_RATE;
  return speed >= FAST && framesPerSecond < least + (most - least) * clamp(speed / FAST - 1, 0, 1);
}

/** Empties the rows while a fling is too much for the device. */
export class RenderQuality {
  private isHeld = false;
  private lastReportTime?: number;
  private upgradeTimer?: number;

  constructor(private readonly rows: { downgrade: boolean }) {}

  /** While it is set, the rows stay at low quality whatever the speed. */
  set holdLow(value: boolean) {
    window.clearTimeout(this.upgradeTimer);
    this.isHeld = this.rows.downgrade = value;
  }

  /** A fling reports once in each frame, which gives the frame rate, and 0 when it has ended. */
  report(horizontal: number, vertical: number, time = performance.now()): void {
    const speed = Math.max(Math.abs(horizontal), Math.abs(vertical));
    const framesPerSecond = 1000 / (time - (this.lastReportTime ?? time));
    this.lastReportTime = speed > 0 ? time : undefined;
    window.clearTimeout(this.upgradeTimer);
    if (this.isHeld) return;

    if (speed === 0) this.upgradeTimer = window.setTimeout(() => this.upgrade(), REST_MS);
    else if (speed < SLOW) this.upgrade();
    else if (shouldDowngrade(speed, framesPerSecond)) this.rows.downgrade = true;
  }

  destroy(): void {
    window.clearTimeout(this.upgradeTimer);
  }

  private upgrade(): void {
    this.rows.downgrade = false;
  }
}
