import { TQPoint } from 'qv/chartkit/data/tq-point';

/** What every plot record is made from. */
export interface PlotDataInit {
  series: number;
  index: number;
  x: number;
  y: number;
  isCorrupt: boolean;
}

/**
 * One plotted value. Geometry is normalised to the plot area, from (0, 0) at the bottom left to (1, 1) at the top
 * right, and lies outside it where an explicit axis limit cuts the data.
 */
export class TQBasePlotData {
  pos: TQPoint;
  series: number;
  index: number;
  /** The value is missing and must not be drawn. The record only keeps the indices aligned with the data. */
  isCorrupt: boolean;

  constructor(init?: PlotDataInit) {
    this.pos = new TQPoint(init);
    this.series = init?.series ?? 0;
    this.index = init?.index ?? 0;
    this.isCorrupt = init?.isCorrupt ?? true;
  }
}
