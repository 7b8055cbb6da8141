/*
 * Turns each series' shares into wedges in radians, with a running end angle that starts again at
 * 0 for every series.
 */
import { toScalar } from 'qv/chartkit/data/chart-values';
import { sharesOf } from 'qv/chartkit/data/parts';
import { TQPieWedgeData } from 'qv/chartkit/data/tq-pie-wedge-data';
import { mapSeries, mapValues, type PlotGenerator } from 'qv/chartkit/src/charts/plot-layout';

/** Pies: the wedges of each series fill the circle in data order, each by its absolute value. */
export const generatePolarPlotData: PlotGenerator = (input) => ({
  pieWedgeData: mapSeries(input, (series) => {
    const values = mapValues(input, series, toScalar);
    const shares = sharesOf(values);
    let endAngle = 0;
    return values.map((value, index) => {
      // Returns before the running angle moves, so the next wedge starts where the last valid one
      // ended.
      if (Number.isNaN(value)) return new TQPieWedgeData({ index, startAngle: NaN, midAngle: NaN, endAngle: NaN });
      const absValue = Math.abs(value);
      const percent = Math.abs(shares[index]);
      const startAngle = endAngle;
      // Shares of 0.25 and 0.75 give wedges from 0 to π/2 and from there to 2π.
      endAngle += percent * 2 * Math.PI;
      const midAngle = (startAngle + endAngle) / 2;
      return TQPieWedgeData.make(index, value, absValue, percent, startAngle, midAngle, endAngle, false, value !== 0);
    });
  }),
});
