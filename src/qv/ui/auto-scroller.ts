import { clamp } from 'es-toolkit';
import { IEventSource } from 'qv/core/i-event-source';
import { Point, type Position } from 'qv/geom/point';
import { Rectangle } from 'qv/geom/rectangle';

const TICKS_PER_SECOND = 60;

type Easer = (fraction: number) => number;

/** Turns a point that is dragged near or past the edges of a view into a steady stream of scroll steps. */
export class AutoScroller extends IEventSource {
  /** Raised with the step `dx`, `dy` in pixels. */
  static readonly EVENT_SCROLL = 'scroll';

  /** Within these, nothing scrolls. */
  bounds = new Rectangle({ x: 0, y: 0, width: 100, height: 100 });
  /** Pixels per second, just outside the bounds. */
  minSpeed = 100;
  /** Pixels per second, from `thickness` outside the bounds. */
  maxSpeed = 400;
  thickness = 50;
  /** Shapes the rise from the one speed to the other. */
  easer?: Easer;

  private _enabled = true;
  private _point?: Position | null;
  private speed = new Point();
  private timer?: number;

  /** The speed on each axis in pixels per second, negative above and left of the bounds. */
  static _calculateAutoScrollSpeed(
    point: Position,
    bounds: Rectangle,
    minSpeed: number,
    maxSpeed: number,
    thickness: number,
    easer: Easer = (fraction) => fraction,
  ): Point {
    const speedAt = (position: number, start: number, end: number): number => {
      const distance = position - clamp(position, start, end);
      const fraction = easer(Math.min(Math.abs(distance) / thickness, 1));
      return distance === 0 ? 0 : Math.sign(distance) * (minSpeed + fraction * (maxSpeed - minSpeed));
    };
    return new Point(speedAt(point.x, bounds.left, bounds.right), speedAt(point.y, bounds.top, bounds.bottom));
  }

  get enabled(): boolean {
    return this._enabled;
  }

  set enabled(enabled: boolean) {
    this._enabled = enabled;
    this.updateSpeed();
  }

  /** In the owner's coordinates. A point held still keeps scrolling. */
  get point(): Position | null | undefined {
    return this._point;
  }

  set point(point: Position | null | undefined) {
    this._point = point;
    this.updateSpeed();
  }

  /** Leaves a band of `thickness` along each edge of a view of this size. */
  fitTo(width: number, height: number): void {
    this.bounds = new Rectangle({ width, height });
    this.bounds.margin = -this.thickness;
  }

  private updateSpeed(): void {
    const { point, bounds, minSpeed, maxSpeed, thickness, easer } = this;
    this.speed =
      this.enabled && point
        ? AutoScroller._calculateAutoScrollSpeed(point, bounds, minSpeed, maxSpeed, thickness, easer)
        : new Point();
    if (this.speed.x || this.speed.y) {
      this.timer ??= window.setInterval(() => this.tick(), 1000 / TICKS_PER_SECOND);
    } else {
      clearInterval(this.timer);
      this.timer = undefined;
    }
  }

  private tick(): void {
    this.trigger(AutoScroller.EVENT_SCROLL, this.speed.x / TICKS_PER_SECOND, this.speed.y / TICKS_PER_SECOND);
  }
}
