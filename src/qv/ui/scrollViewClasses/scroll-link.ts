/*
 * Mirrors the scrolling of two scroll views in both directions. A changed position on a linked
 * axis is copied at once, while a smooth scroll is started on the other view with the same
 * duration, and a stop hands over the final position. Two guards keep the views from answering
 * each other: `isCopying` covers events raised during a copy, and `follower` covers those that
 * come later, while a repeated smooth scroll runs. The link holds until `destroy`.
 */
import type { EventType } from 'qv/events/event-source';
import { PropertyChangeEvent } from 'qv/events/property-change-event';
import type { ScrollView } from 'qv/ui/scroll-view';

export type LinkDirection = 'DIRECTION_VERTICAL' | 'DIRECTION_HORIZONTAL' | 'DIRECTION_BOTH';

export const EVENT_SCROLL_STOP: EventType<[x: number, y: number]> = 'scrollstop';
export const EVENT_SCROLL_TO: EventType<[x: number, y: number, duration: number]> = 'scrollto';

const POSITIONS_BY_DIRECTION = {
  DIRECTION_HORIZONTAL: ['horizontalScrollPosition'],
  DIRECTION_VERTICAL: ['verticalScrollPosition'],
  DIRECTION_BOTH: ['horizontalScrollPosition', 'verticalScrollPosition'],
} as const;

/** Keeps two scroll views level, whichever of them is moved: through drags, flings, smooth scrolls and bounces. */
export class ScrollLink {
  private readonly pressListeners = new AbortController();
  /** True while one view is being moved to match the other, whose echo must not come back. */
  private isCopying = false;
  /** The view that is repeating the other's smooth scroll. */
  private follower?: ScrollView;

  constructor(
    private readonly first: ScrollView,
    private readonly second: ScrollView,
    private readonly direction: LinkDirection,
  ) {
    this.connect(first, second);
    this.connect(second, first);
  }

  destroy(): void {
    this.pressListeners.abort();
    // `connect` keeps no reference to its handlers, so they are removed by the context they were
    // registered with.
    for (const type of [PropertyChangeEvent.PROPERTY_CHANGE, EVENT_SCROLL_TO, EVENT_SCROLL_STOP]) {
      this.first.off(type, null, this);
      this.second.off(type, null, this);
    }
  }

  private connect(source: ScrollView, target: ScrollView): void {
    const positions = POSITIONS_BY_DIRECTION[this.direction];
    const onChange = (_: unknown, { path }: PropertyChangeEvent) => {
      const name = positions.find((position) => position === path);
      // The follower's own steps are not copied back, or they would disturb the smooth scroll it
      // is repeating.
      if (name && this.follower !== source) this.copy(() => (target[name] = source[name]));
    };
    const onScrollTo = (_: unknown, x: number, y: number, duration: number) =>
      this.copy(() => this.follow(target, ...this.goal(target, x, y), duration));
    const onStop = (_: unknown, x: number, y: number) => {
      // A target still in a smooth scroll is left to finish it rather than being set to the stop
      // position.
      if (target.isSmoothScrolling) return;
      this.copy(() => ([target.horizontalScrollPosition, target.verticalScrollPosition] = this.goal(target, x, y)));
    };
    // The pressed view takes the lead: with the follower cleared its changes are copied again, and
    // the other view's motion ends so that the two don't compete.
    const onPress = () => {
      this.follower = undefined;
      target.stopScrolling();
    };

    source.on(PropertyChangeEvent.PROPERTY_CHANGE, onChange, this);
    source.on(EVENT_SCROLL_TO, onScrollTo, this);
    source.on(EVENT_SCROLL_STOP, onStop, this);
    const options = { capture: true, passive: true, signal: this.pressListeners.signal };
    for (const type of ['mousedown', 'touchstart']) source.el.addEventListener(type, onPress, options);
  }

  /** On an axis that isn't linked, the view stays where it is. */
  private goal(view: ScrollView, x: number, y: number): [x: number, y: number] {
    return [
      this.direction === 'DIRECTION_VERTICAL' ? view.horizontalScrollPosition : x,
      this.direction === 'DIRECTION_HORIZONTAL' ? view.verticalScrollPosition : y,
    ];
  }

  private follow(view: ScrollView, x: number, y: number, duration: number): void {
    view.scrollTo(x, y, duration).always(() => {
      // If a promise settles while the view is already in a newer smooth scroll, the view stays
      // the follower.
      if (!view.isSmoothScrolling) this.follower = undefined;
    });
    this.follower = view;
  }

  private copy(move: () => unknown): void {
    if (this.isCopying) return;
    this.isCopying = true;
    try {
      move();
    } finally {
      this.isCopying = false;
    }
  }
}
