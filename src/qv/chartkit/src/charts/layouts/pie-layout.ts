import { toScalar } from 'qv/chartkit/data/chart-values';
import { TQPieWedgeData } from 'qv/chartkit/data/tq-pie-wedge-data';
import { mapSeries, mapValues, type PlotGenerator } from 'qv/chartkit/src/charts/plot-layout';

/** Pies: the wedges of each series fill the circle in data order, each by its absolute value. */
export const generatePolarPlotData: PlotGenerator = (input) => ({
  pieWedgeData: mapSeries(input, (series) => {
    const total = input.stats.dataSumPerSeriesAbsolute?.[series] ?? 0;
    let endAngle = 0;
    return mapValues(input, series, (raw, index) => {
      const value = toScalar(raw);
      if (Number.isNaN(value)) return new TQPieWedgeData({ index, startAngle: NaN, midAngle: NaN, endAngle: NaN });
      const absValue = Math.abs(value);
      const percent = value === 0 ? 0 : absValue / total;
      const startAngle = endAngle;
      endAngle += percent * 2 * Math.PI;
      const midAngle = (startAngle + endAngle) / 2;
      return TQPieWedgeData.make(index, value, absValue, percent, startAngle, midAngle, endAngle, false, value !== 0);
    });
  }),
});
