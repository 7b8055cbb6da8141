import { register } from 'qv/utils/register';

/** Anything with a position and a size. */
export interface Bounds {
  x: number;
  y: number;
  width: number;
  height: number;
}

const OPTION_ORDER = ['x', 'y', 'top', 'left', 'bottom', 'right', 'width', 'height'] as const;

export type RectangleOptions = Partial<Record<(typeof OPTION_ORDER)[number], number>>;

/**
 * An axis-aligned rectangle. It remembers the edges that were assigned, so two opposite edges describe it in either
 * order, and a far edge assigned alone stays in place when the size changes.
 */
export class Rectangle implements Bounds {
  x = 0;
  y = 0;

  private _width = 0;
  private _height = 0;
  private _top?: number;
  private _left?: number;
  private _bottom?: number;
  private _right?: number;

  constructor(options?: RectangleOptions) {
    if (!options) return;
    for (const name of OPTION_ORDER) {
      const value = options[name];
      if (value !== undefined) this[name] = value;
    }
  }

  get top(): number {
    return this.y;
  }

  set top(value: number) {
    this._top = value;
    this.y = value;
    if (this._bottom != null) this._height = this._bottom - value;
  }

  get left(): number {
    return this.x;
  }

  set left(value: number) {
    this._left = value;
    this.x = value;
    if (this._right != null) this._width = this._right - value;
  }

  get bottom(): number {
    return this.y + this._height;
  }

  set bottom(value: number) {
    this._bottom = value;
    if (this._top != null) this._height = value - this._top;
    else this.y = value - this._height;
  }

  get right(): number {
    return this.x + this._width;
  }

  set right(value: number) {
    this._right = value;
    if (this._left != null) this._width = value - this._left;
    else this.x = value - this._width;
  }

  get width(): number {
    return this._width;
  }

  set width(value: number) {
    this._width = value;
    if (this._right == null) return;
    if (this._left == null) this.x = this._right - value;
    else this._right = undefined;
  }

  get height(): number {
    return this._height;
  }

  set height(value: number) {
    this._height = value;
    if (this._bottom == null) return;
    if (this._top == null) this.y = this._bottom - value;
    else this._bottom = undefined;
  }

  /** Grows the rectangle on every side; a negative margin shrinks it. */
  set margin(value: number) {
    this.x -= value;
    this.y -= value;
    this._width += 2 * value;
    this._height += 2 * value;
  }

  /** A copy that remembers no edges. */
  clones(): Rectangle {
    return this.offsets(0, 0);
  }

  /** The edges count as inside. */
  contains(x: number, y: number): boolean {
    return x >= this.x && x <= this.right && y >= this.y && y <= this.bottom;
  }

  containsRectangle({ x, y, width, height }: Bounds): boolean {
    return x >= this.x && y >= this.y && x + width <= this.right && y + height <= this.bottom;
  }

  /** Rectangles that only touch intersect. */
  intersects({ x, y, width, height }: Bounds): boolean {
    return x <= this.right && this.x <= x + width && y <= this.bottom && this.y <= y + height;
  }

  equalsTo({ x, y, width, height }: Bounds): boolean {
    return x === this.x && y === this.y && width === this._width && height === this._height;
  }

  /** A moved copy. */
  offsets(dx: number, dy: number): Rectangle {
    return new Rectangle({ x: this.x + dx, y: this.y + dy, width: this._width, height: this._height });
  }
}

register('qv.geom.Rectangle', Rectangle);
