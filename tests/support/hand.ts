export type PointerKind = 'mouse' | 'touch';

/** A place in the viewport. */
export interface Spot {
  x: number;
  y: number;
}

/** How far to move; an axis that is left out stays. */
export type Travel = Partial<Spot>;

/** Sends a prepared event, and resolves when the page has answered it. */
type Send = () => Promise<unknown>;

type InputCommand = 'Input.dispatchMouseEvent' | 'Input.dispatchTouchEvent';

/** How a hand reaches one browser page. */
export interface Stage<Target> {
  send(command: InputCommand, parameters: never): Promise<unknown>;
  /** The centre of a target. */
  locate(target: Target): Promise<Spot>;
  /** From the coordinates of the page under test to those of the browser's window, where they differ. */
  toWindow?(spot: Spot): Spot;
}

const STEP_MS = 16;
const DRAG_STEP_PX = 10;
const FLING_SPEED = 1500;
const TAP_MS = 60;
/** Long enough for every gesture detector to forget the motion. */
const REST_MS = 160;

const MOUSE_TYPES = { press: 'mousePressed', move: 'mouseMoved', release: 'mouseReleased' };
const TOUCH_TYPES = { press: 'touchStart', move: 'touchMove', release: 'touchEnd' };

/** Taken now, so that a test that fakes the clock can still use its hands. */
const { setTimeout: realTimeout, Date: RealDate } = globalThis;

const isSpot = (target: unknown): target is Spot => typeof Object(target).x === 'number' && !Object(target).nodeType;

/**
 * A person's finger or mouse, as real browser input. Events are stamped with the times at which the person would have
 * made them, so speeds and durations come out the same however slow the machine is.
 */
export class Hand<Target> {
  private spot: Spot = { x: 0, y: 0 };
  private time = 0;
  private isDown = false;

  constructor(
    private readonly stage: Stage<Target>,
    readonly kind: PointerKind,
    private readonly finger = 0,
  ) {}

  /** One more finger, which comes down, moves and lifts on its own. */
  nextFinger(): Hand<Target> {
    return new Hand(this.stage, 'touch', this.finger + 1);
  }

  tap(target: Target | Spot): Promise<void> {
    return this.tapTimes(1, target);
  }

  doubleTap(target: Target | Spot): Promise<void> {
    return this.tapTimes(2, target);
  }

  /** Moves at a calm pace and comes to rest before letting go, so nothing coasts. */
  async drag(target: Target | Spot, travel: Travel): Promise<void> {
    await this.hover(target);
    await this.move(travel, undefined, this.prepare('press'));
    await this.rest();
    await this.release();
  }

  /** Lets go in mid-motion. The speed is in pixels per second. */
  async fling(target: Target | Spot, travel: Travel, speed = FLING_SPEED): Promise<void> {
    await this.hover(target);
    await this.move(travel, speed, this.prepare('press'));
    await this.release();
  }

  /** Two fingers side by side: one rests on the spot, while the other goes from one distance to another. */
  async pinch({ x, y }: Spot, fromDistance: number, toDistance: number): Promise<void> {
    const send = (type: string, distance?: number) => {
      const touchPoints =
        distance === undefined
          ? []
          : [
              { id: 0, x, y },
              { id: 1, x: x + distance, y },
            ];
      return this.stage.send('Input.dispatchTouchEvent', { type, touchPoints } as never);
    };
    await send(TOUCH_TYPES.press, fromDistance);
    await send(TOUCH_TYPES.move, toDistance);
    await send(TOUCH_TYPES.release);
  }

  /** Brings the mouse over a target. */
  async hover(target: Target | Spot): Promise<void> {
    this.spot = isSpot(target) ? target : await this.stage.locate(target);
    this.time = Math.max(this.time, RealDate.now());
    if (this.kind === 'mouse') await this.prepare('move')();
  }

  async press(target: Target | Spot): Promise<void> {
    await this.hover(target);
    await this.prepare('press')();
  }

  /**
   * Moves on from where the hand is, a step per frame. A `press` goes out together with the first step: a busy machine
   * that delays the step would make a long press of it.
   */
  async move({ x = 0, y = 0 }: Travel, speed = (DRAG_STEP_PX * 1000) / STEP_MS, press?: Send): Promise<void> {
    const from = this.spot;
    const steps = Math.max(1, Math.round((Math.hypot(x, y) / speed) * (1000 / STEP_MS)));
    for (let step = 1; step <= steps; step++) {
      this.time += STEP_MS;
      await wait(this.time - RealDate.now());
      this.spot = { x: from.x + Math.round((x * step) / steps), y: from.y + Math.round((y * step) / steps) };
      const send = this.prepare('move');
      await Promise.all([step === 1 && press?.(), send()]);
    }
  }

  /** Ends a motion as a hand does: it stops, and trembles by a pixel. */
  async rest(): Promise<void> {
    await this.hold(REST_MS);
    await this.move({ x: 1, y: 1 });
    await this.move({ x: -1, y: -1 });
  }

  async hold(milliseconds: number): Promise<void> {
    this.time += milliseconds;
    await wait(milliseconds);
  }

  async release(): Promise<void> {
    await this.prepare('release')();
  }

  /** Sends all events in one burst when their times are past: one that a busy machine delays would break the taps up. */
  private async tapTimes(count: number, target: Target | Spot): Promise<void> {
    await this.hover(target);
    const events = Array.from({ length: 2 * count }, (_, index) => {
      this.time += TAP_MS;
      return this.prepare(index % 2 ? 'release' : 'press');
    });
    await wait(this.time - RealDate.now());
    await Promise.all(events.map((send) => send()));
  }

  /** Fixes an event's place and time, and returns the function that sends it. */
  private prepare(action: 'press' | 'move' | 'release'): Send {
    const point = this.stage.toWindow?.(this.spot) ?? this.spot;
    const timestamp = this.time / 1000;
    const button = this.isDown || action === 'press' ? 'left' : 'none';
    if (action !== 'move') this.isDown = action === 'press';
    const [command, parameters]: [InputCommand, object] =
      this.kind === 'touch'
        ? ['Input.dispatchTouchEvent', { type: TOUCH_TYPES[action], touchPoints: [{ ...point, id: this.finger }] }]
        : [
            'Input.dispatchMouseEvent',
            { type: MOUSE_TYPES[action], ...point, button, buttons: Number(this.isDown), clickCount: 1 },
          ];
    return () => this.stage.send(command, { ...parameters, timestamp } as never);
  }
}

function wait(milliseconds: number): Promise<void> {
  return new Promise((resolve) => realTimeout(resolve, Math.max(0, milliseconds)));
}
