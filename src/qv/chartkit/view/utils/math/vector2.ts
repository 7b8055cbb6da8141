/** A vector in the plane. Every operation but `normalize` leaves it unchanged. */
export class Vector2 {
  /**
   * A coordinate left out is NaN, which carries through the arithmetic instead of passing for a
   * position.
   */
  constructor(
    public x = NaN,
    public y = NaN,
  ) {}

  clone(): Vector2 {
    return new Vector2(this.x, this.y);
  }

  length(): number {
    return Math.sqrt(this.dot(this));
  }

  add(other: Vector2): Vector2 {
    return new Vector2(this.x + other.x, this.y + other.y);
  }

  sub(other: Vector2): Vector2 {
    return new Vector2(this.x - other.x, this.y - other.y);
  }

  dot(other: Vector2): number {
    return this.x * other.x + this.y * other.y;
  }

  mul(factor: number): Vector2 {
    return new Vector2(this.x * factor, this.y * factor);
  }

  div(divisor: number): Vector2 {
    return new Vector2(this.x / divisor, this.y / divisor);
  }

  negate(): Vector2 {
    return this.mul(-1);
  }

  normalize(): this {
    // Taken before either coordinate changes, as `x` is overwritten first. (3, 4) has length 5 and
    // becomes (0.6, 0.8); a zero vector ends as NaN in both.
    const length = this.length();
    this.x /= length;
    this.y /= length;
    return this;
  }
}
