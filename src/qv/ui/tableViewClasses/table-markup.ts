import { pick, range } from 'es-toolkit';
import { $ } from 'platform/page';
import { ItemPendingError } from 'qv/collections/item-pending-error';
import { cellType } from 'qv/ui/tableViewClasses/cell-type';
import type { HeaderRecord, SectionHeader, TableSource } from 'qv/ui/tableViewClasses/table-source';
import type { CellRecord } from 'qv/ui/tableViewClasses/table-view-cell';
import { TableViewStyle } from 'qv/ui/tableViewClasses/table-view-style';
import { afterCssEnd } from 'qv/ui/transitions/css-end';
import { parseMarkup } from 'qv/ui/viewClasses/elements';
import cellTemplate from 'templates/qv/ui/table-view/cells/table-cell.html';
import placeholderTemplate from 'templates/qv/ui/table-view/cells/table-cell-placeholder.html';
import groupedTemplate from 'templates/qv/ui/table-view/grouped-table-view.html';
import plainTemplate from 'templates/qv/ui/table-view/plain-table-view.html';
import headerTemplate from 'templates/qv/ui/table-view/plain-table-view-header.html';

export const CELL = '.part-table-cell';
export const HEADER = '.part-table-header';
export const GROUP = '.part-table-view-group';

const COLLAPSE_MS = 300;

function toHeaderRecord(header: SectionHeader): HeaderRecord | undefined {
  return typeof header === 'string' ? { data: header } : (header ?? undefined);
}

/** A section's header in the plain form; an empty set when it has none. */
export function renderHeader(header: SectionHeader): JQuery {
  const record = toHeaderRecord(header);
  return record ? parseMarkup((record.tmpl ?? headerTemplate)(record)) : $();
}

/** Calls back when a row has collapsed or expanded. Returns a function that gives up the wait. */
export function afterCollapse(row: HTMLElement, callback: () => void): () => void {
  return afterCssEnd(row, 'transitionend', COLLAPSE_MS, callback);
}

/** Marks the last row that each group inside shows. */
export function markLastCells($root: JQuery): void {
  for (const group of $root.find(GROUP)) {
    $(group).children().removeClass('state-last').filter('.state-uncollapsed').last().addClass('state-last');
  }
}

/** Renders a source's cells. One that is still loading gets a placeholder, which gives way to it when it arrives. */
export class TableMarkup {
  constructor(
    private readonly source: TableSource,
    private readonly $table: JQuery,
    private readonly onLateCell: () => void,
  ) {}

  /** The whole table, from one string. */
  renderFrame(style: TableViewStyle): JQuery {
    const { source } = this;
    let next = 0;
    const groups = range(source.getNumberOfSections()).map((section) => ({
      className: source.className,
      ...pick(source.sections?.[section] ?? {}, ['class', 'id', 'className', 'cssClass']),
      header: toHeaderRecord(source.getHeaderForSection(section)),
      footerText: source.getFooterForSection(section),
      data: range(source.getNumberOfCellsForSection(section)).map(() => this.recordAt(next++)),
    }));
    const $frame = parseMarkup((style === TableViewStyle.PLAIN ? plainTemplate : groupedTemplate)({ groups }));
    markLastCells($frame);
    return $frame;
  }

  /** The markup of one cell, and whether it is only a placeholder. */
  renderCell(index: number): { markup: string; isPending: boolean } {
    const record = this.recordAt(index);
    return { markup: cellTemplate(record), isPending: record.tmpl === placeholderTemplate };
  }

  private recordAt(index: number): CellRecord {
    try {
      return this.source.getCellForIndex(index)?.toObj() ?? {};
    } catch (error) {
      if (!(error instanceof ItemPendingError)) throw error;
      // A promise that has settled already answers before its placeholder is in the page.
      error.promise.done((record) => queueMicrotask(() => this.fillIn(index, record)));
      return { type: cellType.CUSTOM, id: index, tmpl: placeholderTemplate };
    }
  }

  private fillIn(index: number, record: unknown): void {
    const $placeholder = this.$table.find(`.state-pending[data-part-id="${index}"]`);
    if ($placeholder.length === 0) return;
    $placeholder.replaceWith(parseMarkup(cellTemplate(record)));
    this.onLateCell();
  }
}
