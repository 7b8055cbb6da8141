import type { EventType } from 'qv/events/event-source';
import type { MotionEvent } from 'qv/events/motion-event';
import type { GestureDragEvent } from 'qv/gestures/gesture-drag-event';
import type { GestureFlingEvent } from 'qv/gestures/gesture-fling-event';

/** The events of a chart view's drawing side. */
export const ChartViewEvents = {
  MOUSE_DOWN: 'chartViewMouseDown' as EventType<[press: MotionEvent]>,
  MOUSE_UP: 'chartViewMouseUp' as EventType<[release: MotionEvent]>,
  DRAG: 'chartViewDrag' as EventType<[drag: GestureDragEvent]>,
  FLING: 'chartViewFling' as EventType<[fling: GestureFlingEvent]>,
  RESIZE: 'resize',
  LAYOUT_CHANGED: 'chartViewLayoutChanged',
  /** An animated layer has shown the last of the queued data sets. */
  DATA_RENDERED: 'chartViewDataRendered',
} as const;
