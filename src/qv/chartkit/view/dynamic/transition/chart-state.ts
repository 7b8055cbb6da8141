import type { Axis } from 'qv/chartkit/view/dynamic/axes/Axis';
import type { IChartData } from 'qv/chartkit/view/dynamic/data/IChartData';
import type { ChartType } from 'qv/chartkit/view/dynamic/definition/ChartType';
import type { SeriesType } from 'qv/chartkit/view/dynamic/definition/SeriesType';

/** A chart at rest: all that is needed to work out where its shapes lie. */
export interface ChartState {
  readonly data: IChartData;
  readonly chartType: ChartType | undefined;
  readonly seriesTypes: readonly SeriesType[];
  /** The series that are drawn on `zAxis`. */
  readonly secondarySeries: readonly number[];
  readonly xAxis: Axis;
  readonly yAxis: Axis;
  readonly zAxis: Axis;
}

/** A moment on the way from one state to another. At rest, `from` is `to`. */
export interface Morph {
  readonly from: ChartState;
  readonly to: ChartState;
  readonly progress: number;
}

export const mix = (from: number, to: number, progress: number): number => from * (1 - progress) + to * progress;

/** A measure of the two states, as it stands at the moment. */
export function blend({ from, to, progress }: Morph, measure: (state: ChartState) => number): number {
  return from === to ? measure(to) : mix(measure(from), measure(to), progress);
}

export function valueAxisOf(state: ChartState, series: number): Axis {
  return state.secondarySeries.includes(series) ? state.zAxis : state.yAxis;
}
