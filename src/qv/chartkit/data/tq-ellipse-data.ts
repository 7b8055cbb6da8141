import { type PlotDataInit, TQBasePlotData } from 'qv/chartkit/data/tq-base-plot-data';
import { TQPoint } from 'qv/chartkit/data/tq-point';
import { TQRect } from 'qv/chartkit/data/tq-rect';

interface EllipseInit extends PlotDataInit {
  values?: readonly number[] | null;
  diameter: number;
  width?: number;
  height?: number;
}

/** A scatter dot or a bubble. `pos` is its centre. */
export class TQEllipseData extends TQBasePlotData {
  /** The x value, the y value and the size; NaN where absent. */
  values: [x: number, y: number, size: number];
  /** The bounding square. Its side is the diameter, as a fraction of the plot area's shorter side. */
  rect: TQRect;
  midpoint: TQPoint;

  constructor(init?: EllipseInit) {
    super(init);
    this.isCorrupt = init?.isCorrupt ?? false;
    const [x = NaN, y = NaN, size = NaN] = init?.values ?? [];
    this.values = [x, y, size];
    this.rect = init
      ? TQRect.make(init.x - init.diameter / 2, init.y + init.diameter / 2, init.diameter, init.diameter)
      : new TQRect();
    this.midpoint = TQPoint.make((init?.width ?? Infinity) / 2, (init?.height ?? Infinity) / 2);
  }

  static make(
    series: number,
    index: number,
    values: readonly number[] | null | undefined,
    x: number,
    y: number,
    diameter: number,
    isCorrupt: boolean,
  ): TQEllipseData {
    return new TQEllipseData({ series, index, values, x, y, diameter, isCorrupt });
  }
}
