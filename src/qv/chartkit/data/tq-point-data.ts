import { type PlotDataInit, TQBasePlotData } from 'qv/chartkit/data/tq-base-plot-data';

/** A value of a line, an area or a horizontal bar. */
export class TQPointData extends TQBasePlotData {
  value: number;

  constructor(init?: PlotDataInit & { value: number }) {
    super(init);
    this.value = init?.value ?? NaN;
  }

  static make(series: number, index: number, value: number, x: number, y: number, isCorrupt: boolean): TQPointData {
    return new TQPointData({ series, index, value, x, y, isCorrupt });
  }
}
