import type { FieldValue } from 'platform/engine-protocol/data';
import type { ConditionRecord } from 'platform/engine-protocol/state';
import { isGrouped, MOST_DECIMALS } from 'platform/number-format';
import type { Filter } from 'qv/data/filters/filter';
import { FieldFormat } from 'qv/data/formatters/field-format';
import { ComparisonOperation } from 'qv/execution/comparison-operation';
import { PkFieldType } from 'qv/pelisk/pk-field-type';
import { getString } from 'qv/utils/localization-string-handler';

/**
 * One condition on one field. Its values are in the field's own unit: 0.3 for what a column shows, and the user types, as
 * 30%. Filter sets are compared as JSON, so its fields are always written in one order.
 */
export type SubsetFilter = Filter & ConditionRecord;

type Format = FieldFormat | null | undefined;

const MAX_LIST_LENGTH = 100;
const PERCENT = 100;
/** A double holds no more, and further digits are those of the multiplication. */
const EXACT_DIGITS = 15;

const scale = (value: number, factor: number) => Number((value * factor).toPrecision(EXACT_DIGITS));

/** A number of a condition as its column shows it. */
export function toShownNumber(value: number, format: Format): number {
  return FieldFormat.isPercentage(format) ? scale(value, PERCENT) : value;
}

/** What a condition holds for a number that the user has typed. */
export function fromShownNumber(shown: number, format: Format): number {
  return FieldFormat.isPercentage(format) ? scale(shown, 1 / PERCENT) : shown;
}

/** A value of a condition: a number with all its digits, and with the separators of its column. */
export function writeValue(value: FieldValue, format: Format): string {
  if (value === null) return '';
  if (format?.dataType === PkFieldType.DATE) return new Date(1000 * Number(value)).toLocaleDateString();
  if (typeof value !== 'number') return String(value);
  const { formatString, thousandSeparator = ',', decimalSeparator = '.' } = format ?? {};
  const digits = toShownNumber(value, format)
    .toLocaleString('en', { maximumFractionDigits: MOST_DECIMALS, useGrouping: isGrouped(formatString) })
    .replace(/[,.]/g, (mark) => (mark === ',' ? thousandSeparator : decimalSeparator));
  return FieldFormat.isPercentage(format) ? `${digits}%` : digits;
}

/** What a condition asks, in one line. */
export function summarize({ type, values }: SubsetFilter, format: Format): string {
  const texts = values.map((value) => writeValue(value, format));
  const [first = '', second = ''] = texts;
  switch (type) {
    case ComparisonOperation.BETWEEN:
      return `${getString('Between')} [${first}...${second}]`;
    case ComparisonOperation.GREATER_THAN:
      return `${getString('Greater Than')} ${first}`;
    case ComparisonOperation.LESS_THAN:
      return `${getString('Less Than')} ${first}`;
    default:
      return texts.join(', ').slice(0, MAX_LIST_LENGTH);
  }
}
