/** An axis of a micro chart. */
export class AxisConfiguration {
  /** The axis always includes zero. */
  declare zeroBased?: boolean;
}
