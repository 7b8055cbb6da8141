import type { DataObjectRecord } from 'platform/engine-protocol/configuration';
import { TableConfiguration } from 'qv/veveravod/configuration/table-configuration';

/** The sizes of a table block, and its colours by skin. The first row is an even one. */
export const TableBlockStyles = {
  ROW_HEIGHT_STANDARD: 29,
  ROW_HEIGHT_COMPRESSED: 23,
  HEADER_HEIGHT: 23,
  PADDING_LEFT: 10,
  FONT_SIZE: 12,
  DARK: {
    keyColumnBackgroundOdd: 0x1f1f1f,
    keyColumnBackgroundEven: 0x1f1f1f,
    keyColumnLabel: 0xffffff,
    keyColumnHeaderLabel: 0xffffff,
    valueColumnBackgroundOdd: 0x1f1f1f,
    valueColumnBackgroundEven: 0x1a1a1a,
    valueColumnHeaderLabel: 0xbbbbbb,
    divider: 0x1a1a1a,
  },
  LIGHT: {
    keyColumnBackgroundOdd: 0xffffff,
    keyColumnBackgroundEven: 0xffffff,
    keyColumnLabel: 0x5a5a5a,
    keyColumnHeaderLabel: 0x5a5a5a,
    valueColumnBackgroundOdd: 0xfafafa,
    valueColumnBackgroundEven: 0xffffff,
    valueColumnHeaderLabel: 0x757575,
    divider: 0xf5f5f5,
  },
};

/** The height of a row whose value fits on one line. */
export function rowHeightOf(configuration?: DataObjectRecord | null): number {
  const isCompressed = configuration?.style === TableConfiguration.STYLE_COMPRESSED;
  return isCompressed ? TableBlockStyles.ROW_HEIGHT_COMPRESSED : TableBlockStyles.ROW_HEIGHT_STANDARD;
}
