import { range } from 'es-toolkit';
import type { TableElements } from 'qv/ui/tableViewClasses/table-elements';
import { type TableGeometry, TableViewPart } from 'qv/ui/tableViewClasses/table-geometry';
import { CELL, GROUP, HEADER, renderHeader, type TableMarkup } from 'qv/ui/tableViewClasses/table-markup';
import type { TableSource } from 'qv/ui/tableViewClasses/table-source';
import { TableViewUtil } from 'qv/ui/tableViewClasses/table-view-util';
import { parseMarkup } from 'qv/ui/viewClasses/elements';
import groupTemplate from 'templates/qv/ui/table-view/table-view-plain-group-start.html';

/** What is in view of one section: perhaps its header, and a half-open range of its cells. */
interface Slice {
  section: number;
  hasHeader: boolean;
  from: number;
  to: number;
}

function slicesBetween(top: number, bottom: number, geometry: TableGeometry, source: TableSource): Slice[] {
  const [start, end] = [geometry.partAt(top), geometry.partAt(bottom)];
  if (start.type === TableViewPart.FOOTER || end.type === TableViewPart.HEADER) return [];
  const last = end.type === TableViewPart.FOOTER ? source.getNumberOfSections() - 1 : end.sectionIndex;
  return range(Math.max(0, start.sectionIndex), last + 1).map((section) => {
    const count = source.getNumberOfCellsForSection(section);
    const hasHeader = section !== start.sectionIndex || start.type === TableViewPart.SECTION_HEADER;
    const firstInView = start.type === TableViewPart.CELL ? start.cellIndex : count;
    const endsHere = section === end.sectionIndex && end.type !== TableViewPart.SECTION_FOOTER;
    return { section, hasHeader, from: hasHeader ? 0 : firstInView, to: endsHere ? end.cellIndex + 1 : count };
  });
}

/**
 * Keeps only the headers and cells that are in view in the page, each placed where the geometry says. Those that stay in
 * view keep their elements, since a touch is lost with the element on which it began.
 */
export class VirtualWindow {
  private readonly markupCache = new Map<number, string>();
  private shown = '';

  constructor(
    private readonly source: TableSource,
    private readonly elements: TableElements,
    private readonly markup: TableMarkup,
  ) {}

  /** The cell is rendered afresh when it next comes into view. */
  forget(index: number): void {
    this.markupCache.delete(index);
  }

  /** Answers whether anything was rendered. */
  show(top: number, height: number, geometry: TableGeometry): boolean {
    const { source, elements } = this;
    const slices = height > 0 ? slicesBetween(top, top + height, geometry, source) : [];
    const wanted = JSON.stringify([slices, geometry.totalHeight]);
    if (wanted === this.shown) return false;
    this.shown = wanted;

    const blocks = slices.flatMap((slice) => this.renderSlice(slice, geometry));
    elements.$contents.children(`${GROUP}, ${HEADER}`).detach();
    elements.$contents.append(blocks.map(({ $block, cells }) => $block.append(cells)));
    const [first] = slices;
    elements.firstSection = first?.section ?? 0;
    elements.firstCell = first ? TableViewUtil.toFlatIndex(first.section, first.from, source) : 0;
    return true;
  }

  /** Takes nothing out of the page yet, so that the old numbering still finds the elements to keep. */
  private renderSlice({ section, hasHeader, from, to }: Slice, geometry: TableGeometry) {
    const { source, elements } = this;
    const start = TableViewUtil.toFlatIndex(section, 0, source);
    const cells = range(start + from, start + Math.max(from, to)).map((index) => this.cellAt(index));
    const $group = parseMarkup(groupTemplate({})).css('top', cells.length ? geometry.cellTop(section, from) : 0);
    if (!hasHeader) return [{ $block: $group, cells }];
    const $kept = elements.headerAt(section);
    const $header = $kept.length > 0 ? $kept : renderHeader(source.getHeaderForSection(section));
    return [
      { $block: $header.css('top', geometry.positionForSectionIndex(section)), cells: [] },
      { $block: $group, cells },
    ];
  }

  private cellAt(index: number): JQuery {
    const $kept = this.elements.cellAt(index);
    if ($kept.is(CELL)) return $kept;
    const cached = this.markupCache.get(index);
    if (cached) return parseMarkup(cached);
    const { markup, isPending } = this.markup.renderCell(index);
    if (!isPending) this.markupCache.set(index, markup);
    return parseMarkup(markup);
  }
}
