import { clamp, throttle } from 'es-toolkit';
import { FrameRequest } from 'platform/frame-request';
import type { DataRow } from 'qv/collections/data-object-list';
import type { EventType } from 'qv/events/event-source';
import { PropertyChangeEvent } from 'qv/events/property-change-event';
import { ScrollView } from 'qv/ui/scroll-view';
import { Scroller } from 'qv/ui/scroller';
import { View2 } from 'qv/ui/view2';
import type { IndexPath } from 'qv/utils/path-util';
import { KpiField } from 'qv/widgets/kirvo/data/kpi-field';
import { CELL_CLASS } from 'qv/widgets/kirvo/kirvo-row';
import { MemberColumn, ROW_HEIGHT } from 'qv/widgets/kirvo/list/member-column';

const SNAP_INTERVAL_MS = 300;

/**
 * The members' names. It lies under the whole list and does all of its scrolling, and it always comes to rest with a
 * row exactly at its top.
 */
export class KeyColumn extends MemberColumn {
  /** Another row is nearest to the top. Raised at most once per frame. */
  static readonly EVENT_TOP_ROW: EventType<[index: number]> = 'topRow';

  private topRow = 0;
  private readonly tracking = new FrameRequest(() => this.track());
  private readonly snapSoon = throttle(() => this.snap(), SNAP_INTERVAL_MS);

  constructor() {
    super(
      'part-kirvo-title-column',
      () => new View2({ tagName: 'li', className: CELL_CLASS }),
      (cell: View2, _path: IndexPath, row: DataRow) => cell.$el.text(row[KpiField.KEY] ?? ''),
    );
    this.onMove(() => this.tracking.request());
    // A wheel that interrupts a snap ends without a stop of its own.
    for (const stop of [ScrollView.EVENT_SCROLL_STOP, ScrollView.EVENT_SMOOTH_SCROLL_STOP])
      this.on(stop, this.snapSoon);
  }

  /** Neither event alone tells of every move: one misses assigned positions, and the other smooth scrolls. */
  onMove(listener: () => void): void {
    this.on(ScrollView.EVENT_SCROLL, listener).on(PropertyChangeEvent.PROPERTY_CHANGE, listener);
  }

  /** Jumps to the first row, and raises nothing for it. */
  rewind(): void {
    this.stopScroller();
    this.topRow = 0;
    this.verticalScrollPosition = 0;
  }

  /** Scrolls the row at this height of the window to the top. */
  raiseRowAt(clientY: number): void {
    const index = Math.floor(
      (clientY - this.el.getBoundingClientRect().top + this.verticalScrollPosition) / ROW_HEIGHT,
    );
    if (index === this.held(index)) this.scrollTo(0, index * ROW_HEIGHT);
  }

  override destroy(): this {
    this.tracking.cancel();
    this.snapSoon.cancel();
    return super.destroy();
  }

  private get nearestRow(): number {
    return this.held(Math.round(this.verticalScrollPosition / ROW_HEIGHT));
  }

  private held(index: number): number {
    return clamp(index, 0, Math.max(0, (this.collection?.children?.length ?? 0) - 1));
  }

  private track(): void {
    if (this.nearestRow === this.topRow) return;
    this.topRow = this.nearestRow;
    this.trigger(KeyColumn.EVENT_TOP_ROW, this.topRow);
  }

  /** A gesture or a scroll that is under way will end with a stop of its own. */
  private snap(): void {
    const goal = this.nearestRow * ROW_HEIGHT;
    const isAtRest = this._scroller?.scrollMode === Scroller.SCROLL_MODE_IDLE && !this.isSmoothScrolling;
    if (isAtRest && Math.abs(goal - this.verticalScrollPosition) >= 1) this.scrollTo(0, goal);
  }
}
