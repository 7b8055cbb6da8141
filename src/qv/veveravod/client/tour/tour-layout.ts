import type { Size } from 'qv/geom/size';

/** Where the tour's parts stand in the window, in pixels. */
export interface TourLayout {
  frame: Size & { left: number; top: number };
  close: { right: number; top: number };
  previous: { left: number; top: number };
  next: { left: number; top: number };
}

/** How far the close button moves onto the frame when there is no room above it. */
const CORNER_INSET = 10;
const EDGE_INSET = 2;

/** Centres a square frame of at most `largest` pixels. Buttons stand beside it where they fit, and otherwise on it. */
export function layOutTour({ width, height }: Size, largest: number, margin: number, button: Size): TourLayout {
  const side = Math.min(largest, width - 2 * margin, height - 2 * margin);
  const top = Math.max((height - side) / 2, 0);
  const left = Math.max((width - side) / 2, 0);
  const right = width - left - side;

  const above = top - margin - button.height;
  const middle = Math.floor(height / 2) - button.height;
  const isWide = width > side + 4 * button.width;
  return {
    frame: { left, top, width: side, height: side },
    close: above < margin ? { right: right + CORNER_INSET, top: top + CORNER_INSET } : { right, top: above },
    previous: { left: isWide ? left - 2 * button.width : EDGE_INSET, top: middle },
    next: { left: left + side + (isWide ? button.width : -button.width), top: middle },
  };
}
