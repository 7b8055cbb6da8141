/*
 * Computes where the bar, the main part and the four text lines of a comparison block stand, as
 * boxes in the coordinates of the block's content. layoutForSpans picks a layout name from the
 * block's shape, and COMPARISON_LAYOUTS maps that name to the function that places the parts in
 * the measured room. These functions keep no state and build new boxes on each call, so a changed
 * size needs another call.
 */
import type { Box } from 'qv/chartkit/data/tq-rect';
import { ComparisonSettings } from 'qv/chartkit/view/comparison/comparison-settings';

export type ComparisonLayoutName = 'LAYOUT_LABELS_TOP' | 'LAYOUT_LABELS_BOTTOM' | 'LAYOUT_LABELS_RIGHT';

/** A line of text, which stands at the left of its box unless `atRight`. */
export interface LineBox extends Box {
  atRight?: boolean;
  bold?: boolean;
}

/** Where the parts of a comparison block stand in its content. */
export interface ComparisonPlacement {
  upright: boolean;
  bar: Box;
  main: Box;
  lines: Record<'actualTitle' | 'actual' | 'targetTitle' | 'target', LineBox>;
}

/** The content's size, and the width of the block around it. */
export interface ComparisonRoom {
  width: number;
  height: number;
  blockWidth: number;
}

const { BAR_VIEW_HEIGHT_LANDSCAPE: BAR, DATA_BAR_THICKNESS, PADDING_LEFT_PORTRAIT } = ComparisonSettings;
const LINE = 20;
const MAIN_HEIGHT_BELOW_BAR = 100;
const MAIN_INSET = 0.1;
const SIDE_COLUMN = 1 / 3;

const line = (x: number, y: number, width: number, look?: Partial<LineBox>): LineBox => ({
  x,
  y,
  width,
  height: LINE,
  ...look,
});

const barAtBottom = ({ width, height }: ComparisonRoom): Box => ({ x: 0, y: height - BAR, width, height: BAR });

function inset({ width, blockWidth }: ComparisonRoom, y: number, height: number): Box {
  // The inset is a tenth of the block's width, not of the content's: content 280 wide in a block
  // of 300 gives x = 30 and a width of 220.
  return { x: MAIN_INSET * blockWidth, y, width: width - 2 * MAIN_INSET * blockWidth, height };
}

/** Each title has its number beside it. */
function pairedLines(x: number, y: number, width: number): ComparisonPlacement['lines'] {
  const half = width / 2;
  return {
    actualTitle: line(x, y, half),
    actual: line(x + half, y, half, { atRight: true }),
    targetTitle: line(x, y + LINE, half),
    target: line(x + half, y + LINE, half, { atRight: true }),
  };
}

function labelsTop(room: ComparisonRoom): ComparisonPlacement {
  return {
    upright: false,
    bar: barAtBottom(room),
    main: inset(room, 2 * LINE, room.height - 2 * LINE - BAR),
    lines: pairedLines(0, 0, room.width),
  };
}

function labelsBottom(room: ComparisonRoom): ComparisonPlacement {
  const half = room.width / 2;
  const linesTop = room.height - 2 * LINE;
  // Stacked from the bottom up: at a height of 300 the lines start at 260 and the main part at
  // 160, which leaves the bar the 160 above.
  const mainTop = linesTop - MAIN_HEIGHT_BELOW_BAR;
  return {
    upright: true,
    bar: {
      x: Math.round((room.width - DATA_BAR_THICKNESS) / 2) - PADDING_LEFT_PORTRAIT,
      y: 0,
      width: BAR,
      height: mainTop,
    },
    main: inset(room, mainTop, MAIN_HEIGHT_BELOW_BAR),
    lines: {
      actualTitle: line(0, linesTop, half, { bold: true }),
      actual: line(0, linesTop + LINE, half),
      targetTitle: line(half, linesTop, half, { bold: true, atRight: true }),
      target: line(half, linesTop + LINE, half, { atRight: true }),
    },
  };
}

function labelsRight(room: ComparisonRoom): ComparisonPlacement {
  const side = room.width * SIDE_COLUMN;
  // Halfway down the space above the bar. The rows run from -2 to 1, so four lines of 20 centre on
  // it: with 100 above the bar, they span 10 to 90.
  const middle = Math.round((room.height - BAR) / 2);
  const row = (index: number, bold: boolean) =>
    line(room.width - side, middle + index * LINE, side, { atRight: true, bold });
  const lines = {
    actualTitle: row(-2, true),
    actual: row(-1, false),
    targetTitle: row(0, true),
    target: row(1, false),
  };
  // A low block has no room for four lines above its bar.
  const isLow = lines.actualTitle.y < 0;
  // With 60 above the bar, middle is 30 and the first of four lines would start at -10, so two
  // paired lines from 10 to 50 replace them.
  return {
    upright: false,
    bar: barAtBottom(room),
    main: { x: 0, y: 0, width: room.width - side, height: room.height - BAR },
    lines: isLow ? pairedLines(room.width - side, Math.max(0, middle - LINE), side) : lines,
  };
}

export const COMPARISON_LAYOUTS: Record<ComparisonLayoutName, (room: ComparisonRoom) => ComparisonPlacement> = {
  LAYOUT_LABELS_TOP: labelsTop,
  LAYOUT_LABELS_BOTTOM: labelsBottom,
  LAYOUT_LABELS_RIGHT: labelsRight,
};

/** The layout that suits a block's shape. */
export function layoutForSpans(colSpan: number, rowSpan: number): ComparisonLayoutName {
  // A block of 2 by 2 gets its labels on top, 1 column by 2 rows at the bottom, and 2 columns by 1
  // row at the right.
  if (colSpan === rowSpan) return 'LAYOUT_LABELS_TOP';
  return rowSpan > colSpan ? 'LAYOUT_LABELS_BOTTOM' : 'LAYOUT_LABELS_RIGHT';
}
