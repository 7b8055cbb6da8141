import { scaleOf, type ValueRange } from 'qv/chartkit/src/axes/value-range';

const WHOLE_AXIS: ValueRange = [0, 1];

/** A window on a normalised axis. Its ends swap rather than cross. */
export class TQZoomRange {
  private range = WHOLE_AXIS;

  get start(): number {
    return this.range[0];
  }

  set start(value: number) {
    this.setStart(value);
  }

  get end(): number {
    return this.range[1];
  }

  set end(value: number) {
    this.setEnd(value);
  }

  get length(): number {
    return this.end - this.start;
  }

  get translation(): number {
    return 0 - this.start;
  }

  /** 0 for a window without length. */
  get scale(): number {
    return scaleOf(this.range);
  }

  getRange(): { start: number; end: number } {
    return { start: this.start, end: this.end };
  }

  /** Two zeros stand for the whole axis. */
  setRange(start: number, end: number): void {
    if (start === 0 && end === 0) this.init();
    else this.span(start, end);
  }

  setStart(value: number): void {
    this.span(value, this.end);
  }

  setEnd(value: number): void {
    this.span(this.start, value);
  }

  init(): void {
    this.range = WHOLE_AXIS;
  }

  private span(a: number, b: number): void {
    this.range = [Math.min(a, b), Math.max(a, b)];
  }
}
