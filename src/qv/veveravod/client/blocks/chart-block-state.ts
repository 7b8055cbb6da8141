import type { FieldValue } from 'platform/engine-protocol/data';
import type { AxisId } from 'qv/chartkit/view/dynamic/axes/Axis';

/** The point that a chart block has selected. */
export class ChartBlockState {
  /** Always 0 in a pie. */
  declare seriesIndex?: number | null;
  /** In a pie, the wedge. */
  declare valueIndex?: number | null;
  /** The label at the index, by which the point is found at other nodes; null for a waterfall's total. */
  declare category?: FieldValue;
  /** The axis on which the value is read. */
  declare dimensionIndex?: AxisId | null;
}
