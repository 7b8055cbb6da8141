import { Mode, ScrollerEvent } from 'qv/ui/scrollerClasses/constants';
import { negate } from 'qv/ui/scrollerClasses/scroll-axis';
import { translate } from 'qv/ui/scrollerClasses/scroll-bars';
import type { ScrollSurface } from 'qv/ui/scrollerClasses/scroll-surface';

const EASING = 'cubic-bezier(0.33,0.0,0.33,1)';
const BOUNCE_MS = 500;
/** A hidden element, or one that has nowhere to go, never reports the end of its transition. */
const END_GRACE_MS = 300;

interface Flight {
  readonly x: number;
  readonly y: number;
  readonly isBounce: boolean;
  readonly elements: HTMLElement[];
  readonly safetyTimer: number;
  frame?: number;
}

/**
 * Smooth scrolls and bounces. The motion itself is a CSS transition; the scroller's position only follows it, at an
 * even pace, on animation frames.
 */
export class Glide {
  private flight?: Flight;

  constructor(private readonly surface: ScrollSurface) {}

  get isRunning(): boolean {
    return this.flight !== undefined;
  }

  get isBouncing(): boolean {
    return this.flight?.isBounce ?? false;
  }

  /** Takes a translation, which is kept within the limits. */
  _smoothScrollTo(x: number, y: number, duration: number): void {
    this.start(this.surface.x.clamp(x), this.surface.y.clamp(y), duration, false);
  }

  /** Brings content that is past an edge back to it. */
  _bounceBackOverScrolledContent(): void {
    const { x, y, isPastEdge } = this.surface;
    if (!isPastEdge || this.isBouncing) return;
    const [edgeX, edgeY] = [x.clamp(x.position), y.clamp(y.position)];
    this.start(edgeX, edgeY, BOUNCE_MS, true);
    // The "scrolling_stopped" that follows has to name the place of rest.
    x.position = edgeX;
    y.position = edgeY;
  }

  /** Stops the content where it is seen, so that something else can move it from there. */
  halt(): void {
    if (!this.flight) return;
    const { surface } = this;
    const shown = surface.content?.isConnected && !surface.view ? shownTranslation(surface.content) : undefined;
    this.dismantle();
    surface.place(shown?.e ?? surface.x.position, shown?.f ?? surface.y.position);
  }

  destroy(): void {
    this.dismantle();
  }

  private start(x: number, y: number, duration: number, isBounce: boolean): void {
    const { surface } = this;
    this.halt();
    surface.raise(ScrollerEvent.EVENT_SCROLL_TO, negate(x), negate(y), duration);
    const elements = surface.view && !isBounce ? [] : surface.movingElements;
    const flight = { x, y, isBounce, elements, safetyTimer: window.setTimeout(this.arrive, duration + END_GRACE_MS) };
    this.flight = flight;
    // A transition starts from the style that the browser has last computed.
    if (surface.content) shownTranslation(surface.content);
    for (const element of elements) {
      element.style.transitionTimingFunction = EASING;
      element.style.transitionDuration = `${duration}ms`;
      element.style.transitionProperty = 'transform';
      element.addEventListener('transitionend', this.onTransitionEnd);
    }
    surface.bars.moveTo(x, y);
    if (!surface.view) translate(surface.content, x, y);
    else if (isBounce) translate(surface.content, 0, 0);
    this.track(flight, duration);
  }

  private track(flight: Flight, duration: number): void {
    const { x, y } = this.surface;
    const [fromX, fromY] = [x.position, y.position];
    const startTime = performance.now();
    const step = () => {
      const progress = duration > 0 ? Math.min(1, (performance.now() - startTime) / duration) : 1;
      flight.frame = progress < 1 ? requestAnimationFrame(step) : undefined;
      if (progress < 1) this.report(fromX + (flight.x - fromX) * progress, fromY + (flight.y - fromY) * progress);
      else this.report(flight.x, flight.y);
      // Presses are lost during a bounce, so it must not outlast its last report while the transition lags behind.
      if (progress === 1 && flight.isBounce && this.flight === flight) this.arrive();
    };
    flight.frame = requestAnimationFrame(step);
  }

  private report(positionX: number, positionY: number): void {
    const { x, y } = this.surface;
    x.position = x.applied = positionX;
    y.position = y.applied = positionY;
    this.surface.raise(ScrollerEvent.EVENT_OVERSCROLL_CHANGE, x.offset, y.offset);
  }

  private readonly onTransitionEnd = ({ target, propertyName }: TransitionEvent): void => {
    if (target === this.surface.content && propertyName === 'transform') this.arrive();
  };

  private readonly arrive = (): void => {
    const { flight, surface } = this;
    if (!flight) return;
    this.dismantle();
    if (surface.mode !== Mode.DOWN && surface.mode !== Mode.TARGET_HANDLING) surface.mode = Mode.IDLE;
    if (flight.isBounce) surface.place(flight.x, flight.y);
    if (flight.frame !== undefined) this.report(flight.x, flight.y);
    this.adoptNearestPages();
    // The content may have shrunk on the way.
    if (surface.isPastEdge) surface._handleScrollFrame(flight.x, flight.y);
  };

  /** A smooth scroll passes pages without stopping at them. */
  private adoptNearestPages(): void {
    for (const axis of [this.surface.x, this.surface.y]) {
      if (!axis.snaps || Math.abs(axis.pageOffset) <= axis.viewPort / 2) continue;
      axis.page = Math.round(axis.offset / axis.viewPort);
      this.surface.raisePage(axis);
    }
  }

  private dismantle(): void {
    const { flight } = this;
    if (!flight) return;
    this.flight = undefined;
    clearTimeout(flight.safetyTimer);
    if (flight.frame !== undefined) cancelAnimationFrame(flight.frame);
    for (const element of flight.elements) {
      element.style.transition = '';
      element.removeEventListener('transitionend', this.onTransitionEnd);
    }
  }
}

function shownTranslation(element: HTMLElement): DOMMatrixReadOnly {
  return new DOMMatrixReadOnly(getComputedStyle(element).transform);
}
