import { ChartDataObject } from 'qv/data/chart-data-object';
import { Comparison } from 'qv/data/comparison';

/** An indicator of a board: a chart of a value against its target. */
export class CompareChartDataObject extends ChartDataObject {
  get title(): string {
    return new Comparison(this.configuration.comparison).title;
  }
}
