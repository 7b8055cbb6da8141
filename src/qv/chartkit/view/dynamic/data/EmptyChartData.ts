import { Extrema } from 'qv/chartkit/view/dynamic/data/Extrema';
import type { IChartData } from 'qv/chartkit/view/dynamic/data/IChartData';

const nowhere = () => new Extrema();
const blank = () => '';
const no = () => false;

/** The data of a chart that has none. It answers every question, and throws at none. */
export class EmptyChartData implements IChartData {
  readonly seriesCount = 0;
  readonly maxSeriesLength = 0;
  readonly axisCount = 0;
  readonly dimensions = 0;
  readonly hasTotal = false;

  readonly value: IChartData['value'] = () => Number.NaN;
  readonly values: IChartData['values'] = () => null;
  readonly seriesLength: IChartData['seriesLength'] = () => 0;
  readonly seriesSum: IChartData['seriesSum'] = () => Number.NaN;

  readonly seriesExtrema: IChartData['seriesExtrema'] = nowhere;
  readonly seriesSubtotalExtrema: IChartData['seriesSubtotalExtrema'] = nowhere;
  readonly axisExtrema: IChartData['axisExtrema'] = nowhere;
  readonly stackedAxisExtrema: IChartData['stackedAxisExtrema'] = nowhere;
  readonly explicitAxisExtrema: IChartData['explicitAxisExtrema'] = () => null;

  readonly formatValue: IChartData['formatValue'] = blank;
  readonly formatTick: IChartData['formatTick'] = blank;
  readonly formatShare: IChartData['formatShare'] = blank;
  readonly seriesName: IChartData['seriesName'] = blank;
  readonly axisName: IChartData['axisName'] = blank;
  readonly axisLabel: IChartData['axisLabel'] = blank;
  readonly categoryLabel: IChartData['categoryLabel'] = blank;

  readonly isValid: IChartData['isValid'] = no;
  readonly isValidAxis: IChartData['isValidAxis'] = no;
  readonly isValidSeries: IChartData['isValidSeries'] = no;
  readonly isValidSeriesAndValueIndex: IChartData['isValidSeriesAndValueIndex'] = no;
  readonly isValidValue: IChartData['isValidValue'] = no;
}
