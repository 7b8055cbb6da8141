/** A width and a height. */
export class TQSize {
  width: number;
  height: number;

  constructor(init?: Partial<TQSize>) {
    // Only a missing width becomes 0; NaN is kept, and such a size equals no other.
    this.width = init?.width ?? 0;
    this.height = init?.height ?? 0;
  }

  static make(width: number, height: number): TQSize {
    return new TQSize({ width, height });
  }

  static equalToSize(a: TQSize, b: TQSize): boolean {
    return a.width === b.width && a.height === b.height;
  }

  static isNull(size: TQSize): boolean {
    // Both must be 0: a flat size, 5 by 0, is not null.
    return size.width === 0 && size.height === 0;
  }
}
