import type { PointerInput, PointerPosition } from 'platform/pointer';
import { register } from 'qv/utils/register';

/** A finger's identifier, or the one under which the mouse is filed. */
export type TouchId = number | 'desktopId';

/** One finger, or the mouse, between press and release. Positions are client coordinates. Records are recycled. */
export class TouchObject {
  isTouchingSurface = false;
  /** The finger's place in the event's touch list when the record was taken. */
  touchIndex = 0;
  startMotionX = 0;
  startMotionY = 0;
  currMotionX = 0;
  currMotionY = 0;
  prevMotionX = 0;
  prevMotionY = 0;
  eventDown?: PointerInput;
  /** The latest move that counted, or the release of a fling. */
  eventMove?: PointerInput;

  /** The fling detector's samples, oldest first. */
  readonly prevMotionXs: number[] = [];
  readonly prevMotionYs: number[] = [];
  readonly prevMotionTimes: number[] = [];

  /** The distance from the press. */
  get travel(): number {
    return Math.hypot(this.currMotionX - this.startMotionX, this.currMotionY - this.startMotionY);
  }

  pressAt({ clientX = 0, clientY = 0 }: PointerPosition, event: PointerInput): void {
    this.isTouchingSurface = true;
    this.startMotionX = this.currMotionX = this.prevMotionX = clientX;
    this.startMotionY = this.currMotionY = this.prevMotionY = clientY;
    this.eventDown = this.eventMove = event;
    this.prevMotionXs.length = this.prevMotionYs.length = this.prevMotionTimes.length = 0;
  }

  moveTo({ clientX = 0, clientY = 0 }: PointerPosition): void {
    this.prevMotionX = this.currMotionX;
    this.prevMotionY = this.currMotionY;
    this.currMotionX = clientX;
    this.currMotionY = clientY;
  }

  /** Notes the position before the latest move, and forgets the samples that have left the window. */
  addSample(time: number, windowMs: number): void {
    this.prevMotionXs.push(this.prevMotionX);
    this.prevMotionYs.push(this.prevMotionY);
    this.prevMotionTimes.push(time);
    while (time - this.prevMotionTimes[0] > windowMs) {
      this.prevMotionXs.shift();
      this.prevMotionYs.shift();
      this.prevMotionTimes.shift();
    }
  }
}

register('qv.gestures.TouchObject', TouchObject);
