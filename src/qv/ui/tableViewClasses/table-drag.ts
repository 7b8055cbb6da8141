/*
 * Carries out a drag from the press to the landing. The constructor lifts the element into the
 * ghost and listens on the document; `follow` then finds the part under the pointer, and the
 * subclass moves the placeholder towards it. A release slides the ghost to the placeholder before
 * `end` puts the element back, while a cancelled touch goes straight to `end`. The subclasses
 * differ in what they move and in when they tell the source and the table.
 */
import { clamp } from 'es-toolkit';
import { $, transition } from 'platform/page';
import { AutoScroller } from 'qv/ui/auto-scroller';
import type { TableView } from 'qv/ui/table-view';
import { followMove } from 'qv/ui/tableViewClasses/index-selection';
import { type Probe, TableViewPart } from 'qv/ui/tableViewClasses/table-geometry';
import { CELL, markLastCells } from 'qv/ui/tableViewClasses/table-markup';
import type { TableParts } from 'qv/ui/tableViewClasses/table-parts';
import type { TableSource } from 'qv/ui/tableViewClasses/table-source';
import { TableViewEvent } from 'qv/ui/tableViewClasses/table-view-event';
import { type CellPosition, TableViewUtil } from 'qv/ui/tableViewClasses/table-view-util';
import { PointerEventUtil } from 'qv/utils/pointer-event-util';

const GHOST_OPACITY = 0.8;
const FADE_MS = 200;
const SLIDE_MS = 500;

/**
 * One drag by a grip. The element follows the pointer inside a ghost while a placeholder keeps its place among the rows;
 * where the placeholder stands at the release is where the item goes.
 */
export abstract class TableDrag {
  protected readonly $placeholder: JQuery;
  protected readonly origin: CellPosition;

  private readonly $ghost = $('<div class="drag-ghost">');
  private readonly autoScroller = new AutoScroller();
  private readonly namespace: string;
  /**
   * Goes forward only. A release passes through 'sliding', and a cancelled touch skips it.
   */
  private stage: 'following' | 'sliding' | 'over' = 'following';
  private lastProbe?: Probe;
  /**
   * Kept from the last pointer event, because `follow` can also run without one.
   */
  private pageY: number;

  constructor(
    protected readonly table: TableView,
    protected readonly parts: TableParts,
    protected readonly source: TableSource,
    private readonly $dragged: JQuery,
    press: JQuery.TriggeredEvent,
  ) {
    // The placeholder needs the part class of what it replaces, since `place` finds it among the
    // rendered cells or headers by that class.
    const part = $dragged.is(CELL) ? 'part-table-cell' : 'part-table-header table-view-plain-header';
    this.pageY = PointerEventUtil.getPageY(press);
    this.$placeholder = $(`<div class="part-placeholder ${part}">`).height($dragged.outerHeight() ?? 0);
    // Measured while the element still stands among the rows, before the ghost takes it away.
    const { top, left } = this.offsetInTable($dragged);
    this.$ghost.css({ top, left, width: $dragged.outerWidth() ?? '100%' }).appendTo(table.$el);
    $dragged.before(this.$placeholder).appendTo(this.$ghost);
    transition(this.$ghost, { opacity: GHOST_OPACITY }, { duration: FADE_MS });
    // Needs the placeholder in the page. It runs before a subclass's own fields are set, so
    // `place` must not depend on those.
    this.origin = this.place();

    this.autoScroller.fitTo(table.el.clientWidth, table.el.clientHeight);
    this.autoScroller.on(AutoScroller.EVENT_SCROLL, (_event, _dx: number, dy: number) => {
      table.verticalScrollPosition += dy;
    });
    this.namespace = `.TableView.${table.uid}`;
    $(document)
      .on(`mousemove${this.namespace} touchmove${this.namespace}`, (move) => {
        this.pageY = PointerEventUtil.getPageY(move);
        this.follow();
      })
      .on(`mouseup${this.namespace} touchend${this.namespace}`, () => this.release())
      .on(`touchcancel${this.namespace}`, () => this.end());
  }

  get isOver(): boolean {
    return this.stage === 'over';
  }

  /** Where the placeholder stands. */
  protected abstract place(): CellPosition;

  /** Also runs when the rows scroll under a still pointer. */
  follow(): void {
    if (this.stage !== 'following') return;
    const { top: tableTop, height } = this.table.el.getBoundingClientRect();
    // Page to window to table: a pointer at 900, with the page scrolled by 500 and the table's top
    // at 100, gives 300. In a table 250 high, the ghost is then centred on 249.
    const y = this.pageY - scrollY - tableTop;
    const middle = clamp(y, 0, height - 1);
    this.$ghost.css('top', middle - (this.$ghost.height() ?? 0) / 2);
    // Takes `y` unclamped, so the scroller can tell that the pointer is past an edge. Sideways
    // movement is left out.
    this.autoScroller.point = { x: this.autoScroller.bounds.left, y };

    const { elements } = this.parts;
    const rows = elements.$contents[0].getBoundingClientRect();
    // Beyond either end of the rows, the nearest edge is probed. The 1 is subtracted because a
    // part's bottom no longer belongs to it.
    const probe = elements.partAt(clamp(tableTop + middle, rows.top, rows.bottom - 1));
    // Acts once for each place, so a still pointer doesn't move the placeholder again and again.
    // Where nothing is hit, the last probe stays.
    const isNew = probe.sectionIndex !== this.lastProbe?.sectionIndex || probe.cellIndex !== this.lastProbe.cellIndex;
    if (!isNew || probe.sectionIndex < 0) return;
    this.lastProbe = probe;
    this.moveTowards(probe);
  }

  /** Puts the element down at once: where it was released, or else back where it came from. */
  end(): void {
    // The end of the slide may call this after the drag is already over.
    if (this.stage === 'over') return;
    if (this.stage === 'following') this.moveTo(this.origin);
    this.stopFollowing();
    this.stage = 'over';
    // Read before the placeholder leaves the page, as it has no place afterwards.
    const place = this.place();
    this.$placeholder.replaceWith(this.$dragged);
    this.$ghost.remove();
    markLastCells(this.table.$el);
    this.onLanded(place);
    this.parts.onDragOver();
  }

  protected abstract moveTowards(probe: Probe): void;
  protected abstract moveTo(place: CellPosition): void;
  /**
   * Skipped when the drag ends without a release.
   */
  protected onReleased(_place: CellPosition): void {}
  /**
   * Runs for a cancelled drag too, with the place of origin.
   */
  protected onLanded(_place: CellPosition): void {}

  private release(): void {
    this.stopFollowing();
    // From here on, `end` keeps the placeholder where it is instead of moving it back.
    this.stage = 'sliding';
    const { top } = this.offsetInTable(this.$placeholder);
    transition(this.$ghost, { top }, { duration: SLIDE_MS, complete: () => this.end() });
    this.onReleased(this.place());
  }

  private stopFollowing(): void {
    this.autoScroller.enabled = false;
    $(document).off(this.namespace);
  }

  private offsetInTable($element: JQuery): { top: number; left: number } {
    const [element, table] = [$element[0].getBoundingClientRect(), this.table.el.getBoundingClientRect()];
    return { top: element.top - table.top, left: element.left - table.left };
  }
}

/** The drag of one cell, within its section or into another. The data moves at the release. */
export class CellDrag extends TableDrag {
  protected place(): CellPosition {
    const $group = this.$placeholder.parent();
    const sectionIndex = this.parts.elements.sectionOf($group[0]);
    // The dragged cell is in the ghost and isn't counted, so this is the index it will have once
    // it lands.
    return { sectionIndex, cellIndex: $group.children(CELL).index(this.$placeholder) };
  }

  /** Coming down onto a header leads into its section, and coming up onto it into the one before. */
  protected moveTowards({ type, sectionIndex, cellIndex }: Probe): void {
    if (type !== TableViewPart.SECTION_HEADER) this.moveTo({ sectionIndex, cellIndex });
    else if (sectionIndex === 0 || sectionIndex > this.place().sectionIndex)
      this.moveTo({ sectionIndex, cellIndex: 0 });
    else this.moveTo({ sectionIndex: sectionIndex - 1, cellIndex: Number.POSITIVE_INFINITY });
  }

  protected moveTo({ sectionIndex, cellIndex }: CellPosition): void {
    const $group = this.parts.elements.groupAt(sectionIndex);
    // Leaving the placeholder out makes `cellIndex` its final index: among A, placeholder, B, C, a
    // move to 2 goes before C and gives A, B, placeholder, C.
    const next = $group.children(CELL).not(this.$placeholder).toArray()[cellIndex];
    $group[0].insertBefore(this.$placeholder[0], next ?? null);
  }

  protected override onReleased({ sectionIndex, cellIndex }: CellPosition): void {
    const { table, source, origin } = this;
    if (sectionIndex === origin.sectionIndex && cellIndex === origin.cellIndex) return;
    // Reckoned before the source reorders, while its counts still describe the old arrangement.
    // The new index comes from the page, where the placeholder has already moved.
    const from = TableViewUtil.toFlatIndex(origin.sectionIndex, origin.cellIndex, source);
    const move = [origin.sectionIndex, origin.cellIndex, sectionIndex, cellIndex] as const;
    followMove(table.selectedIndices, from, 1, this.parts.elements.indexOfCell(this.$placeholder[0]));
    source.reorderCell?.(...move);
    $(table).triggerHandler(TableViewEvent.REORDER, [...move]);
  }
}

/** The drag of a section by its header, while all cells are collapsed. The data moves when the header has landed. */
export class SectionDrag extends TableDrag {
  constructor(...args: ConstructorParameters<typeof TableDrag>) {
    super(...args);
    // Comes after `super`, when the header is lifted and the origin is known. `onLanded` undoes
    // it, even if the section hasn't moved.
    this.parts.setDragCollapse(true);
  }

  protected place(): CellPosition {
    return { sectionIndex: this.parts.elements.sectionOf(this.$placeholder[0]), cellIndex: -1 };
  }

  protected moveTowards(probe: Probe): void {
    if (probe.type === TableViewPart.SECTION_HEADER) this.moveTo(probe);
  }

  /** The group goes along, so that every header stays in front of its own. */
  protected moveTo({ sectionIndex }: CellPosition): void {
    const { elements } = this.parts;
    const current = this.place().sectionIndex;
    const $section = this.$placeholder.add(elements.groupAt(current));
    const $target = elements.headerAt(sectionIndex).add(elements.groupAt(sectionIndex));
    // Going up, the section lands before the target's header; going down, after the target's
    // group. Either way it takes the target's index: moving A to 2 in A, B, C gives B, C, A.
    if (sectionIndex < current) $target.first().before($section);
    else if (sectionIndex > current) $target.last().after($section);
  }

  protected override onLanded({ sectionIndex: to }: CellPosition): void {
    const { table, source } = this;
    const from = this.origin.sectionIndex;
    this.parts.setDragCollapse(false);
    if (to === from) return;
    // The old start must be read before the reordering, the count and new start after it. With 3,
    // 2 and 4 cells, moving section 0 to 2 takes three cells from 0 to 6.
    const start = TableViewUtil.toFlatIndex(from, 0, source);
    source.reorderSection?.(from, to);
    const count = source.getNumberOfCellsForSection(to);
    followMove(table.selectedIndices, start, count, TableViewUtil.toFlatIndex(to, 0, source));
    $(table).triggerHandler(TableViewEvent.REORDER_SECTION, [from, to]);
  }
}
