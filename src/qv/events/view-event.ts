/*
 * Gathers event names for views, borrowing two so that both constants reach the same handlers.
 */
import { LayoutEvent } from 'qv/events/layout-event';
import { PropertyChangeEvent } from 'qv/events/property-change-event';

/**
 * `PROPERTY_CHANGE` keeps its `EventType`, so handlers still receive a typed payload.
 */
export const ViewEvent = {
  SIZE_CHANGE: 'sizeChange',
  LAYOUT_CHANGE: LayoutEvent.LAYOUT_CHANGE,
  ANIMATION_START: 'animationStart',
  ANIMATION_COMPLETE: 'animationComplete',
  PROPERTY_CHANGE: PropertyChangeEvent.PROPERTY_CHANGE,
} as const;
