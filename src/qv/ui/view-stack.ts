/*
 * Keeps an ordered list of entries, each pairing a view with its own absolutely positioned
 * container, and animates between neighbours as entries are pushed and popped. The last entry is
 * the active one: the stack takes its measured size from that view, gives it its own width and
 * height, and listens to its size changes. Pushing and popping both follow the same path: release
 * the old top, block its input, bring the new top up, then run a transition between the two
 * containers.
 */
import { $ } from 'platform/page';
import { BackButtonController2 } from 'qv/backButton/back-button-controller2';
import { ViewEvent } from 'qv/events/view-event';
import { resolved } from 'qv/execution/settled';
import { setInputBlocked } from 'qv/ui/navigationClasses/input-block';
import { SlideTransition2 } from 'qv/ui/transitions/slide-transition2';
import { TRANSITION_END } from 'qv/ui/transitions/transition';
import type { Transition2 } from 'qv/ui/transitions/transition2';
import { View2 } from 'qv/ui/view2';

/** False stands for no animation. */
type TransitionChoice = Transition2 | false;

interface Entry {
  view: View2;
  container: HTMLElement;
  /**
   * Kept after the push because a later pop back to this entry falls back on it.
   */
  transition: TransitionChoice;
}

/** Stacks full-size screens. It owns their containers but not the views: a popped view is neither removed nor destroyed. */
export class ViewStack extends View2 {
  private entries: Entry[] = [];

  /** Bottom first. */
  get views(): View2[] {
    return this.entries.map((entry) => entry.view);
  }

  /** The back button pops it again. */
  pushView(view: View2, transition: TransitionChoice = new SlideTransition2()): JQuery.Promise<void> {
    const container = document.createElement('div');
    container.style.cssText = 'position: absolute; width: 100%; height: 100%;';
    container.append(view.el);
    this.$el.append(container);

    const covered = this.entries.at(-1);
    // The first entry gets no back-button handler, since nothing lies beneath it to return to. The
    // container serves as the key by which a pop removes the handler again.
    if (covered) BackButtonController2.sharedInstence().push(() => this.popView(), container);
    const entry = { view, container, transition };
    if (covered) {
      this.release(covered);
      setInputBlocked(covered.container, true);
    }
    this.entries.push(entry);
    this.bringToTop(entry);
    return this.prepare(transition, covered, entry).play();
  }

  popView(transition?: TransitionChoice): JQuery.Promise<void> {
    // With a single entry the index is -1, which finds no target, so the root stays and the
    // promise is already resolved.
    return this.popToViewAtIndex(this.entries.length - 2, transition);
  }

  popToRootView(transition?: TransitionChoice): JQuery.Promise<void> {
    return this.popToViewAtIndex(0, transition);
  }

  popToView(view: View2, transition?: TransitionChoice): JQuery.Promise<void> {
    // A view that was pushed twice is found at its upper position, so the fewest entries are
    // popped.
    const index = this.views.lastIndexOf(view);
    if (index < 0) throw new Error('Failed to find View in ViewStack');
    return this.popToViewAtIndex(index, transition);
  }

  /** By default it reverses the transition with which the entry at the index was itself pushed. */
  popToViewAtIndex(index: number, transition?: TransitionChoice): JQuery.Promise<void> {
    const target = this.entries[index];
    const top = this.entries.at(-1);
    if (!target || !top || target === top) return resolved(undefined);

    this.release(top);
    // A faded container still lies above the target, and must not take its taps.
    setInputBlocked(top.container, true);
    // With four entries and index 1, this cuts off entries 2 and 3 and unregisters both handlers.
    // Only entry 3 needed releasing, as entry 2 was released when it was covered.
    for (const { container } of this.entries.splice(index + 1))
      BackButtonController2.sharedInstence().remove(container);
    this.bringToTop(target);
    return this.prepare(transition ?? target.transition, target, top).reverse();
  }

  /** Exchanges the view at once. */
  replaceViewAt(view: View2, index: number, _transition?: TransitionChoice): JQuery.Promise<void> {
    const entry = this.entries[index];
    if (!entry) return resolved(undefined);
    // Must come before the view is exchanged, because `release` unsubscribes whichever view the
    // entry holds at that moment.
    this.release(entry);
    entry.view = view;
    entry.container.replaceChildren(view.el);
    if (entry === this.entries.at(-1)) {
      this.bringToTop(entry);
      this.invalidateSize();
      this.invalidateLayout();
    }
    return resolved(undefined);
  }

  empty(): void {
    for (const entry of this.entries) this.release(entry);
    this.entries = [];
    this.removeChildren();
  }

  override measure(): void {
    const view = this.entries.at(-1)?.view;
    if (!view) return;
    this.measuredWidth = view.measuredWidth;
    this.measuredHeight = view.measuredHeight;
  }

  override layout(): void {
    super.layout();
    const top = this.entries.at(-1);
    // Covered views keep their old size until `bringToTop` fits them on their return.
    if (top) this.fit(top.view);
  }

  override destroy(): this {
    for (const entry of this.entries) this.release(entry);
    return super.destroy();
  }

  private fit(view: View2): void {
    view.width = this.width;
    view.height = this.height;
  }

  private bringToTop({ view, container }: Entry): void {
    this.fit(view);
    view.on(ViewEvent.SIZE_CHANGE, this.invalidateSize, this);
    setInputBlocked(container, false);
  }

  private release({ view }: Entry): void {
    view.off(ViewEvent.SIZE_CHANGE, this.invalidateSize, this);
  }

  private prepare(choice: TransitionChoice, lower: Entry | undefined, upper: Entry): Transition2 {
    // False still goes through a transition, of zero duration, so callers get their promise and
    // the end event in the same way.
    const transition = choice || new SlideTransition2({ duration: 0 });
    // A first push has nothing beneath it, so `fromView` is left unset.
    if (lower) transition.fromView = lower.container;
    transition.toView = upper.container;
    // Bound before the caller starts the transition, and for one firing only, since a stored
    // transition may be run again.
    $(transition).one(TRANSITION_END, () => this.invalidateSize());
    return transition;
  }
}
