import { childrenOf } from 'qv/collections/tree';
import type { Rectangle } from 'qv/geom/rectangle';
import { CollectionLayout } from 'qv/ui/layouts/collection-layout';
import { createRun, type ItemRun, type RunItem } from 'qv/ui/layouts/item-run';
import { LayoutAttributes } from 'qv/ui/layouts/layout-attributes';
import { type ItemKey, pathOfKey } from 'qv/ui/layouts/layout-handler';
import { CellHeight } from 'qv/ui/tableViewClasses/cell-height';
import { ArrayUtil } from 'qv/utils/array-util';

const STICKY_HEADER_Z = 5;

/** The heights that a table is laid out with. A function takes precedence over the number beside it. */
export interface TableHeights {
  rowHeight: number;
  rowHeightFunction?: ((section: number, row: number) => number) | null;
  sectionHeaderHeight: number;
  sectionHeaderHeightFunction?: ((section: number) => number) | null;
}

export const DEFAULT_TABLE_HEIGHTS: Readonly<TableHeights> = {
  rowHeight: CellHeight.SINGLE,
  sectionHeaderHeight: CellHeight.CONDENSED,
};

interface Section {
  index: number;
  top: number;
  bottom: number;
  headerHeight: number;
  rows: ItemRun;
}

/** Sections of full-width rows. A section's header sticks to the top until the next section pushes it out. */
export class PlainTableViewLayout extends CollectionLayout implements TableHeights {
  static readonly SUPPLEMENTARY_KIND_SECTION_HEADER = 'SUPPLEMENTARY_KIND_SECTION_HEADER';

  private readonly heights = { ...DEFAULT_TABLE_HEIGHTS };
  private cachedSections?: Section[];

  /** Also becomes the view's keyboard scroll step. */
  get rowHeight(): number {
    return this.heights.rowHeight;
  }

  set rowHeight(height: number) {
    if (this.collectionView) this.collectionView.scrollStep = height;
    if (height !== this.rowHeight) this.update(this.heights, 'rowHeight', height);
  }

  get rowHeightFunction(): TableHeights['rowHeightFunction'] {
    return this.heights.rowHeightFunction;
  }

  set rowHeightFunction(heightOf: TableHeights['rowHeightFunction']) {
    this.update(this.heights, 'rowHeightFunction', heightOf);
  }

  /** At 0, and without a function, sections have no headers. */
  get sectionHeaderHeight(): number {
    return this.heights.sectionHeaderHeight;
  }

  set sectionHeaderHeight(height: number) {
    if (height !== this.sectionHeaderHeight) this.update(this.heights, 'sectionHeaderHeight', height);
  }

  get sectionHeaderHeightFunction(): TableHeights['sectionHeaderHeightFunction'] {
    return this.heights.sectionHeaderHeightFunction;
  }

  set sectionHeaderHeightFunction(heightOf: TableHeights['sectionHeaderHeightFunction']) {
    this.update(this.heights, 'sectionHeaderHeightFunction', heightOf);
  }

  measure(): void {
    this.measuredWidth = this.pixelWidth;
    this.measuredHeight = this.sections.at(-1)?.bottom ?? 0;
  }

  /** Top to bottom, starting with the sticky header. Rows that it covers entirely are left out. */
  getItemsInView(rect: Rectangle): LayoutAttributes[] {
    const top = Math.max(0, rect.top);
    const first = this.sectionAt(top);
    if (!first) return [];

    const items: LayoutAttributes[] = [];
    let section: Section | undefined = first;
    for (; section && (section === first || section.top <= rect.bottom); section = this.sections[section.index + 1]) {
      if (section.headerHeight > 0) items.push(section === first ? this.stickyHeader(first, top) : header(section));
      const { rows } = section;
      for (let index = rows.indexAt(top - section.top); index < rows.count; index++) {
        const row = cell(section, rows.itemAt(index));
        if (row.y > rect.bottom) break;
        items.push(row);
      }
    }
    return items;
  }

  /** Only the path is set. A point outside the rows answers the nearest one. */
  override getItemAtPoint(_x: number, y: number): LayoutAttributes {
    const section = this.sectionAt(y);
    const path = section ? [section.index, section.rows.indexAt(y - section.top - section.headerHeight)] : [0, 0];
    return new LayoutAttributes({ path });
  }

  /** A single number means that row of the first section. */
  getBoundsForItem(item: ItemKey): LayoutAttributes | null {
    const [row, index = 0] = pathOfKey(item).reverse();
    const section: Section | undefined = this.sections[index];
    return section ? cell(section, section.rows.itemAt(row)) : null;
  }

  getInitialLayoutAttributesForAppearingCell(): null {
    return null;
  }

  getFinalLayoutAttributesForDisappearingCell(): null {
    return null;
  }

  protected override forgetPositions(): void {
    this.cachedSections = undefined;
  }

  /** Rows come and go without a change in the number of sections. */
  protected override onCollectionChange(): void {
    this.announceChange();
  }

  private get sections(): Section[] {
    const { rowHeight, rowHeightFunction, sectionHeaderHeight, sectionHeaderHeightFunction } = this;
    let bottom = 0;
    this.cachedSections ??= Array.from({ length: this.numItems }, (_, index) => {
      const count = Math.max(0, childrenOf(this.collection?.children?.getItemAt(index))?.length ?? 0);
      const rows = createRun(count, rowHeightFunction ? (row) => rowHeightFunction(index, row) : rowHeight);
      const headerHeight = sectionHeaderHeightFunction?.(index) ?? sectionHeaderHeight;
      const top = bottom;
      bottom += headerHeight + rows.extent;
      return { index, top, bottom, headerHeight, rows };
    });
    return this.cachedSections;
  }

  /** On the border between two sections, the upper one. */
  private sectionAt(y: number): Section | undefined {
    const after = ArrayUtil.binarySearch(this.sections, y, false, (position, { top }) => (position <= top ? -1 : 1));
    return this.sections[Math.max(0, after - 1)];
  }

  private stickyHeader(section: Section, top: number): LayoutAttributes {
    const y = Math.min(top, section.bottom - section.headerHeight);
    return Object.assign(header(section), { y, z: STICKY_HEADER_Z });
  }
}

function header({ index, top, headerHeight }: Section): LayoutAttributes {
  return new LayoutAttributes({
    category: LayoutAttributes.CATEGORY_SUPPLEMENTARY_VIEW,
    kind: PlainTableViewLayout.SUPPLEMENTARY_KIND_SECTION_HEADER,
    path: [index],
    y: top,
    width: '100%',
    height: headerHeight,
  });
}

function cell(section: Section, { index, start, size }: RunItem): LayoutAttributes {
  const y = section.top + section.headerHeight + start;
  return new LayoutAttributes({ path: [section.index, index], y, width: '100%', height: size });
}
