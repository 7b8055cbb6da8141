// The arithmetic of scrolling along one axis, in pixels and milliseconds.
// Velocities follow the pointer: a positive one lowers the scroll position.
import { clamp } from 'es-toolkit';

export const SCROLL_FRICTION = 0.002;
export const SPRING = 0.0001;
/** Damps the spring critically, so that the content comes back without swinging. */
export const BOUNCE_FRICTION = 2 * Math.sqrt(SPRING);
export const PAGE_FRICTION = 50;

/** A long frame is simulated in steps; in one leap the spring would throw the content ever further. */
const LONGEST_STEP_MS = 17;
const RESTING_SPEED = 0.001;
const RESTING_OVER_SCROLL = 1;
const LEAST_BAR_LENGTH = 50;

/** A motion along one axis. */
export interface Motion {
  /** True once further frames would change nothing. */
  readonly isOver: boolean;
  /** The position `dt` milliseconds after `position`. */
  advance(position: number, dt: number): number;
}

/** Where a fling would end if there were no edges. */
export function projectFling(position: number, velocity: number): number {
  return position - velocity / SCROLL_FRICTION;
}

/** Coasts under friction, and springs back from beyond 0 and the limit. */
export class FlingMotion implements Motion {
  isOver = false;

  private friction = SCROLL_FRICTION;

  /** @param limit answers the largest position, which may change under way. */
  constructor(
    private velocity: number,
    private readonly limit: () => number,
  ) {}

  /** Chooses the friction so that the fling covers that distance. */
  travel(distance: number): void {
    if (distance === 0) this.velocity = 0;
    else if (this.velocity !== 0) this.friction = Math.abs(this.velocity / distance);
  }

  advance(start: number, dt: number): number {
    const limit = this.limit();
    let position = start;
    for (let left = dt; left > 0 && !this.isOver; ) {
      const step = Math.min(left, LONGEST_STEP_MS, 1 / this.friction);
      left -= step;
      position -= step * this.velocity;

      const beyond = position - clamp(position, 0, limit);
      if (beyond !== 0) this.friction = BOUNCE_FRICTION;
      this.velocity += step * (SPRING * beyond - this.friction * this.velocity);
      this.isOver = Math.abs(this.velocity) < RESTING_SPEED && Math.abs(beyond) < RESTING_OVER_SCROLL;
    }
    return this.isOver ? clamp(position, 0, limit) : position;
  }
}

/** Moves to a target, slowing down with the root of the distance left, and never passes it. */
export class Approach implements Motion {
  isOver = false;

  private speed?: number;

  constructor(private readonly target: number) {}

  advance(position: number, dt: number): number {
    const remaining = this.target - position;
    const speed = Math.sqrt(Math.abs(remaining) / PAGE_FRICTION);
    const step = dt * (this.speed ?? speed);
    this.speed = speed;
    this.isOver = remaining === 0;
    return step < Math.abs(remaining) ? position + Math.sign(remaining) * step : this.target;
  }
}

/** Where the indicator of content that is longer than its view stands. It shortens as the content is over-scrolled. */
export function placeBar(position: number, viewSize: number, contentSize: number): { start: number; length: number } {
  const fullLength = clamp((viewSize * viewSize) / contentSize, LEAST_BAR_LENGTH, viewSize);
  const ideal = (position * (viewSize - fullLength)) / (contentSize - viewSize);
  const start = clamp(ideal, 0, viewSize);
  const overhang = Math.max(0, -ideal, ideal + fullLength - viewSize);
  return { start, length: Math.max(0, fullLength - overhang) };
}
