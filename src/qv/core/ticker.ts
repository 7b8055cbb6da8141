import { EventSource, type EventType } from 'qv/events/event-source';

const CONSTRUCTION_KEY = Symbol('getInstance');

/** Measures the page's frame rate, from its first use on. */
export class Ticker extends EventSource {
  static readonly EVENT_TICK: EventType<[framesPerSecond: number]> = 'TICK';

  private static instance?: Ticker;

  /** The latest rates, oldest first. The very first is not a number: no frame came before it. */
  readonly fpsEntries: number[] = [];
  fpsEntriesMax = 10;

  private previousTime = Number.NaN;

  /** Use `getInstance`. */
  constructor(key?: symbol) {
    super();
    if (key !== CONSTRUCTION_KEY)
      throw new Error('This class cannot be instantiated manually.  Use static getInstance()');
    requestAnimationFrame(this.tick);
  }

  static getInstance(): Ticker {
    Ticker.instance ??= new Ticker(CONSTRUCTION_KEY);
    return Ticker.instance;
  }

  private readonly tick = (time: number): void => {
    const rate = 1000 / (time - this.previousTime);
    this.previousTime = time;
    this.fpsEntries.push(rate);
    while (this.fpsEntries.length > this.fpsEntriesMax) this.fpsEntries.shift();
    requestAnimationFrame(this.tick);
    this.trigger(Ticker.EVENT_TICK, rate);
  };
}
