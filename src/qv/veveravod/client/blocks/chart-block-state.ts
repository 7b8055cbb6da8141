import type { AxisId } from 'qv/chartkit/view/dynamic/axes/Axis';

/** The point that a chart block has selected. */
export class ChartBlockState {
  /** Always 0 in a pie. */
  declare seriesIndex?: number | null;
  /** In a pie, the wedge. */
  declare valueIndex?: number | null;
  /** The axis on which the value is read. */
  declare dimensionIndex?: AxisId | null;
}
