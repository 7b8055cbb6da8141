import { partition, range } from 'es-toolkit';
import { Axis, type AxisId } from 'qv/chartkit/view/dynamic/axes/Axis';
import { Extrema } from 'qv/chartkit/view/dynamic/data/Extrema';
import { extremaOf, isNegligible, unionOf } from 'qv/chartkit/view/dynamic/data/extrema-math';
import type { IChartData } from 'qv/chartkit/view/dynamic/data/IChartData';
import { readSeries } from 'qv/chartkit/view/dynamic/data/read-values';
import { ChartType } from 'qv/chartkit/view/dynamic/definition/ChartType';
import { dimensionsOf, secondarySeriesOf, totalColumnsOf } from 'qv/chartkit/view/dynamic/definition/chart-traits';

/** The room around scatter points and bubbles, as a share of their range. */
const POINT_MARGIN = 0.1;
/** What is left of the shortest column once the axis leaves zero, as a share of the range. */
const COLUMN_STUB = 0.05;

const withZero = ({ min, max }: Extrema) => new Extrema(Math.min(min, 0), Math.max(max, 0));

/** Gives a range without extent one that still holds its value. */
function widen(extrema: Extrema): Extrema {
  if (!isNegligible(extrema)) return extrema;
  const { min, max } = extrema;
  return min < 0 ? new Extrema(2 * min, 0) : new Extrema(min, 2 * max || 1);
}

/** The margin ends at zero. Beyond it, the axis would show amounts that no point can have. */
function pad({ min, max }: Extrema, reachZero: boolean): Extrema {
  const margin = POINT_MARGIN * (max - min);
  const inner = new Extrema(reachZero && min > 0 ? 0 : min - margin, reachZero && max < 0 ? 0 : max + margin);
  return new Extrema(min < 0 ? inner.min : Math.max(inner.min, 0), max > 0 ? inner.max : Math.min(inner.max, 0));
}

/** Moves the end that is nearer to zero a little towards it. */
function withStub({ min, max }: Extrema): Extrema {
  const stub = COLUMN_STUB * (max - min);
  return new Extrema(min > 0 ? Math.max(min - stub, 0) : min, max < 0 ? Math.min(max + stub, 0) : max);
}

function categoryExtrema(data: IChartData, chartType: ChartType | undefined): Extrema {
  // A waterfall with a total has one more slot.
  return totalColumnsOf(chartType, data) > 0
    ? widen(new Extrema(0, data.seriesLength(0)))
    : new Extrema(0, data.maxSeriesLength - 1);
}

function valueExtrema(
  data: IChartData,
  chartType: ChartType | undefined,
  adjusted: boolean,
  primary: boolean,
  secondarySeries: number[],
): Extrema {
  const side = () =>
    secondarySeries.length > 0
      ? AxisExtrema.getPrimaryAndSecondaryAxisExtrema(data, secondarySeries)[primary ? 'primary' : 'secondary']
      : data.axisExtrema(Axis.Y);
  const forColumns = () => (adjusted ? withStub(side()) : withZero(side()));
  const forLines = () => (adjusted ? withZero(side()) : side());

  switch (chartType) {
    case ChartType.Column:
      return forColumns();
    case ChartType.Combo:
      return primary ? forColumns() : forLines();
    case ChartType.Line:
    case ChartType.Area:
      return forLines();
    case ChartType.StackedColumn:
      return withZero(data.stackedAxisExtrema(Axis.Y));
    case ChartType.Waterfall:
      return withZero(data.seriesSubtotalExtrema(0, Axis.Y));
    case ChartType.DataBar:
      return withZero(data.explicitAxisExtrema(Axis.Y) ?? side());
    default:
      return side();
  }
}

/** Decides the range over which each axis of a chart is defined. */
export const AxisExtrema = {
  /** With `adjustedRange`, an axis of columns leaves zero, and one of lines or points takes it in. */
  getExtrema(
    data: IChartData,
    chartType: ChartType | undefined,
    { dimension }: Pick<Axis, 'dimension'>,
    adjustedRange: boolean,
    primary = true,
    secondaryAxisSeriesIndices?: readonly number[],
  ): Extrema {
    const hasBubbles = chartType === ChartType.Bubble;
    if (dimension === Axis.Z) return hasBubbles ? widen(data.axisExtrema(Axis.Z, 1)) : new Extrema(0, 1);
    if (dimensionsOf(chartType) > 1) {
      const points = hasBubbles
        ? AxisExtrema.axisExtremaForPositiveZValues(data, dimension)
        : data.axisExtrema(dimension);
      return pad(widen(points), adjustedRange);
    }
    if (dimension === Axis.X) return categoryExtrema(data, chartType);
    const secondarySeries = secondarySeriesOf(chartType, secondaryAxisSeriesIndices);
    return widen(valueExtrema(data, chartType, adjustedRange, primary, secondarySeries));
  },

  /** A side without series gets the range 0 to 1. */
  getPrimaryAndSecondaryAxisExtrema(
    data: IChartData,
    secondaryAxisSeriesIndices: readonly number[] = [],
  ): { primary: Extrema; secondary: Extrema } {
    const [secondary, primary] = partition(range(data.seriesCount), (series) =>
      secondaryAxisSeriesIndices.includes(series),
    ).map((side) =>
      unionOf(
        side.map((series) => data.seriesExtrema(series, Axis.Y)),
        new Extrema(0, 1),
      ),
    );
    return { primary, secondary };
  },

  /** The range on the X or Y axis of the bubbles that are large enough to be seen. */
  axisExtremaForPositiveZValues(data: IChartData, axis: AxisId): Extrema {
    if (axis === Axis.Z || !data.isValidAxis(axis) || !data.isValidAxis(Axis.Z)) return new Extrema();
    const ranges = range(data.seriesCount).map((series) => {
      const sizes = readSeries(data, series, Axis.Z);
      return extremaOf(readSeries(data, series, axis).filter((_, index) => sizes[index] > 0));
    });
    return unionOf(ranges, new Extrema(0, 1));
  },
};
