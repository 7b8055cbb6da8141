/** A range of positions with both ends included. */
export class Span {
  constructor(
    public start = 0,
    public end = 0,
  ) {}

  /** The span between two positions, given in either order. */
  static between(first: number, second: number): Span {
    return new Span(Math.min(first, second), Math.max(first, second));
  }

  contains(position: number): boolean {
    return position >= this.start && position <= this.end;
  }

  /** Whether one of the other span's ends lies within this one. */
  intersects(other: Span): boolean {
    return this.contains(other.start) || this.contains(other.end);
  }
}
