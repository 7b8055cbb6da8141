import type { XY } from 'qv/chartkit/data/tq-point';
import { Vector2 } from 'qv/chartkit/view/utils/math/vector2';

// Angles are radians, speeds radians per second, and times seconds.
const DECELERATION = 10;
const MAX_FLING_SPEED = 15;
const MAX_SPEED = 25;
/** What a fling adds to a wheel that already spins, and for how many milliseconds. */
export const ACCELERATION = 100;
export const ACCELERATION_DURATION = 100;

/** A swing over half a turn takes this long. */
const HALF_TURN_SWING_TIME = 3;
/** The spring of a swing, on a clock that runs from 0 to `span` over the swing. */
const SPRING = { frequency: Math.sqrt(0.002), damping: 0.15 / (2 * Math.sqrt(0.05)), span: 50 };

/** How far a wheel has turned, and how fast it still turns. */
export interface SpinState {
  turned: number;
  speed: number;
}

/** The counter-clockwise speed that a fling at `grip` gives a wheel; 0 at its very centre. Screen coordinates. */
export function flingSpeed(center: XY, grip: XY, velocity: XY): number {
  const arm = new Vector2(grip.x - center.x, grip.y - center.y);
  const speed = (arm.y * velocity.x - arm.x * velocity.y) / arm.dot(arm) || 0;
  return Math.sign(speed) * Math.min(Math.abs(speed), MAX_FLING_SPEED);
}

function accelerate(from: SpinState, acceleration: number, time: number): SpinState {
  const duration = acceleration < 0 ? Math.min(time, from.speed / -acceleration) : time;
  const speed = duration < time ? 0 : Math.min(from.speed + acceleration * time, MAX_SPEED);
  return { speed, turned: from.turned + ((from.speed + speed) / 2) * duration };
}

/** A spin some time after it began at `speed`. A boosted one speeds up first. Its speed is 0 once it has run down. */
export function spinAt(speed: number, isBoosted: boolean, time: number): SpinState {
  const boostTime = isBoosted ? Math.min(time, ACCELERATION_DURATION / 1000) : 0;
  const boosted = accelerate({ turned: 0, speed }, ACCELERATION - DECELERATION, boostTime);
  return accelerate(boosted, -DECELERATION, time - boostTime);
}

/** What is left of `offset` some time after a damped spring let go of it; null once the swing is over. */
export function swingAt(offset: number, time: number): number | null {
  const duration = (HALF_TURN_SWING_TIME * Math.abs(offset)) / Math.PI;
  if (time >= duration) return null;
  const { frequency, damping, span } = SPRING;
  const clock = (span * time) / duration;
  const decay = damping * frequency;
  const ringing = frequency * Math.sqrt(1 - damping ** 2);
  return (
    offset * Math.exp(-decay * clock) * (Math.cos(ringing * clock) + (decay / ringing) * Math.sin(ringing * clock))
  );
}
