import type { IPointData } from 'pixi.js-legacy';

/** What is selected in a chart. The first entry counts as the selected series. */
export type ChartSelection = SeriesSelection[] | undefined;

/** The selected values of one series. */
export class SeriesSelection {
  /** @param touchPositions where the crosshairs stand, in the chart's coordinates. */
  constructor(
    public seriesIndex: number,
    public valueIndices: number[] = [],
    public touchPositions?: IPointData[],
  ) {}

  destroy(): void {
    this.valueIndices = [];
    this.touchPositions = undefined;
  }
}
