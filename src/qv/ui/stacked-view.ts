/*
 * Places child views below one another and takes its own size from them: the sum of their heights
 * and the width of the widest. Measuring and layout walk the same filtered list in the order of
 * adding, so a hidden child counts in neither.
 */
import { sumBy } from 'es-toolkit';
import { type View2, type View2Options, withClass } from 'qv/ui/view2';
import { FittingView } from 'qv/ui/viewClasses/fitting-view';

/** Stacks its children from top to bottom. A child that is not displayed takes no room. */
export class StackedView extends FittingView {
  private readonly stack: View2[] = [];
  private _margin = 0;

  constructor(options: View2Options = {}) {
    super(withClass(options, 'part-stacked-view'));
  }

  get children(): readonly View2[] {
    return this.stack;
  }

  /** The space after every child, the last one too. */
  get margin(): number {
    return this._margin;
  }

  set margin(margin: number) {
    if (typeof margin !== 'number' || margin === this._margin) return;
    this._margin = margin;
    this.invalidateSize();
    this.layout();
  }

  override addChild(child: View2): void {
    super.addChild(child);
    this.stack.push(child);
    this.follow(child);
  }

  override removeChild(child: View2): void {
    super.removeChild(child);
    const index = this.stack.indexOf(child);
    // For an unknown child the index is -1, with which splice would take out the last one.
    if (index >= 0) this.stack.splice(index, 1);
    this.unfollow(child);
  }

  override measure(): void {
    const { displayed } = this;
    // Children 20 and 30 high with a margin of 5 measure 60, and layout puts them at 0 and 25.
    this.measuredHeight = sumBy(displayed, (child) => child.pixelHeight + this._margin);
    // The 0 keeps an empty stack from measuring -Infinity.
    this.measuredWidth = Math.max(0, ...displayed.map((child) => child.pixelWidth));
  }

  override layout(): void {
    super.layout();
    let y = 0;
    for (const child of this.displayed) {
      child.y = y;
      child.invalidateLayout();
      // Validated before its height is read for the next position.
      child.validate();
      y += child.pixelHeight + this._margin;
    }
  }

  private get displayed(): View2[] {
    // Only the inline style counts; a child hidden by a style sheet keeps its room.
    return this.stack.filter((child) => child.el.style.display !== 'none');
  }
}
