import { $ } from 'platform/page';
import { type Probe, TableViewPart } from 'qv/ui/tableViewClasses/table-geometry';

/** Holds a copy of the topmost section's header at the top of a plain table, until the next header pushes it out. */
export class StickyHeader {
  readonly $el = $('<div class="sticky-header" data-part-id="stickyHeaderHolder">').hide();
  /** The section whose header is held. */
  section?: number;

  constructor(
    private readonly probe: (y: number) => Probe,
    private readonly headerOf: (section: number) => JQuery,
  ) {}

  /** Renders only when another section has come to the top. */
  update(): void {
    const { $el } = this;
    const { sectionIndex } = this.probe(0);
    if (sectionIndex < 0) {
      this.hide();
      return;
    }
    if (sectionIndex !== this.section) $el.empty().append(this.headerOf(sectionIndex));
    this.section = sectionIndex;
    const height = $el.show().height() ?? 0;
    const below = this.probe(height);
    const isPushed = below.type === TableViewPart.SECTION_HEADER && below.sectionIndex > sectionIndex;
    $el.css('top', isPushed ? below.offset : 0);
  }

  /** The next update fills the holder anew. */
  hide(): void {
    this.section = undefined;
    this.$el.hide().empty();
  }
}
