/*
 * Builds the settings for a chart type: it picks the pie or the axis variant, attaches a style
 * manager and, for a chart with axes, adds two value axes and one category axis. The chart, its
 * axes and their default labels share that one style manager.
 */
import { setProperties } from 'platform/set-properties';
import { TQChartType } from 'qv/chartkit/data/tq-chart-type';
import { CartesianChartProperties } from 'qv/chartkit/model/properties/cartesian-chart-properties';
import type { ChartProperties } from 'qv/chartkit/model/properties/chart-properties';
import { LinearAxisProperties } from 'qv/chartkit/model/properties/linear-axis-properties';
import { PolarChartProperties } from 'qv/chartkit/model/properties/polar-chart-properties';
import { CHART_STYLE_SHEET, SERIES_SELECTORS, Selectors } from 'qv/chartkit/model/properties/selectors';
import { StyleManager } from 'qv/styles/style-manager';

/** The default settings of a chart type, with a style manager of their own; null for a type that is not supported. */
export function createChartProperties(chartType: TQChartType): ChartProperties | null {
  // The table of series selectors doubles as the list of supported types.
  if (!SERIES_SELECTORS[chartType]) return null;
  const Properties = chartType === TQChartType.PIE ? PolarChartProperties : CartesianChartProperties;
  const properties = new Properties({ chartType, selector: Selectors.CHART });
  const styleManager = new StyleManager(CHART_STYLE_SHEET);
  // Must precede the axes below, since assigning them creates default labels that take the manager
  // from the chart.
  properties.styleManager = styleManager;

  if (properties instanceof CartesianChartProperties) {
    const axis = (selector: string) => setProperties(new LinearAxisProperties({ selector }), { styleManager });
    properties.valueAxisProperties = [axis(Selectors.VALUE_AXIS), axis(Selectors.CATEGORY_AXIS)];
    properties.categoryAxisProperties = [axis(Selectors.CATEGORY_AXIS)];
  }
  return properties;
}
