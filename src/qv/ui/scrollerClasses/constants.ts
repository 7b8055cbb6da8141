import { Events } from 'qv/ui/events';

/** What is moving the content, or keeping it still. */
export const Mode = {
  DRAG: 100,
  FLING: 101,
  /** Pressed, but no drag yet. */
  DOWN: 102,
  IDLE: 103,
  /** The content is being pulled or thrown past an edge. */
  OVERSCROLL: 104,
  /** The gesture belongs to an element inside. */
  TARGET_HANDLING: 105,
} as const;

export type Mode = (typeof Mode)[keyof typeof Mode];

export const Direction = { VERTICAL: 2001, HORIZONTAL: 2002, NONE: 2003 } as const;

export type Direction = (typeof Direction)[keyof typeof Direction];

/** Pixels along one axis before a press becomes a drag. */
export const DRAG_SLOP = { desktop: 4, touch: 10 } as const;
/** Pixels that a release must have travelled of late to be a fling. */
export const FLING_SLOP = { desktop: 10, touch: 20 } as const;
/** A step in which one axis outweighs the other by this many pixels is a jump, not a drag. */
export const SCROLL_DRAG_THRESHOLD = 100;
/** Pixels per second. */
export const FLING_VELOCITY = { min: 10, max: 4500 } as const;

export const SCROLL_BAR_PADDING = 0;
/** The bars fade this many milliseconds after the last press or wheel step. */
export const SCROLL_BAR_TIMEOUT = 2750;
export const SCROLL_BAR_IDS = { vertical: 'scroll_bar_container_v', horizontal: 'scroll_bar_container_h' } as const;
export const CLASS_INACTIVE = 'state-inactive';
export const CLASS_DISABLED = 'state-disabled';

export const EVENT_PAGE_CHANGE = 'pagechange';

export const ScrollerEvent = {
  /** Page events by which the content tells its scroller new limits. */
  EVENT_SCROLL_LIMIT_CHANGED_VERTICAL: 'scrollLimitChangedVertical',
  EVENT_SCROLL_LIMIT_CHANGED_HORIZONTAL: 'scrollLimitChangedHorizontal',
  EVENT_IVIEW_LAYOUT_CHANGED: Events.EVENT_LAYOUT_CHANGED_SCROLLER,
  /** With a `ScrollReport`. */
  EVENT_SCROLLING_STARTED: 'scrolling_started',
  EVENT_SCROLLING_STOPPED: 'scrolling_stopped',
  /** With x, y and the duration, when a smooth scroll or a bounce begins. */
  EVENT_SCROLL_TO: 'scroll_to',
  /** With x and y. */
  EVENT_CHANGE: 'change',
  /** With x and y, on each frame of a smooth scroll or a bounce. */
  EVENT_OVERSCROLL_CHANGE: 'overScrollChange',
  /** With the content's velocity in x and y, in pixels per millisecond. */
  EVENT_VELOCITY: 'VELOCITY',
} as const;

/** Positions in events are distances scrolled: positive into the content. */
export interface ScrollReport {
  scrollPosition: { x: number; y: number };
}

export interface PageReport extends ScrollReport {
  pageIndex: number;
}
