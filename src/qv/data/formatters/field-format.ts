/*
 * Reduces a field's definition to its display settings, and tells from a pattern whether values
 * show as percentages.
 */
import { pickBy } from 'es-toolkit';
import type { FieldDataType, FormatRecord } from 'platform/engine-protocol/data';
import { isPercentFormat } from 'platform/number-format';

/** The part of a field's definition that says how its values are written. Empty settings are left out. */
export class FieldFormat {
  /**
   * With `declare` no property is emitted, so a setting that was left out is absent rather than a
   * key holding undefined.
   */
  declare currencySymbol?: string;
  declare decimalSeparator?: string;
  declare thousandSeparator?: string;
  declare formatString?: string;
  declare dataType?: FieldDataType;
  declare timeZone?: string;

  constructor(definition: FormatRecord = {}) {
    const { currencySymbol, decimalSeparator, thousandSeparator, dataType, timeZone } = definition;
    // An empty `format` also falls through to `formatString`, which `??` would not allow.
    const formatString = definition.format || definition.formatString;
    const settings = { currencySymbol, decimalSeparator, thousandSeparator, formatString, dataType, timeZone };
    Object.assign(this, pickBy(settings, Boolean));
  }

  static isPercentage(format: { formatString?: string } | null | undefined): boolean {
    return isPercentFormat(format?.formatString);
  }
}
