/** Anything with two coordinates. */
export interface XY {
  readonly x: number;
  readonly y: number;
}

/** A point. Until it is set, both coordinates are infinite. */
export class TQPoint {
  x: number;
  y: number;

  constructor(init?: Partial<XY>) {
    this.x = init?.x ?? Infinity;
    this.y = init?.y ?? Infinity;
  }

  static make(x: number, y: number): TQPoint {
    return new TQPoint({ x, y });
  }

  /** Two points that are NaN throughout count as equal. */
  static equalToPoint(a: XY, b: XY): boolean {
    return (a.x === b.x && a.y === b.y) || [a.x, a.y, b.x, b.y].every(Number.isNaN);
  }

  static isNull(point: XY): boolean {
    return Math.abs(point.x) === Infinity && Math.abs(point.y) === Infinity;
  }
}
