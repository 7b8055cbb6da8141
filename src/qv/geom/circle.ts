import { Point, type Position } from 'qv/geom/point';

/** A circle that owns its centre: an assigned point is copied. */
export class Circle {
  radius: number | null;
  private ownCenter: Point | null = null;

  constructor({ center, radius }: { center?: Position; radius?: number } = {}) {
    if (center) this.center = center;
    this.radius = radius ?? null;
  }

  get center(): Point | null {
    return this.ownCenter;
  }

  set center(center: Position | null) {
    this.ownCenter = center && new Point(center.x, center.y);
  }

  /** Whether the point lies inside the circle or on it. */
  contains({ x, y }: Position): boolean {
    if (!this.ownCenter || this.radius === null) return false;
    return (x - this.ownCenter.x) ** 2 + (y - this.ownCenter.y) ** 2 <= this.radius ** 2;
  }
}
