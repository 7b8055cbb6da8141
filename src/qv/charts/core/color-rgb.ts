/** An opaque colour with channels of 0 to 255. */
export class ColorRGB {
  constructor(
    public r = 0,
    public g = 0,
    public b = 0,
  ) {}

  /** The colour in CSS notation. */
  toString(): string {
    return `rgb(${this.r}, ${this.g}, ${this.b})`;
  }
}
