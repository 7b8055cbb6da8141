import type { Bounds } from 'qv/geom/rectangle';
import { register } from 'qv/utils/register';

/** Where something is, without the methods of a `Point`. */
export interface Position {
  x: number;
  y: number;
}

/** A point in CSS pixels: x grows to the right, y downwards. */
export class Point {
  constructor(
    public x = 0,
    public y = 0,
    public z = 0,
  ) {}

  clone(): Point {
    return new Point(this.x, this.y, this.z);
  }

  equalTo(other: Point): boolean {
    return this.x === other.x && this.y === other.y && this.z === other.z;
  }

  /** A moved copy. */
  offsets(dx = 0, dy = 0, dz = 0): Point {
    return new Point(this.x + dx, this.y + dy, this.z + dz);
  }

  distance(other: Point): number {
    return Math.hypot(this.x - other.x, this.y - other.y, this.z - other.z);
  }

  /** Turns the point, in place, to the pixel of `bounds` that the same spot has in an `Orientation` of the device. */
  orient(orientation: string, { x, y, width, height }: Bounds): void {
    const across = (this.x - x) / width;
    const down = (this.y - y) / height;
    if (orientation === 'portraitUpsideDown') {
      this.y = height - (this.y - y) - 1;
    } else if (orientation === 'landscapeLeft') {
      this.x = Math.floor(down * width) - 1;
      this.y = Math.floor((1 - across) * height) - 1;
    } else if (orientation === 'landscapeRight') {
      this.x = Math.floor((1 - down) * width) - 1;
      this.y = Math.floor(across * height) - 1;
    }
  }
}

register('qv.geom.Point', Point);
