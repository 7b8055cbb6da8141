import type { FieldValue } from 'platform/engine-protocol/data';
import type { ConditionRecord } from 'platform/engine-protocol/state';
import type { Filter } from 'qv/data/filters/filter';
import { ComparisonOperation } from 'qv/execution/comparison-operation';
import { getString } from 'qv/utils/localization-string-handler';

/** One condition on one field. Filter sets are compared as JSON, so its fields are always written in one order. */
export type SubsetFilter = Filter & ConditionRecord;

const MAX_LIST_LENGTH = 100;

/** What a condition asks, in one line. */
export function summarize({ type, values }: SubsetFilter, isDate: boolean): string {
  const write = (value: FieldValue) => {
    if (value === null) return '';
    return isDate ? new Date(1000 * Number(value)).toLocaleDateString() : String(value);
  };
  const texts = values.map(write);
  const [first = ''] = texts;
  switch (type) {
    case ComparisonOperation.BETWEEN:
      return `${getString('Between')} [${first}...${texts.at(-1) ?? ''}]`;
    case ComparisonOperation.GREATER_THAN:
      return `${getString('Greater Than')} ${first}`;
    case ComparisonOperation.LESS_THAN:
      return `${getString('Less Than')} ${first}`;
    default:
      return texts.join(', ').slice(0, MAX_LIST_LENGTH);
  }
}
