import type { EventType } from 'qv/events/event-source';
import { Popover } from 'qv/ui/popover';
import { View2 } from 'qv/ui/view2';
import { parseMarkup } from 'qv/ui/viewClasses/elements';
import headerTemplate from 'templates/qv/ui/breadcrumb-header.html';

const POPOVER_PADDING = 32;

/** A title and the path that leads to it. Without room for both, it shows the title and a button for the whole. */
export class BreadcrumbHeader extends View2 {
  static readonly EVENT_LABEL_CHANGE: EventType<[label: string]> = 'labelChange';

  /** The whole breadcrumb as one line of text. */
  label = '';

  private model = { title: '', nodes: [] as { title: string }[] };
  private wholeWidth = 0;
  private popover?: Popover;

  constructor() {
    super({ className: 'dorvan-breadcrumb' });
  }

  /** The levels between the document and the title, for where those two are on show already. */
  get trail(): string[] {
    return this.model.nodes.slice(1).map(({ title }) => title);
  }

  show(path: readonly string[], title: string): void {
    this.model = { title, nodes: path.map((entry) => ({ title: entry })) };
    this.label = this.markup(false).text().replace(/\s+/g, ' ').trim();
    this.layout();
    // The bar may be about to give the header its place.
    this.invalidateLayout();
    this.trigger(BreadcrumbHeader.EVENT_LABEL_CHANGE, this.label);
  }

  override initialize(): void {
    this.$el.on('tap', '[data-part-id="bread-crumb-inspector"]', () => this.showWhole());
  }

  override layout(): void {
    super.layout();
    const $whole = this.markup(false);
    this.$el.empty().append($whole);
    this.wholeWidth = $whole[0].scrollWidth;
    if (this.wholeWidth > $whole[0].clientWidth) $whole.replaceWith(this.markup(true));
  }

  override destroy(): this {
    this.popover?.dismiss();
    return super.destroy();
  }

  private markup(truncated: boolean): JQuery {
    return parseMarkup(headerTemplate({ ...this.model, truncated }));
  }

  private showWhole(): void {
    this.popover = new Popover({ classes: 'dorvan-breadcrumb-popover', label: this.label });
    this.popover.width = Math.min(this.wholeWidth + POPOVER_PADDING, window.innerWidth - POPOVER_PADDING);
    this.popover.content = this.markup(false);
    this.popover.show(this.$el.find('button'), Popover.ANCHOR_EDGE_BOTTOM, Popover.ARROW_DIRECTION_UP);
  }
}
