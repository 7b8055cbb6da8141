/*
 * Builds the plot record of a value drawn as a rectangle, which keeps the corner in `rect` and the
 * centre in `pos`.
 */
import { type PlotDataInit, TQBasePlotData } from 'qv/chartkit/data/tq-base-plot-data';
import { TQPoint } from 'qv/chartkit/data/tq-point';
import { TQRect } from 'qv/chartkit/data/tq-rect';

/** A column or a segment of a bar. `pos` is its centre. */
export class TQRectData extends TQBasePlotData {
  value: number;
  rect: TQRect;
  /** The centre, seen from the rectangle's origin. */
  midpoint: TQPoint;

  constructor(init?: PlotDataInit & { value: number; width: number; height: number }) {
    super(init);
    // The base class takes a record without init as corrupt; this one does not.
    this.isCorrupt = init?.isCorrupt ?? false;
    this.value = init?.value ?? NaN;
    this.rect = new TQRect(init);
    this.midpoint = init ? TQPoint.make(init.width / 2, init.height / 2) : new TQPoint();
    // `super` put the corner here, so half the size leads to the centre: x 0.2 with width 0.1
    // gives 0.25.
    this.pos.x += this.midpoint.x;
    this.pos.y += this.midpoint.y;
  }

  static make(
    series: number,
    index: number,
    value: number,
    x: number,
    y: number,
    width: number,
    height: number,
    isCorrupt: boolean,
  ): TQRectData {
    return new TQRectData({ series, index, value, x, y, width, height, isCorrupt });
  }
}
