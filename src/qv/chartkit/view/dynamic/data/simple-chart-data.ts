import { range } from 'es-toolkit';
import { Axis, type AxisId } from 'qv/chartkit/view/dynamic/axes/Axis';
import { BaseChartData } from 'qv/chartkit/view/dynamic/data/base-chart-data';
import type { Extrema } from 'qv/chartkit/view/dynamic/data/Extrema';
import type { ChartValue } from 'qv/chartkit/view/dynamic/data/IChartData';
import type { DataTable } from 'qv/collections/data-table';
import type { FormatProps } from 'qv/data/formatters/number-formatter';

export type ChartTable = Pick<DataTable<ChartValue>, 'numRowsData' | 'numColsData' | 'getDataAt' | 'getFormatAt'>;

/** Chart data over a table of numbers, without category labels. */
export class SimpleChartData extends BaseChartData<ChartTable> {
  static readonly SERIES_ORIENTATION_ROWS = 'ROWS';
  static readonly SERIES_ORIENTATION_COLUMNS = 'COLUMNS';

  /** Whether a series is a row or a column; in a scatter or bubble chart, a run of two or three. */
  seriesOrienation: 'ROWS' | 'COLUMNS' = SimpleChartData.SERIES_ORIENTATION_ROWS;

  protected readonly valueAxes = [Axis.Y] as const;

  constructor(table?: ChartTable) {
    super();
    this.data = table;
  }

  get seriesCount(): number {
    const [lines] = this.orient(this.data?.numRowsData ?? 0, this.data?.numColsData ?? 0);
    return Math.floor(lines / this.dimensions);
  }

  seriesLength(): number {
    return this.orient(this.data?.numRowsData ?? 0, this.data?.numColsData ?? 0)[1];
  }

  value(series: number, index: number, axis: AxisId = Axis.Y): ChartValue {
    if (!this.data) return null;
    return this.data.getDataAt(...this.orient(series * this.dimensions + this._getValueAxisIndex(axis), index));
  }

  values(series: number, first: number, last: number, axis: AxisId = Axis.Y): ChartValue[] | null {
    return this.data ? range(first, last + 1).map((index) => this.value(series, index, axis)) : null;
  }

  override seriesExtrema(series: number, axis: AxisId = Axis.Y, sign = 0): Extrema | null {
    return this.data ? super.seriesExtrema(series, axis, sign) : null;
  }

  categoryLabel(): string {
    return '';
  }

  /** Without a configuration there is no axis on which a value could be missing. */
  override isValidValue(series: number, index: number): boolean {
    return !this.configuration || super.isValidValue(series, index);
  }

  /** All series share the format of the first. */
  protected formatOf(_series: number, axis: AxisId): FormatProps | undefined {
    return this.data?.getFormatAt(...this.orient(this._getValueAxisIndex(axis), 0));
  }

  /** Turns (line of a series, place along it) into (row, column), and back. */
  private orient(first: number, second: number): [number, number] {
    return this.seriesOrienation === SimpleChartData.SERIES_ORIENTATION_ROWS ? [first, second] : [second, first];
  }
}
