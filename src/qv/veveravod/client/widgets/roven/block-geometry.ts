import type { LayoutItem } from 'platform/engine-protocol/configuration';
import { DataObjectTypes } from 'qv/data/data-object-types';
import { BlockRenderer } from 'qv/ui/blocks/block-renderer';
import type { ClassicBlock } from 'qv/veveravod/client/blocks/classic/block-state';
import { rowCountOf } from 'qv/veveravod/client/blocks/classic/row-records';
import { Table } from 'qv/veveravod/client/blocks/table';

/** The cells that a block covers in a grid. */
export type GridPlace = Required<Pick<LayoutItem, 'row' | 'col' | 'rowSpan' | 'colSpan'>>;

/** How much a selected block grows in a phone's list. */
const EXPANSION = 1.5;

/** The place that the document gives a block, under either set of names. */
export function placeOf({ row = 0, rowSpan = 1, col = 0, colSpan = 1, column, columnSpan }: LayoutItem): GridPlace {
  return { row, rowSpan, col: column ?? col, colSpan: columnSpan ?? colSpan };
}

/** One cell per block, in reading order. */
export function placeInOrder(index: number, columns: number): GridPlace {
  return { row: Math.floor(index / columns), col: index % columns, rowSpan: 1, colSpan: 1 };
}

/** How many rows hold all the blocks, in whole pages. */
export function gridRowCount(places: readonly GridPlace[], rowsPerPage = 1): number {
  const bottom = Math.max(0, ...places.map(({ row, rowSpan }) => row + rowSpan));
  return Math.ceil(bottom / rowsPerPage) * rowsPerPage;
}

/** A block's height in a phone's list. Charts and tables grow when selected, and a table is no taller than its rows. */
export function listHeightOf(block: ClassicBlock, defaultHeight: number, isSelected: boolean): number {
  const { config } = block;
  const { data } = block.dataProvider;
  const room = isSelected ? Math.round(defaultHeight * EXPANSION) : defaultHeight;
  if (data?.isNull) return 0;
  if (config.type === DataObjectTypes.CHART) return room;
  if (config.type !== DataObjectTypes.TABLE && config.type !== DataObjectTypes.DATA_BARS) return defaultHeight;
  if (!data) return room;

  const rows = rowCountOf(data) * Table.rowHeightOf(config);
  const header = config.type === DataObjectTypes.DATA_BARS ? Table.HEADER_ROW_HEIGHT : 0;
  return rows && Math.min(rows + header + BlockRenderer.HEADER_HEIGHT + BlockRenderer.BLOCK_PADDING, room);
}
