import { FormFactor } from 'qv/data/device/form-factor';

const LEFT_WIDTH = 150;
const CELL_HORIZONTAL_PADDING = 8;
const TABLET_PANEL_WIDTH = 300;
const TABLET_CHART_WIDTH = 300;

const isTablet = () => FormFactor.getCurrent() === FormFactor.TABLET;

/** The geometry of the grid, in CSS pixels. */
export const StravelSizes = {
  /** The key column and the corner above it. */
  LEFT_WIDTH,
  EXPANDED_LEFT_WIDTH: 200,
  /** The band of column headers. The grid that was built last has set it. */
  HEADER_HEIGHT: 100,
  STRAVEL_HEADER_HEIGHT: 75,
  GRAVO_HEADER_HEIGHT: 60,
  /** One line of a header band whose height the document gives in lines. */
  LINE_HEIGHT: 20,
  COLUMN_GAP: 30,
  CELL_HORIZONTAL_PADDING,
  HEADING_PADDING: 10,
  DEPTH_INDENT: 4,

  /** The dashboard panel, which fills a phone's screen. */
  get ROVEN_WIDTH(): number {
    return isTablet() ? TABLET_PANEL_WIDTH : screen.availWidth;
  },

  /** On a phone, one chart fills the room beside the key column. */
  get CHART_COLUMN_WIDTH(): number {
    return isTablet() ? TABLET_CHART_WIDTH + 2 * CELL_HORIZONTAL_PADDING : window.innerWidth - LEFT_WIDTH;
  },
};
