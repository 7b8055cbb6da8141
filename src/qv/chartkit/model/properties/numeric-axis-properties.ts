import { AxisProperties, TICK_SELECTOR } from 'qv/chartkit/model/properties/axis-properties';
import { AxisPropertiesEvents } from 'qv/chartkit/view/events/axis-properties-events';
import type { Optional } from 'qv/utils/optional';

/** The settings of an axis over a range of numbers. A limit of NaN is left to the data. */
export class NumericAxisProperties extends AxisProperties {
  isBaselineClampedAtZero = false;
  isMagnitudeIndicatorLabelVisible = false;
  isAutoAdjust = false;
  explicitInterval = NaN;

  private min = NaN;
  private max = NaN;

  get explicitMin(): number {
    return this.min;
  }

  set explicitMin(value: Optional<number>) {
    if (value == null) return;
    this.min = value;
    this.trigger(AxisPropertiesEvents.DATA_UPDATED);
  }

  get explicitMax(): number {
    return this.max;
  }

  set explicitMax(value: Optional<number>) {
    if (value == null) return;
    this.max = value;
    this.trigger(AxisPropertiesEvents.DATA_UPDATED);
  }

  /** In pixels; null while there is no style sheet to ask. */
  get tickLineWidth(): number | null {
    if (!this.styleManager || !this.selector) return null;
    const width = Number.parseInt(this.readStyle(TICK_SELECTOR, 'width') ?? '', 10);
    return Number.isNaN(width) ? 1 : width;
  }
}
