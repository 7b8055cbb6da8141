/*
 * Turns configured heights and a data source into a measured size and into positions within the
 * content. The setters collect what the owner gives, and each read lays that over the defaults. No
 * geometry is kept: the measuring and position methods build a new one when asked, so they reflect
 * the style, header, source and heights of that moment. Only the height setters here invalidate
 * size and layout.
 */
import { $ } from 'platform/page';
import { CellHeight } from 'qv/ui/tableViewClasses/cell-height';
import { type Heights, type Probe, TableGeometry } from 'qv/ui/tableViewClasses/table-geometry';
import type { TableSource } from 'qv/ui/tableViewClasses/table-source';
import { TableViewStyle } from 'qv/ui/tableViewClasses/table-view-style';
import { TableViewUtil } from 'qv/ui/tableViewClasses/table-view-util';
import { View } from 'qv/ui/view';
import type { ElementSource } from 'qv/ui/viewClasses/elements';

const DEFAULT_SIZE = 400;
const GROUP_GAP = 10;
/**
 * Stands in for an absent data source, so that the geometry can still be built. It then has no
 * sections, and asking for the position of section 0 throws.
 */
const NO_SECTIONS = { getNumberOfSections: () => 0, getNumberOfCellsForSection: () => 0 };

const DEFAULT_HEIGHTS: Heights = {
  rowHeight: CellHeight.SINGLE,
  sectionHeaderHeight: CellHeight.CONDENSED,
  sectionFooterHeight: 0,
};

/** The half of `TableView` that knows where things are, from the heights that its owner has configured. */
export abstract class MeasuredTable extends View {
  /** Absent while the base class constructs. */
  private givenHeights?: Partial<Heights>;

  abstract get dataSource(): TableSource | null | undefined;
  abstract get style(): TableViewStyle;
  abstract get header(): ElementSource | null | undefined;
  abstract get collapsed(): boolean;

  /** The heights feed the geometry only. What is drawn comes from the styles. */
  get rowHeight(): number {
    return this.heights.rowHeight;
  }

  set rowHeight(rowHeight: number) {
    this.setHeights({ rowHeight });
  }

  get rowHeightFunction(): Heights['rowHeightFunction'] {
    return this.heights.rowHeightFunction;
  }

  set rowHeightFunction(rowHeightFunction: Heights['rowHeightFunction']) {
    this.setHeights({ rowHeightFunction });
  }

  get sectionHeaderHeight(): number {
    return this.heights.sectionHeaderHeight;
  }

  set sectionHeaderHeight(sectionHeaderHeight: number) {
    this.setHeights({ sectionHeaderHeight });
  }

  get sectionHeaderHeightFunction(): Heights['sectionHeaderHeightFunction'] {
    return this.heights.sectionHeaderHeightFunction;
  }

  set sectionHeaderHeightFunction(sectionHeaderHeightFunction: Heights['sectionHeaderHeightFunction']) {
    this.setHeights({ sectionHeaderHeightFunction });
  }

  get sectionFooterHeight(): number {
    return this.heights.sectionFooterHeight;
  }

  set sectionFooterHeight(sectionFooterHeight: number) {
    this.setHeights({ sectionFooterHeight });
  }

  get sectionFooterHeightFunction(): Heights['sectionFooterHeightFunction'] {
    return this.heights.sectionFooterHeightFunction;
  }

  set sectionFooterHeightFunction(sectionFooterHeightFunction: Heights['sectionFooterHeightFunction']) {
    this.setHeights({ sectionFooterHeightFunction });
  }

  /**
   * Stays at 400 by 400 without a data source or a row height. Otherwise only the height is
   * replaced.
   */
  override measure(): void {
    const { dataSource, rowHeight, rowHeightFunction } = this;
    this.measuredWidth = this.measuredHeight = DEFAULT_SIZE;
    if (!dataSource || !(rowHeight || rowHeightFunction)) return;
    const { geometry } = this;
    // The geometry counts a header for each section, so a first section without one is corrected
    // here. With three rows of 40 and a header height of 30, a plain table comes to 150, or 120
    // when the header is null or undefined.
    const lacksFirstHeader = dataSource.getNumberOfSections() > 0 && dataSource.getHeaderForSection(0) == null;
    this.measuredHeight = geometry.totalHeight - (lacksFirstHeader ? geometry.headerHeight(0) : 0);
  }

  /** The top of a section within the content. */
  positionForSectionIndex(sectionIndex: number): number {
    return this.geometry.positionForSectionIndex(sectionIndex);
  }

  positionForIndex(index: number): number {
    // Read once for both sums, because each read of `geometry` builds a model and measures the
    // table's header again.
    const { geometry } = this;
    const { sectionIndex, cellIndex } = TableViewUtil.toSectionAndCellIndex(index, this.dataSource ?? NO_SECTIONS);
    return geometry.positionForSectionIndex(sectionIndex) + geometry._positionInSection(sectionIndex, cellIndex);
  }

  /** What the geometry has at this distance from the top of the content. */
  _sectionAndCellIndexFromScrollPosition(y: number): Probe {
    return this.geometry.partAt(y, this.collapsed);
  }

  protected get geometry(): TableGeometry {
    const gap = this.style === TableViewStyle.GROUPED ? GROUP_GAP : 0;
    // Without a header, or with one that matches no element, the height is 0.
    const headerHeight = (this.header && $(this.header).outerHeight()) ?? 0;
    return new TableGeometry(this.dataSource ?? NO_SECTIONS, this.heights, gap, headerHeight);
  }

  /** Whether the owner has said how high rows and section headers are, so that the geometry can be trusted. */
  protected get hasGivenHeights(): boolean {
    const given = this.givenHeights;
    // A function set to null falls through to the number, and a height of 0 counts as given.
    // Defaults don't count: a row height alone isn't enough.
    const row = given?.rowHeightFunction ?? given?.rowHeight;
    return row !== undefined && (given?.sectionHeaderHeightFunction ?? given?.sectionHeaderHeight) !== undefined;
  }

  private get heights(): Heights {
    return { ...DEFAULT_HEIGHTS, ...this.givenHeights };
  }

  private setHeights(heights: Partial<Heights>): void {
    // Merges into a new object, so that setting one height keeps those given earlier.
    this.givenHeights = { ...this.givenHeights, ...heights };
    this.invalidateSize();
    this.invalidateLayout();
  }
}
