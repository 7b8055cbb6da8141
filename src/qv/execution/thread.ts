/*
 * Runs one steppable as a job that can be watched through events and cancelled. `start` hands the
 * thread to the shared manager, which calls `step` from animation frames until it answers true,
 * throws or the thread is cancelled. Each call advances the target once and turns the outcome into
 * a progress or completion event.
 */
import { EventSource, type EventType } from 'qv/events/event-source';
import { PropertyChangeEvent } from 'qv/events/property-change-event';
import type { Steppable } from 'qv/execution/steppable';
import { ThreadManager } from 'qv/execution/thread-manager';
import { register } from 'qv/utils/register';

export type ThreadState = 'pending' | 'executing' | 'complete' | 'canceled';

/** One long job, stepped inside animation frames so that the page stays responsive. Make a new one for each job. */
export class Thread extends EventSource {
  static readonly STATE_PENDING = 'pending';
  static readonly STATE_EXECUTING = 'executing';
  static readonly STATE_COMPLETE = 'complete';
  static readonly STATE_CANCELED = 'canceled';

  static readonly EVENT_CANCEL: EventType = 'cancel';
  static readonly EVENT_COMPLETE: EventType = 'complete';
  static readonly EVENT_PROGRESS: EventType<[progress: number]> = 'progress';

  threadManager = ThreadManager.getInstance();
  /** With a handler, a thread whose step throws is stepped again; without one, the manager cancels it. */
  uncaughtExceptionHandler?: (this: Thread, thread: Thread, error: unknown) => void;

  private _state: ThreadState = Thread.STATE_PENDING;
  private _progress = 0;

  constructor(public target: Steppable | null) {
    super();
  }

  get state(): ThreadState {
    return this._state;
  }

  get progress(): number {
    return this._progress;
  }

  /**
   * Registering runs no step itself, so the state is already executing when the first one comes.
   */
  start(): void {
    this.threadManager.register(this);
    this.enter(Thread.STATE_EXECUTING);
  }

  cancel(): void {
    this.threadManager.unregister(this);
    this.enter(Thread.STATE_CANCELED);
    this.trigger(Thread.EVENT_CANCEL);
  }

  /** Called by the manager. Answers whether the thread is done. */
  step(): boolean {
    if (!this.target) return true;
    let isDone: boolean;
    try {
      isDone = this.target.step();
    } catch (error) {
      if (!this.uncaughtExceptionHandler) throw error;
      this.uncaughtExceptionHandler(this, error);
      return false;
    }
    // The target's step may itself have cancelled this thread; a finished step must not then turn
    // canceled into complete.
    if (this._state === Thread.STATE_CANCELED) return true;
    if (isDone) {
      this.enter(Thread.STATE_COMPLETE);
      this.trigger(Thread.EVENT_COMPLETE);
    } else if (this.target.progress !== undefined) {
      // Updated only while work remains, so it need not end at 1: four one-step calls in a
      // sequence give 0.25, 0.5 and 0.75, then completion.
      this._progress = this.target.progress;
      this.trigger(Thread.EVENT_PROGRESS, this._progress);
    }
    return isDone;
  }

  /**
   * The event is built first to catch the old value, and triggered last so that listeners reading
   * `state` see the new one.
   */
  private enter(value: ThreadState): void {
    const change = new PropertyChangeEvent({ path: 'state', oldValue: this._state, value });
    this._state = value;
    this.trigger(PropertyChangeEvent.PROPERTY_CHANGE, change);
  }
}

register('qv.execution.Thread', Thread);
