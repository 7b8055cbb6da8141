import { DataObjectTypes } from 'qv/data/data-object-types';
import { BlockRenderer } from 'qv/ui/blocks/block-renderer';
import type { ClassicBlock } from 'qv/veveravod/client/blocks/classic/block-state';
import { rowCountOf } from 'qv/veveravod/client/blocks/classic/row-records';
import { Table } from 'qv/veveravod/client/blocks/table';

/** How much a selected block grows in a phone's list. */
const EXPANSION = 1.5;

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
