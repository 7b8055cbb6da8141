import { TQPoint, type XY } from 'qv/chartkit/data/tq-point';
import { TQSize } from 'qv/chartkit/data/tq-size';

/** A rectangle as four plain numbers. */
export type Box = XY & Readonly<TQSize>;

function edges({ origin, size }: TQRect) {
  return {
    left: Math.min(origin.x, origin.x + size.width),
    right: Math.max(origin.x, origin.x + size.width),
    bottom: Math.min(origin.y, origin.y + size.height),
    top: Math.max(origin.y, origin.y + size.height),
  };
}

/** A rectangle that owns its origin and size. The size may be negative. */
export class TQRect {
  origin: TQPoint;
  size: TQSize;

  constructor(init?: Partial<Box>) {
    this.origin = new TQPoint(init);
    this.size = new TQSize(init);
  }

  static make(x: number, y: number, width: number, height: number): TQRect {
    return new TQRect({ x, y, width, height });
  }

  static createRectZero(): TQRect {
    return TQRect.make(0, 0, 0, 0);
  }

  static equalToRect(a: TQRect, b: TQRect): boolean {
    return TQPoint.equalToPoint(a.origin, b.origin) && TQSize.equalToSize(a.size, b.size);
  }

  static isNull(rect: TQRect): boolean {
    return TQPoint.isNull(rect.origin) && TQSize.isNull(rect.size);
  }

  /** The smallest rectangle around both, with a size that is not negative. */
  static union(a: TQRect, b: TQRect): TQRect {
    const [first, second] = [edges(a), edges(b)];
    const x = Math.min(first.left, second.left);
    const y = Math.min(first.bottom, second.bottom);
    return TQRect.make(x, y, Math.max(first.right, second.right) - x, Math.max(first.top, second.top) - y);
  }

  /** Edges count as inside, and so does a coordinate that is NaN. */
  static containsRect(outer: TQRect, inner: TQRect): boolean {
    const [bounds, { left, right, bottom, top }] = [edges(outer), edges(inner)];
    return !(left < bounds.left || right > bounds.right || bottom < bounds.bottom || top > bounds.top);
  }
}
