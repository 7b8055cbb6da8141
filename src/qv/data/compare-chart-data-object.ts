import { ChartDataObject } from 'qv/data/chart-data-object';
import { Comparison } from 'qv/data/comparison';

/** An indicator of a board: a chart of a value against its target. */
export class CompareChartDataObject extends ChartDataObject {
  get title(): string {
    const { title, comparison } = this.configuration;
    return title || new Comparison(comparison).title;
  }
}
