import { SpecifierType } from 'qv/data/settings/specifier-type';
import { ComparisonOperation } from 'qv/execution/comparison-operation';
import type { Specifier } from 'qv/ui/settingsViewClasses/specifier';
import { getString } from 'qv/utils/localization-string-handler';

/** The single choice among comparisons, given with the string keys of their titles. */
export function comparisonChoice(key: string, titleKeys: Partial<Record<ComparisonOperation, string>>): Specifier {
  const titles = Object.values(titleKeys).map((titleKey) => getString(titleKey));
  return { type: SpecifierType.TYPE_RADIO, key, titles, values: Object.keys(titleKeys) };
}

/** The conditions of a row that holds the upper end of a range. */
export function whileBetween(key: string): Specifier['conditions'] {
  return [{ type: ComparisonOperation.EQUALS, key, value: ComparisonOperation.BETWEEN }];
}

/** The two ends of a range, the smaller first, whichever way round they were typed. An open end keeps its side. */
export function inOrder<End extends number | string | Date | null | undefined>(first: End, second: End): [End, End] {
  return first != null && second != null && first > second ? [second, first] : [first, second];
}
