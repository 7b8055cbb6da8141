/*
 * Turns a plain comparison record into an object that works out its own title from the measures it
 * compares.
 */
import type { ComparisonRecord } from 'platform/engine-protocol/configuration';
import { ComparisonType } from 'qv/data/comparison-type';
import { getString } from 'qv/utils/localization-string-handler';

/** A comparison's settings, with the title that they imply. */
export class Comparison implements ComparisonRecord {
  declare id: ComparisonRecord['id'];
  declare comparisonType: ComparisonRecord['comparisonType'];
  declare comparisonMethod: ComparisonRecord['comparisonMethod'];
  declare valueEvaluationMethod: ComparisonRecord['valueEvaluationMethod'];
  declare base: ComparisonRecord['base'];
  declare target: ComparisonRecord['target'];
  /**
   * Set before the constructor body runs, so a record's own thresholds replace these empty lists.
   */
  thresholdValues: number[] = [];
  thresholdBoundaries: string[] = [];

  constructor(record: ComparisonRecord & { title?: string } = {}) {
    // `title` has a getter but no setter, so assigning it would throw; it is taken out first.
    const { title: _derived, ...settings } = record;
    Object.assign(this, settings);
  }

  get title(): string {
    const base = this.base?.title ?? '';
    const hasTargetMeasure = this.comparisonType === ComparisonType.MEASURE_VS_TARGET_MEASURE;
    // Other comparison types show the base title alone, or an empty text without one.
    return hasTargetMeasure ? getString('Comparison Title', base, this.target?.title ?? '') : base;
  }
}
