import type { AxisProperties } from 'qv/chartkit/model/properties/axis-properties';
import { ChartProperties } from 'qv/chartkit/model/properties/chart-properties';

/** The settings of a pie, which has neither value nor category axes. */
export class PolarChartProperties extends ChartProperties {
  radialAxisProperties: AxisProperties[] = [];
}
