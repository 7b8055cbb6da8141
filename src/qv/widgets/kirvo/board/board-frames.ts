/** A box within the board, in pixels. */
export interface Frame {
  left: number;
  top: number;
  width: number;
  height: number;
}

export interface TileMetrics {
  width: number;
  height: number;
  gapX: number;
  gapY: number;
}

/** Where the board's parts stand. A part without a frame is not shown. */
export interface BoardFrames {
  label: Frame;
  tiles?: Frame;
  tile: TileMetrics;
  dots?: Frame;
  chart?: Frame;
  list?: Frame;
  /** The tops at which the list can rest, when it can be dragged. */
  snapPoints?: number[];
}

/** All that the frames depend on. */
export interface BoardShape {
  isPhone: boolean;
  isLandscape: boolean;
  width: number;
  height: number;
  indicatorCount: number;
  /** The snap point to which the list has been dragged. */
  snapIndex?: number;
}

const LIST_MIN_HEIGHT = 160;
const TILE_HEIGHT = 90;
const TILE_ROWS = 3;
const MIN_MARGIN = 10;
/** As shares of the board's width and height. An upright phone has no height to spare. */
const MARGIN_SHARE = { x: 0.01, y: 0.015, uprightPhoneY: 0.01 };
const PHONE_DOTS_HEIGHT = 22;
const TABLET_DOTS_HEIGHT = 25;
/** The list can be dragged down only if more than this much of it stays. */
const LOWERED_LIST_HEIGHT = 140;
const DEFAULT_SNAP_INDEX = 1;

const frame = (left: number, top: number, width: number, height: number): Frame => ({ left, top, width, height });

function marginsOf(width: number, height: number, shareY = MARGIN_SHARE.y): [mx: number, my: number] {
  return [Math.max(MARGIN_SHARE.x * width, MIN_MARGIN), Math.max(shareY * height, MIN_MARGIN)];
}

/** The width at which this many tiles fill a page from margin to margin. */
function tileWidthFor(columns: number, pageWidth: number, margin: number): number {
  return Math.floor((pageWidth - (columns + 1) * margin) / columns);
}

/** The chart over the list, beside a column of tiles. A lone indicator needs no tile. */
function tabletLandscape({ width, height, indicatorCount }: BoardShape): BoardFrames {
  const [mx, my] = marginsOf(width, height);
  const hasTiles = indicatorCount > 1;
  const tileWidth = Math.max(0.2 * width, 200);
  const mainWidth = width - (hasTiles ? tileWidth + 2 * mx : mx);
  const label = frame(mx, my, mainWidth - mx, Math.max(0.12 * height, 50));
  const chartTop = label.height + my;
  const listTop = Math.min(chartTop + Math.max(0.47 * height, 200) + my, height - LIST_MIN_HEIGHT);
  return {
    label,
    tiles: hasTiles ? frame(width - tileWidth - mx, my, tileWidth + mx, height - my) : undefined,
    tile: { width: tileWidth, height: TILE_HEIGHT, gapX: mx, gapY: my },
    chart: frame(0, chartTop, mainWidth, listTop - my - chartTop),
    list: frame(mx, listTop, mainWidth - mx, height - listTop),
  };
}

function tabletPortrait({ width, height }: BoardShape): BoardFrames {
  const [mx, my] = marginsOf(width, height);
  const columns = Math.max(1, Math.floor((width - mx) / (Math.max(0.18 * width, 180) + mx)));
  const label = frame(mx, my, width - 2 * mx, Math.max(0.05 * height, 50));
  const dotsTop = Math.min(TILE_ROWS * TILE_HEIGHT + 5 * my + label.height, height - LIST_MIN_HEIGHT);
  const listTop = dotsTop + TABLET_DOTS_HEIGHT;
  return {
    label,
    tiles: frame(0, label.height + my, width, listTop - label.height - my),
    tile: { width: tileWidthFor(columns, width, mx), height: TILE_HEIGHT, gapX: mx, gapY: my },
    dots: frame(0, dotsTop, width, TABLET_DOTS_HEIGHT),
    list: frame(0, listTop, width, height - listTop),
  };
}

/** Only tiles, which grow to fill their page. */
function phoneLandscape({ width, height }: BoardShape): BoardFrames {
  const [mx, my] = marginsOf(width, height);
  const label = frame(mx, my, width - 2 * mx, Math.max(0.1 * height, 44));
  const dotsHeight = Math.max(0.05 * height, PHONE_DOTS_HEIGHT);
  const tiles = frame(0, my + label.height, width, height - my - label.height);
  const room = tiles.height - 2 * my;
  const rows = Math.max(1, Math.floor((room - dotsHeight) / (TILE_HEIGHT + my)));
  const tileHeight = Math.max(TILE_HEIGHT, Math.floor((room - my) / rows) - my);
  return {
    label,
    tiles,
    tile: { width: tileWidthFor(3, width, mx), height: tileHeight, gapX: mx, gapY: my },
    dots: frame(0, height - dotsHeight, width, dotsHeight),
  };
}

/** The list rests under three rows of tiles, and can be dragged a row up or down. */
function phonePortrait({ width, height, snapIndex = DEFAULT_SNAP_INDEX }: BoardShape): BoardFrames {
  const [mx, my] = marginsOf(width, height, MARGIN_SHARE.uprightPhoneY);
  const label = frame(mx, my, width - mx - my, Math.max(0.05 * height, 26));
  const tilesTop = label.height + my;
  const tilesEnd = tilesTop + TILE_ROWS * TILE_HEIGHT + 5 * my;
  const lowered = tilesEnd + my + TILE_HEIGHT + PHONE_DOTS_HEIGHT;
  const snapPoints = [tilesEnd - TILE_HEIGHT, tilesEnd + PHONE_DOTS_HEIGHT];
  if (height - lowered > LOWERED_LIST_HEIGHT) snapPoints.push(lowered);
  const listTop = snapPoints[snapIndex] ?? snapPoints[DEFAULT_SNAP_INDEX];
  return {
    label,
    tiles: frame(0, tilesTop, width, listTop - tilesTop),
    tile: { width: tileWidthFor(2, width, mx), height: TILE_HEIGHT, gapX: mx, gapY: my },
    dots: frame(0, listTop - PHONE_DOTS_HEIGHT, width, PHONE_DOTS_HEIGHT),
    list: frame(0, listTop, width, height - listTop),
    snapPoints,
  };
}

/** Divides a board among its parts. */
export function boardFrames(shape: BoardShape): BoardFrames {
  if (shape.isPhone) return shape.isLandscape ? phoneLandscape(shape) : phonePortrait(shape);
  return shape.isLandscape ? tabletLandscape(shape) : tabletPortrait(shape);
}
