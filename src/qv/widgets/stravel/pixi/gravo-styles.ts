import { skinned } from 'qv/styles/skin';
import { DARK_STYLES, LIGHT_STYLES } from 'qv/widgets/stravel/pixi/stravel-styles';

const BOTH_SKINS = { ROW_LINE_OPACITY: 1, COLUMN_HEADER_FONT_SIZE: '10pt' };

/** The look of the flat grid, in the current skin. Odd rows have `ROW_BACKGROUND`, even ones `STICKY_ROW_BACKGROUND`. */
export const GravoStyles = skinned(
  { ...LIGHT_STYLES, ...BOTH_SKINS, ROW_BACKGROUND: 0xfafafa, STICKY_ROW_BACKGROUND: 0xffffff, ROW_LINE: 0xfafafa },
  {
    ...DARK_STYLES,
    ...BOTH_SKINS,
    COLUMN_HEADER_BACKGROUND: 0x333333,
    ROW_BACKGROUND: 0x1d1d1f,
    STICKY_ROW_BACKGROUND: 0x1a1a1a,
    SHADOW_START_OPACITY: 0.3,
  },
);
