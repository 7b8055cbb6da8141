import { clamp } from 'es-toolkit';
import { skinned } from 'qv/styles/skin';

const colorAtDepthLight = [0xffffff, 0xf8f7fc, 0xeeedf2, 0xe4e3e8, 0xdad9de, 0xd0cfd4];
const colorAtDepthDark = [0x6f6f73, 0x646468, 0x59595e, 0x4f4f54, 0x45454a, 0x303036];

const byDepth = (colors: number[]) => (depth: number) => colors[clamp(depth, 1, colors.length) - 1];

/** Fills and lines are numbers, the colours of texts are CSS colours. */
export const LIGHT_STYLES = {
  BACKGROUND: 0xffffff,
  COLUMN_HEADER_BACKGROUND: 0x828299,
  COLUMN_HEADER_FONT_COLOR: '#ffffff',
  COLUMN_HEADER_FONT_SIZE: '12pt',
  COLUMN_HEADER_GROUP_FONT_SIZE: '10pt',
  NEGATIVE_DATA_FONT_COLOR: '#FF4027',
  ROW_FONT_COLOR_INT: 0x666666,
  ROW_FONT_COLOR: '#666666',
  ROW_BACKGROUND: 0xf2f2f4,
  ROW_LINE: 0x000000,
  ROW_LINE_OPACITY: 0.15,
  ROW_HEIGHT: 36,
  STICKY_ROW_FONT_COLOR: '#808080',
  LINK_COLOR: '#0076cb',
  SHADOW_START_COLOR: 0x000000,
  SHADOW_END_COLOR: 0x000000,
  SHADOW_START_OPACITY: 0.05,
  /** The fades to and from the low render quality of fast scrolling, in milliseconds. */
  DOWNGRADE_DURATION: 300,
  UPGRADE_DURATION: 1000,
  /** The background of a row by its node's depth, from 1. Depths beyond the table take its nearest colour. */
  getColorAtDepth: byDepth(colorAtDepthLight),
};

export type GridStyles = Readonly<typeof LIGHT_STYLES>;

export const DARK_STYLES: GridStyles = {
  ...LIGHT_STYLES,
  BACKGROUND: 0x13131a,
  COLUMN_HEADER_BACKGROUND: 0x28282e,
  NEGATIVE_DATA_FONT_COLOR: '#FF4646',
  ROW_FONT_COLOR_INT: 0xffffff,
  ROW_FONT_COLOR: '#ffffff',
  ROW_BACKGROUND: 0x525252,
  ROW_LINE_OPACITY: 0.2,
  STICKY_ROW_FONT_COLOR: '#e1e1f2',
  getColorAtDepth: byDepth(colorAtDepthDark),
};

/** The look of the hierarchical grid and of micro charts, in the current skin. */
export const StravelStyles = skinned<GridStyles>(LIGHT_STYLES, DARK_STYLES);
