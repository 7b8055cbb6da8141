/*
 * Keeps four edge distances and shrinks a rectangle by them.
 */
import { TQRect } from 'qv/chartkit/data/tq-rect';

/** Distances from the four edges of a rectangle. */
export class TQEdgeInsets {
  top: number;
  left: number;
  bottom: number;
  right: number;

  constructor(init?: Partial<TQEdgeInsets>) {
    // A distance not given stays NaN, which makes the results of `insetRect` that use it NaN too.
    this.top = init?.top ?? NaN;
    this.left = init?.left ?? NaN;
    this.bottom = init?.bottom ?? NaN;
    this.right = init?.right ?? NaN;
  }

  static equalToEdgeInsets(a: TQEdgeInsets, b: TQEdgeInsets): boolean {
    return a.top === b.top && a.left === b.left && a.bottom === b.bottom && a.right === b.right;
  }

  static insetRect({ origin, size }: TQRect, { top, left, bottom, right }: TQEdgeInsets): TQRect {
    // Left 10 and right 20 turn x 0, width 100 into x 10, width 70.
    return TQRect.make(origin.x + left, origin.y + top, size.width - left - right, size.height - top - bottom);
  }
}
