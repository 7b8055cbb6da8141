/*
 * Places each value by its index along x and by its series' own value axis along y, then returns
 * the points with those axes.
 */
import { toScalar } from 'qv/chartkit/data/chart-values';
import { TQPointData } from 'qv/chartkit/data/tq-point-data';
import { generateLinearSymetricTickData } from 'qv/chartkit/src/axes/axis-ticks';
import { axisOfSeries, categoryAxis, valueAxes, valueAxisLayout } from 'qv/chartkit/src/charts/layouts/axes';
import { mapSeries, mapValues, type PlotGenerator } from 'qv/chartkit/src/charts/plot-layout';

/** Lines and areas: points at even steps from the left edge to the right. A missing value keeps its x. */
export const generateLinearPlotData: PlotGenerator = (input) => {
  const axes = valueAxes(input);
  // Five slots give 0.25, so index 4 lands on 1; the floor of 1 keeps a single slot from dividing
  // by zero.
  const step = 1 / Math.max(input.slotCount - 1, 1);
  const pointData = mapSeries(input, (series) => {
    const axis = axisOfSeries(input, axes, series);
    return mapValues(input, series, (raw, index) => {
      const value = toScalar(raw);
      const y = axis.positionOf(value);
      // The flag tests the position, not the value, so any non-finite y marks the point.
      return TQPointData.make(series, index, value, index * step, y, !Number.isFinite(y));
    });
  });
  return {
    pointData,
    categoryAxisContext: categoryAxis(input, generateLinearSymetricTickData),
    ...valueAxisLayout(input, axes),
  };
};
