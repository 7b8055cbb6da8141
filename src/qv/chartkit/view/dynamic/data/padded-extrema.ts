import type { IExtrema } from 'qv/chartkit/view/dynamic/data/i-extrema';

/** The ends of a value scale. */
export type ScaleRange = Readonly<IExtrema>;

/** What the ratios apply to when the range has no extent. */
const EMPTY_RANGE_SPAN = 10;

/** A value range, widened on each side by a ratio of its own span. */
export class PaddedExtrema implements ScaleRange {
  constructor(
    public baseMin = 0,
    public baseMax = 0,
    public minPadRatio = 0,
    public maxPadRatio = 0,
  ) {}

  get baseRange(): number {
    return Math.abs(this.baseMax - this.baseMin);
  }

  get paddedRange(): number {
    return Math.abs(this.max - this.min);
  }

  get paddedMin(): number {
    return this.baseMin - this.span * this.minPadRatio;
  }

  set paddedMin(value: number) {
    this.minPadRatio = (this.baseMin - value) / this.span;
  }

  get paddedMax(): number {
    return this.baseMax + this.span * this.maxPadRatio;
  }

  set paddedMax(value: number) {
    this.maxPadRatio = (value - this.baseMax) / this.span;
  }

  get min(): number {
    return this.paddedMin;
  }

  get max(): number {
    return this.paddedMax;
  }

  setPaddingRatios(minPadRatio: number, maxPadRatio: number): void {
    this.minPadRatio = minPadRatio;
    this.maxPadRatio = maxPadRatio;
  }

  private get span(): number {
    return this.baseRange || EMPTY_RANGE_SPAN;
  }
}
