import type { XY } from 'qv/chartkit/data/tq-point';
import type { Box, TQRect } from 'qv/chartkit/data/tq-rect';

/** The plot area in pixels. It maps the normalised plot records, whose y grows upwards, onto the screen and back. */
export class PlotArea implements Box {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;

  constructor(box: Box) {
    this.x = box.x;
    this.y = box.y;
    this.width = box.width;
    this.height = box.height;
  }

  get right(): number {
    return this.x + this.width;
  }

  get bottom(): number {
    return this.y + this.height;
  }

  get shorterSide(): number {
    return Math.min(this.width, this.height);
  }

  xAt(position: number): number {
    return this.x + position * this.width;
  }

  yAt(position: number): number {
    return this.y + (1 - position) * this.height;
  }

  toPixel(position: XY): XY {
    return { x: this.xAt(position.x), y: this.yAt(position.y) };
  }

  toPosition(pixel: XY): XY {
    return { x: (pixel.x - this.x) / this.width, y: (this.bottom - pixel.y) / this.height };
  }

  /** A column's pixels. It rises from `bottom`. */
  toColumn({ origin, size }: TQRect): Column {
    return {
      x: this.xAt(origin.x),
      bottom: this.yAt(origin.y),
      width: size.width * this.width,
      height: size.height * this.height,
    };
  }

  /** Edges count as inside. */
  contains({ x, y }: XY): boolean {
    return x >= this.x && x <= this.right && y >= this.y && y <= this.bottom;
  }
}

export interface Column {
  x: number;
  bottom: number;
  width: number;
  height: number;
}

/** The column with its ends on whole pixels, so that stacked ones neither overlap nor leave a seam. */
export function snapColumn(column: Column): Column {
  const bottom = Math.round(column.bottom);
  return { ...column, bottom, height: bottom - Math.round(column.bottom - column.height) || Math.sign(column.height) };
}
