/**
 * Holds a mutable colour whose channels stay finite, because the constructor and the setters send
 * every value through the same check before `toString` can write it into CSS.
 */
const OPAQUE = 255;

/**
 * Replaces undefined, NaN and the infinities only; a finite value such as 300 is kept as it is,
 * not clamped.
 */
function finiteOr(value: number | undefined, fallback: number): number {
  return value !== undefined && Number.isFinite(value) ? value : fallback;
}

/** A colour with channels and alpha of 0 to 255. An unusable channel counts as 0, an unusable alpha as opaque. */
export class ChartColorRgba {
  private red: number;
  private green: number;
  private blue: number;
  private alpha: number;

  constructor(r?: number, g?: number, b?: number, a?: number) {
    this.red = finiteOr(r, 0);
    this.green = finiteOr(g, 0);
    this.blue = finiteOr(b, 0);
    this.alpha = finiteOr(a, OPAQUE);
  }

  get r(): number {
    return this.red;
  }

  set r(value: number) {
    this.red = finiteOr(value, 0);
  }

  get g(): number {
    return this.green;
  }

  set g(value: number) {
    this.green = finiteOr(value, 0);
  }

  get b(): number {
    return this.blue;
  }

  set b(value: number) {
    this.blue = finiteOr(value, 0);
  }

  get a(): number {
    return this.alpha;
  }

  set a(value: number) {
    this.alpha = finiteOr(value, OPAQUE);
  }

  clone(): ChartColorRgba {
    return new ChartColorRgba(this.r, this.g, this.b, this.a);
  }

  /** The colour in CSS notation. */
  toString(): string {
    const channels = `${this.r}, ${this.g}, ${this.b}`;
    // CSS expects alpha from 0 to 1, so 51 is written as 51 / 255 = 0.2, while 255 or more gives
    // the form without alpha.
    return this.a >= OPAQUE ? `rgb(${channels})` : `rgba(${channels}, ${this.a / OPAQUE})`;
  }
}
