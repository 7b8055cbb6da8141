import type { PointerInput } from 'platform/pointer';
import { DeviceConfiguration } from 'qv/environment/device-configuration';
import { Event } from 'qv/events/event';
import { register } from 'qv/utils/register';

/** An event that stems from the page's pointer input. */
export class UIEvent extends Event {
  static readonly EVENT_TYPE_DOWN = 'eventDown';
  static readonly EVENT_TYPE_MOVE = 'eventMove';
  static readonly EVENT_TYPE_UP = 'eventUp';

  protected readonly deviceConfiguration = new DeviceConfiguration();

  /** Whether the input comes from fingers rather than from a mouse. */
  hasTouch(): boolean {
    return Boolean(this.input?.touches);
  }

  /** How many fingers are down, or have just changed; 0 for a mouse. */
  get_numOfTouches(changed = false): number {
    return (changed ? this.input?.changedTouches : this.input?.touches)?.length ?? 0;
  }

  /** The page event that this one is about: by default, the one being dispatched. */
  protected get input(): PointerInput | null | undefined {
    return window.event;
  }
}

register('qv.events.UIEvent', UIEvent);
