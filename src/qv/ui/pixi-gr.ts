import type { IPointData } from 'pixi.js-legacy';
import type { ScenePointerEvent } from 'platform/scene/scene-pointer-event';
import { EventSource, type EventType } from 'qv/events/event-source';

export const PixiGrState = {
  IDLE: 0,
  DOWN_DETECTED: 1,
  /** Moved, but not yet enough for a drag. */
  DOWN_MOVE_DETECTED: 2,
  LONG_PRESS: 3,
  /** Only while a tap is being reported. */
  TAP: 4,
  DRAGING: 5,
  /** Only while a fling is being reported. */
  FLING: 6,
} as const;

export type PixiGrState = (typeof PixiGrState)[keyof typeof PixiGrState];

/** What was measured of a gesture, in milliseconds and pixels of the renderer. A recogniser has one, and rewrites it. */
export interface GestureRecord {
  /** From the press to the latest move. */
  dt: number;
  dx: number;
  dy: number;
  /** From the previous sample to the latest move. */
  ddt: number;
  ddx: number;
  ddy: number;
  /** Over the latest `ddn` moves; `ddxn / ddtn` is the velocity. */
  ddtn: number;
  ddxn: number;
  ddyn: number;
  ddn: number;
  /** The moves since the one that began the drag. */
  moveCount: number;
}

type GestureType = EventType<[record: GestureRecord, input: ScenePointerEvent]>;

interface Sample extends IPointData {
  time: number;
}

const LONG_PRESS_MS = 300;
const DRAG_AFTER_MS = 100;
const DRAG_DISTANCE = 15;
const VELOCITY_SAMPLES = 4;

const newSample = (): Sample => ({ x: 0, y: 0, time: 0 });

/** Takes the event's own time, since a busy page handles several moves in the same instant. */
function take(sample: Sample, { global, timeStamp }: ScenePointerEvent): void {
  sample.x = global.x;
  sample.y = global.y;
  sample.time = timeStamp;
}

/** Recognises taps, drags, flings and long presses in the input of one pointer, which its owner feeds to it. */
export class PixiGr extends EventSource {
  /** Also follows a long press that ends without a move. */
  static readonly EVENT_TAP: GestureType = 'tap';
  static readonly EVENT_DRAG: GestureType = 'draging';
  /** Ends every drag, however slow. */
  static readonly EVENT_FLING: GestureType = 'fling';
  static readonly EVENT_LONG_PRESS: GestureType = 'longPress';

  private _state: PixiGrState = PixiGrState.IDLE;
  private readonly origin = newSample();
  /** A ring of the latest samples, the press being the first. */
  private readonly samples = Array.from({ length: VELOCITY_SAMPLES + 1 }, newSample);
  private stepCount = 0;
  private readonly measures: GestureRecord = {
    dt: 0,
    dx: 0,
    dy: 0,
    ddt: 0,
    ddx: 0,
    ddy: 0,
    ddtn: 0,
    ddxn: 0,
    ddyn: 0,
    ddn: 0,
    moveCount: 0,
  };
  private moveCount = 0;
  private longPressTimer?: number;

  get state(): PixiGrState {
    return this._state;
  }

  /** The displacement from the press; 0 between gestures. */
  get dx(): number {
    return this._state === PixiGrState.IDLE ? 0 : this.latest.x - this.origin.x;
  }

  get dy(): number {
    return this._state === PixiGrState.IDLE ? 0 : this.latest.y - this.origin.y;
  }

  /** Like `moveEvent` and `upEvent`, it goes by the event's type; the three names are for the reader. */
  downEvent(event: ScenePointerEvent): void {
    this.feed(event);
  }

  moveEvent(event: ScenePointerEvent): void {
    this.feed(event);
  }

  upEvent(event: ScenePointerEvent): void {
    this.feed(event);
  }

  /** Forgets the gesture under way without reporting anything. */
  cancel(): void {
    this.enter(PixiGrState.IDLE);
  }

  override destroy(): this {
    this.cancel();
    return super.destroy();
  }

  private feed(event: ScenePointerEvent): void {
    const { type } = event;
    if (type === 'mousedown' || type === 'touchstart') this.press(event);
    else if (type === 'mousemove' || type === 'touchmove') this.move(event);
    else if (type === 'mouseup' || type === 'touchend') this.release();
    this.report(event);
  }

  private press(event: ScenePointerEvent): void {
    if (this._state !== PixiGrState.IDLE && this._state !== PixiGrState.DRAGING) return;
    this.stepCount = 0;
    take(this.origin, event);
    take(this.latest, event);
    this.moveCount = 0;
    if (this._state === PixiGrState.DRAGING) return;

    this.enter(PixiGrState.DOWN_DETECTED);
    this.longPressTimer = window.setTimeout(() => {
      this.enter(PixiGrState.LONG_PRESS);
      this.report(event);
    }, LONG_PRESS_MS);
  }

  private move(event: ScenePointerEvent): void {
    if (this._state === PixiGrState.IDLE) return;
    this.stepCount++;
    take(this.latest, event);

    if (this._state === PixiGrState.DRAGING) this.moveCount++;
    else this.enter(this.movedEnough ? PixiGrState.DRAGING : PixiGrState.DOWN_MOVE_DETECTED);
  }

  private release(): void {
    if (this._state === PixiGrState.IDLE) return;
    this.moveCount = 0;
    this.enter(this._state === PixiGrState.DRAGING || this.movedEnough ? PixiGrState.FLING : PixiGrState.TAP);
  }

  /** A drag begins with the second move at the earliest: the first only leads to the state that is tested here. */
  private get movedEnough(): boolean {
    if (this._state !== PixiGrState.DOWN_MOVE_DETECTED) return false;
    const distance = Math.max(Math.abs(this.dx), Math.abs(this.dy));
    return this.latest.time - this.origin.time > DRAG_AFTER_MS || distance > DRAG_DISTANCE;
  }

  private get latest(): Sample {
    return this.sampleBefore(0);
  }

  /** Goes no further back than the press. */
  private sampleBefore(steps: number): Sample {
    return this.samples[Math.max(0, this.stepCount - steps) % this.samples.length];
  }

  private enter(state: PixiGrState): void {
    clearTimeout(this.longPressTimer);
    this._state = state;
  }

  private report(event: ScenePointerEvent): void {
    const state = this._state;
    if (state === PixiGrState.DRAGING) this.trigger(PixiGr.EVENT_DRAG, this.record(), event);
    else if (state === PixiGrState.LONG_PRESS) this.trigger(PixiGr.EVENT_LONG_PRESS, this.record(), event);
    else if (state === PixiGrState.TAP || state === PixiGrState.FLING) {
      try {
        this.trigger(state === PixiGrState.TAP ? PixiGr.EVENT_TAP : PixiGr.EVENT_FLING, this.record(), event);
      } finally {
        this.enter(PixiGrState.IDLE);
      }
    }
  }

  private record(): GestureRecord {
    const { measures, origin, latest } = this;
    const previous = this.sampleBefore(1);
    const earliest = this.sampleBefore(VELOCITY_SAMPLES);
    measures.dt = latest.time - origin.time;
    measures.dx = latest.x - origin.x;
    measures.dy = latest.y - origin.y;
    measures.ddt = latest.time - previous.time;
    measures.ddx = latest.x - previous.x;
    measures.ddy = latest.y - previous.y;
    measures.ddtn = latest.time - earliest.time;
    measures.ddxn = latest.x - earliest.x;
    measures.ddyn = latest.y - earliest.y;
    measures.ddn = Math.min(this.stepCount, VELOCITY_SAMPLES);
    measures.moveCount = this.moveCount;
    return measures;
  }
}
