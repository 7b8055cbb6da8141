import type { FieldValue } from 'platform/engine-protocol/data';
import { formatDate } from 'qv/data/formatters/date-pattern';
import type { FieldFormat } from 'qv/data/formatters/field-format';
import { NO_VALUE, NumberFormatter2 } from 'qv/data/formatters/number-formatter';
import { PkFieldType } from 'qv/pelisk/pk-field-type';

const DATE_WITH_TIME = 'lll';
const MS_PER_SECOND = 1000;

/** A value as a list's column shows it. A date whose field has no pattern comes with its time of day. */
export function valueText(value: FieldValue | undefined, format: FieldFormat | null | undefined): string {
  if (format?.dataType === PkFieldType.DATE && !format.formatString && typeof value === 'number') {
    return formatDate(value * MS_PER_SECOND, DATE_WITH_TIME, format.timeZone ?? '');
  }
  return NumberFormatter2.format(value, format) || NO_VALUE;
}
