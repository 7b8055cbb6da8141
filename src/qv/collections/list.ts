import type { EventSource } from 'qv/events/event-source';

/**
 * What the views ask of a list: a length and items by position. A list that can change is also an event source
 * that raises "collectionChange".
 */
export interface List<T> extends Partial<Pick<EventSource, 'on' | 'off'>> {
  /** Absent while the list doesn't know it yet. */
  readonly length: number | undefined;
  getItemAt(index: number): T | undefined;
}

/** A list that can be changed by position. */
export interface MutableList<T> extends List<T> {
  addItemAt(index: number, item: T): void;
  setItemAt(index: number, item: T): unknown;
  removeItemAt(index: number): void;
}

/** The promise that a list answers in place of an item that is still loading. */
export interface Pending<T> {
  done(callback: (item: T) => void): unknown;
  fail(callback: (reason: unknown) => void): unknown;
}

/** Tells the promise of an item from an item. */
export function isPending<T>(answer: T | Pending<T>): answer is Pending<T> {
  return typeof answer === 'object' && answer !== null && 'done' in answer && typeof answer.done === 'function';
}
