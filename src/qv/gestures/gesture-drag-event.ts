/*
 * Gives drag listeners the start, latest and previous position of each finger. An index leads
 * through `touchListMap` to an identifier, and through `touchList` to that finger's record. Start
 * and end coordinates come from the events kept in the record or, where those can't be used, from
 * the numbers noted in it.
 */
import { type PointerInput, pointerAt } from 'platform/pointer';
import { UIEvent } from 'qv/events/ui-event';
import { GestureType } from 'qv/gestures/gesture-type';
import type { TouchId, TouchObject } from 'qv/gestures/touch-object';
import { register } from 'qv/utils/register';

/** A step of a drag. Fingers are asked for by their order of contact; positions are client coordinates. */
export class GestureDragEvent extends UIEvent {
  /** The detector's own records, not copies. */
  touchList: ReadonlyMap<TouchId, TouchObject> = new Map();
  touchListMap: readonly TouchId[] = [];
  /** What was pressed. */
  srcElement: EventTarget | null = null;

  /** iOS moves the touch objects of earlier events along with the finger, so only the records can be trusted there. */
  private readonly trustsEvents = !this.deviceConfiguration._isIOS();

  constructor(type: string = GestureType.GESTURE_DRAG) {
    super(type);
  }

  get_eventStart(index = 0): PointerInput | undefined {
    return this.recordAt(index)?.eventDown;
  }

  /**
   * Writes into the shared record, so whoever else holds that record sees the new event; without a
   * record the call does nothing.
   */
  set_eventStart(event: PointerInput, index = 0): void {
    const record = this.recordAt(index);
    if (record) record.eventDown = event;
  }

  get_eventEnd(index = 0): PointerInput | undefined {
    return this.recordAt(index)?.eventMove;
  }

  set_eventEnd(event: PointerInput, index = 0): void {
    const record = this.recordAt(index);
    if (record) record.eventMove = event;
  }

  /**
   * `??` keeps a real 0 from a finger at the left edge; `||` would go on to the record. With no
   * record either, the answer is 0.
   */
  get_startX(index = 0, changed = false): number {
    return this.pointer('eventDown', index, changed)?.clientX ?? this.recordAt(index)?.startMotionX ?? 0;
  }

  get_startY(index = 0, changed = false): number {
    return this.pointer('eventDown', index, changed)?.clientY ?? this.recordAt(index)?.startMotionY ?? 0;
  }

  get_endX(index = 0, changed = false): number {
    return this.pointer('eventMove', index, changed)?.clientX ?? this.recordAt(index)?.currMotionX ?? 0;
  }

  get_endY(index = 0, changed = false): number {
    return this.pointer('eventMove', index, changed)?.clientY ?? this.recordAt(index)?.currMotionY ?? 0;
  }

  /**
   * The record alone knows the previous position, so this works alike on all devices.
   */
  get_previousX(index = 0): number {
    return this.recordAt(index)?.prevMotionX ?? 0;
  }

  get_previousY(index = 0): number {
    return this.recordAt(index)?.prevMotionY ?? 0;
  }

  /**
   * With identifiers [7, 9], index 1 finds the record of 9; an index past the end finds none.
   */
  private recordAt(index: number): TouchObject | undefined {
    return this.touchList.get(this.touchListMap[index]);
  }

  /**
   * Undefined on iOS, which sends the callers on to the record's numbers; `changed` then has no
   * effect.
   */
  private pointer(moment: 'eventDown' | 'eventMove', index: number, changed: boolean) {
    return this.trustsEvents ? pointerAt(this.recordAt(index)?.[moment], index, changed) : undefined;
  }
}

register('qv.gestures.GestureDragEvent', GestureDragEvent);
