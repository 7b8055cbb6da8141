import { debounce } from 'es-toolkit';
import { setProperties } from 'platform/set-properties';
import type { EventType } from 'qv/events/event-source';
import type { Position } from 'qv/geom/point';
import type { Size } from 'qv/geom/size';
import { ActivateGestureDetector } from 'qv/gestures/activate-gesture-detector';
import type { GestureTapEvent } from 'qv/gestures/gesture-tap-event';
import { type Pinch, PinchGestureDetector } from 'qv/gestures/pinch-gesture-detector';
import { ScrollView } from 'qv/ui/scroll-view';
import { View2 } from 'qv/ui/view2';

export type LevelDirection = 'up' | 'down';

/** A pinch counts once, when its fingers have rested for this long. */
const PINCH_REST_MS = 300;
/** A press under which the grid has moved further than this was a drag. */
const TAP_SLOP = 5;

/**
 * The one scroll view of a grid. It lies over the canvas with an empty content as large as the whole grid, and turns
 * gestures into taps and level changes.
 */
export class StravelScrollView extends ScrollView {
  /** With the pinch's centre in the page. */
  static readonly EVENT_LEVEL_CHANGE: EventType<[direction: LevelDirection, point: Position]> = 'LEVEL_CHANGE';
  static readonly EVENT_TAP: EventType<[gesture: GestureTapEvent, count: number]> = 'TAP';
  static readonly LEVEL_UP = 'up';
  static readonly LEVEL_DOWN = 'down';
  static readonly PINCH_THRESHOLD = 3;

  private readonly sheet = new View2();
  private readonly onPinch = debounce((pinch: Pinch) => this.reportPinch(pinch), PINCH_REST_MS);
  private readonly detectors: { destroy(): void }[];
  private pressedAt: Position = { x: 0, y: 0 };

  constructor() {
    super({
      className: 'stravel-scroll-view',
      scrollStyle: ScrollView.SCROLL_STYLE_ELASTIC,
      diagonalScrollingEnabled: false,
      needVelocity: true,
      autoSizeContent: false,
    });
    this.content = this.sheet;
    // Nobody would see the sheet move, and moving it costs each frame a pass over the page's styles and layers.
    this._scroller?.set_view(true);
    this.sheet.$el.on('mousedown touchstart', () => {
      this.pressedAt = this.scrollPosition;
    });
    const tapDetector = (count: number) =>
      new ActivateGestureDetector(this.sheet.el, (gesture) => this.reportTap(gesture, count), this, true, count);
    this.detectors = [tapDetector(1), tapDetector(2), new PinchGestureDetector(this.el, this.onPinch)];
  }

  get scrollPosition(): Position {
    return { x: this.horizontalScrollPosition, y: this.verticalScrollPosition };
  }

  /** Takes the sizes of the view and of the whole grid. The content fills the view at least, since it takes the taps. */
  fit(view: Size, gridWidth: number, gridHeight: number): void {
    Object.assign(this, { left: 0, top: 0 }, view).position();
    setProperties(this.sheet, {
      width: Math.max(gridWidth, view.width),
      height: Math.max(gridHeight, view.height),
    }).validate();
    this.layout();
  }

  override destroy(): this {
    this.onPinch.cancel();
    for (const detector of this.detectors) detector.destroy();
    this.sheet.destroy();
    return super.destroy();
  }

  private reportTap(gesture: GestureTapEvent, count: number): void {
    const { scrollPosition: now, pressedAt: then } = this;
    if (Math.hypot(now.x - then.x, now.y - then.y) <= TAP_SLOP)
      this.trigger(StravelScrollView.EVENT_TAP, gesture, count);
  }

  private reportPinch({ scale, center, travel }: Pinch): void {
    if (Math.max(Math.abs(travel.x), Math.abs(travel.y)) <= StravelScrollView.PINCH_THRESHOLD) return;
    const direction = scale < 1 ? StravelScrollView.LEVEL_UP : StravelScrollView.LEVEL_DOWN;
    this.trigger(StravelScrollView.EVENT_LEVEL_CHANGE, direction, center);
  }
}
