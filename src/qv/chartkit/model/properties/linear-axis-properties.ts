import { NumericAxisProperties } from 'qv/chartkit/model/properties/numeric-axis-properties';

/** The settings of an axis with a linear scale, which is what every axis of a chart model has. */
export class LinearAxisProperties extends NumericAxisProperties {
  explicitMinorInterval = NaN;
}
