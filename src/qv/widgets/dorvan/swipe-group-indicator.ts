/*
 * Keeps a title, a row of dots and a legend button in step with one selected index. A tap turns
 * the page of the PageIndicator, whose change event feeds the `selectedIndex` setter; code that
 * sets the index itself takes the same path, and the dots follow. The setter starts a title move
 * only while no lock is held. Each move announces the change, slides two title elements past each
 * other and takes the lock, whose timer then looks for an index that arrived meanwhile.
 */
import 'css/dorvan.css';
import { $, type TapEvent, transition } from 'platform/page';
import { setProperties } from 'platform/set-properties';
import { DataObjectTypes } from 'qv/data/data-object-types';
import type { EventType } from 'qv/events/event-source';
import { PageIndicator } from 'qv/ui/page-indicator';
import { DEFAULT_TRANSITION_MS } from 'qv/ui/transitions/transition';
import { View2 } from 'qv/ui/view2';
import { BindingUtil } from 'qv/utils/binding-util';
import { sideOfEntry } from 'qv/widgets/dorvan/swipe-side';
import indicatorTemplate from 'templates/qv/widgets/dorvan/swipe-group-indicator.html';

export interface SwipeGroup {
  title: string;
  /** The kind of its data object. */
  type: string;
}

export interface SwipeGroupIndicatorOptions {
  swipeGroups?: readonly SwipeGroup[];
  selectedIndex?: number;
}

const LOCK_MS = 500;
const PLACEHOLDER_TITLE = 'GROUP TITLE';
const KINDS_WITH_LEGEND: readonly unknown[] = [DataObjectTypes.CHART, DataObjectTypes.COMPARE];
const AT_ONCE = { duration: 0 };

/**
 * Names the swipe group that a list shows, with a dot for each group and a button for the legend. A tap pages through
 * the groups. While the title moves, taps are ignored, and a further change is shown when it has come to rest.
 */
export class SwipeGroupIndicator extends View2 {
  static readonly INSPECTOR_TAP: EventType = 'InspectorTap';

  static {
    BindingUtil.setup(SwipeGroupIndicator, ['selectedIndex']);
  }

  readonly swipeGroups: readonly SwipeGroup[];
  readonly pageIndicator = new PageIndicator();

  private index: number;
  /** The group whose title shows, or is moving in. */
  private titledIndex: number;
  private lock?: number;

  constructor({ swipeGroups = [], selectedIndex = 0 }: SwipeGroupIndicatorOptions = {}) {
    super({ tmpl: indicatorTemplate });
    this.swipeGroups = swipeGroups;
    this.index = this.titledIndex = selectedIndex;
    setProperties(this.pageIndicator, { numPages: swipeGroups.length, selectedIndex });
    this.pageIndicator.on('change', (_event, index: number) => {
      // The setter stores the index before it turns the page, so the echo of its own call ends
      // here.
      if (index !== this.index) this.selectedIndex = index;
    });
    this.tmplModel = { title: this.groupTitle };
  }

  get selectedIndex(): number {
    return this.index;
  }

  set selectedIndex(index: number) {
    this.index = index;
    if (!this.swipeGroups[index]) return;
    this.pageIndicator.goToPageAt(index);
    // During a move only the index is kept. Going from 0 to 1 and then quickly to 2 and 3 moves
    // the title from 1 straight to 3, with one event whose old value is 1.
    if (this.lock === undefined) this.showTitle();
  }

  get $inspector(): JQuery {
    return this.getPart('swipe-group-inspector');
  }

  next(): void {
    this.pageIndicator.nextPage();
  }

  previous(): void {
    this.pageIndicator.previousPage();
  }

  override initialize(): void {
    this.getPart('swipe-group-pagination').append(this.pageIndicator.$el);
    this.$el.on('tap', (event) => this.onTap(event));
    this.$inspector.on('tap', (event) => {
      event.preventDefault();
      // The button lies within the view, so a tap let through would also turn the page.
      event.stopPropagation();
      this.trigger(SwipeGroupIndicator.INSPECTOR_TAP);
    });
    this.showInspector();
  }

  override destroy(): this {
    clearTimeout(this.lock);
    this.$el.remove();
    return super.destroy();
  }

  private get groupTitle(): string {
    return this.swipeGroups[this.index]?.title ?? PLACEHOLDER_TITLE;
  }

  /** A tap on a dot has turned the page already, and finds the lock. */
  private onTap({ clientX }: TapEvent): void {
    const [dot] = this.pageIndicator.$el.children('.state-selected');
    if (this.lock !== undefined || !dot) return;
    // With the selected dot's left edge at 100, a tap at 99 goes back, and one at 100, on the dot
    // itself, goes on.
    if (clientX < dot.getBoundingClientRect().left) this.previous();
    else this.next();
  }

  private showTitle(): void {
    const { index, titledIndex, groupTitle } = this;
    if (index === titledIndex) return;
    // Marked and locked before the event goes out, so a listener that sets the index again cannot
    // start a second move inside this one.
    this.titledIndex = index;
    this.lockTaps();
    $(this).triggerHandler('selectedIndexChanged', { value: index, oldValue: titledIndex });
    this.showInspector();

    // Of four groups, going from 0 to 3 gives side -1: the new title starts one width to the left,
    // and the old one leaves to the right.
    const offset = sideOfEntry(titledIndex, index, this.swipeGroups.length) * this.pixelWidth;
    const [$title, $incoming] = [this.getPart('swipe-group-title'), this.getPart('swipe-group-title2')];
    // The first element takes over the new text at its resting place, and the second is hidden
    // until the next move. The text is the one read at the start, even if the index has changed
    // since.
    const complete = () => {
      transition($title.text(groupTitle), { x: 0, opacity: 1 }, AT_ONCE);
      transition($incoming, { opacity: 0 }, AT_ONCE);
    };
    transition($incoming.text(groupTitle), { x: offset, opacity: 1 }, AT_ONCE);
    transition($incoming, { x: 0 }, { duration: DEFAULT_TRANSITION_MS });
    transition($title, { x: -offset, opacity: 0 }, { duration: DEFAULT_TRANSITION_MS, complete });
  }

  private lockTaps(): void {
    this.pageIndicator.ignoreTap = true;
    this.lock = window.setTimeout(() => {
      this.lock = undefined;
      this.pageIndicator.ignoreTap = false;
      this.showTitle();
    }, LOCK_MS);
  }

  private showInspector(): void {
    this.$el.toggleClass('inspector', KINDS_WITH_LEGEND.includes(this.swipeGroups[this.index]?.type));
  }
}
