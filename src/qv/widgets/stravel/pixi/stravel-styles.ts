import { clamp, memoize } from 'es-toolkit';
import { Color } from 'pixi.js-legacy';
import { legibleOn } from 'qv/styles/contrast';
import { forSkin, skinned } from 'qv/styles/skin';

const colorAtDepthLight = [0xffffff, 0xf8f7fc, 0xeeedf2, 0xe4e3e8, 0xdad9de, 0xd0cfd4];
const colorAtDepthDark = [0x2c2c33, 0x25252b, 0x202026, 0x1c1c22, 0x19191f, 0x16161c];

const byDepth = (colors: number[]) => (depth: number) => colors[clamp(depth, 1, colors.length) - 1];

const shadesFor = (ground: number) =>
  memoize((color: string) => new Color(legibleOn(ground, new Color(color).toNumber())).toHex());

/** Text is hardest to read on the darkest of the light rows, and on the lightest of the dark ones. */
const SHADES = { LIGHT: shadesFor(Math.min(...colorAtDepthLight)), DARK: shadesFor(Math.max(...colorAtDepthDark)) };

/** The shade of a colour that can be read on every row of the current skin. */
export const legibleOnRows = (color: string): string => forSkin(SHADES)(color);

/** Fills and lines are numbers, the colours of texts are CSS colours. */
export const LIGHT_STYLES = {
  BACKGROUND: 0xffffff,
  COLUMN_HEADER_BACKGROUND: 0xe9ecef,
  COLUMN_HEADER_FONT_COLOR: '#3d4752',
  COLUMN_HEADER_FONT_SIZE: '12pt',
  COLUMN_HEADER_GROUP_FONT_SIZE: '10pt',
  NEGATIVE_DATA_FONT_COLOR: '#aa1a0a',
  ROW_FONT_COLOR_INT: 0x4d4d4d,
  ROW_FONT_COLOR: '#4d4d4d',
  ROW_BACKGROUND: 0xf2f2f4,
  ROW_LINE: 0x000000,
  ROW_LINE_OPACITY: 0.15,
  ROW_HEIGHT: 36,
  STICKY_ROW_FONT_COLOR: '#585858',
  LINK_COLOR: '#005a9c',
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
  COLUMN_HEADER_BACKGROUND: 0x1a1a21,
  COLUMN_HEADER_FONT_COLOR: '#ffffff',
  NEGATIVE_DATA_FONT_COLOR: '#ff7d74',
  ROW_FONT_COLOR_INT: 0xffffff,
  ROW_FONT_COLOR: '#ffffff',
  ROW_BACKGROUND: 0x525252,
  ROW_LINE_OPACITY: 0.2,
  STICKY_ROW_FONT_COLOR: '#e1e1f2',
  LINK_COLOR: '#4db5ee',
  getColorAtDepth: byDepth(colorAtDepthDark),
};

/** The look of the hierarchical grid and of micro charts, in the current skin. */
export const StravelStyles = skinned<GridStyles>(LIGHT_STYLES, DARK_STYLES);
