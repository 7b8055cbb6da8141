import type { Point } from 'qv/geom/point';

/** One hit of the selection input. */
export class ChartSelectionInfo {
  seriesIndex: number | null = null;
  valueIndex: number | null = null;
  /** Where the pointer is, in pixels from the top left of the chart view. */
  touchPosition: Point | null = null;
  /** Where the value is, in pixels from the bottom left of the plot area, with y upwards. */
  valuePosition: Point | null = null;
  value: number | null = null;
  touchIndex: number | null = null;

  constructor(options?: Partial<ChartSelectionInfo>) {
    Object.assign(this, options);
  }
}
