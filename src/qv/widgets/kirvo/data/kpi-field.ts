import type { ComparisonRecord } from 'platform/engine-protocol/configuration';
import { ComparisonMethod } from 'qv/data/comparison-method';

/** The fields of an indicator, whose keys are periods, and of the member table, whose keys are names. */
export enum KpiField {
  KEY,
  BASE,
  TARGET,
  VARIATION,
  /** A fraction, like `PERCENT`. */
  PERCENT_VARIATION,
  PERCENT,
}

/** Whether a value is judged by its share of the target, rather than by how far it lies above or below. */
export const judgesShare = (comparison?: ComparisonRecord) => comparison?.comparisonMethod === ComparisonMethod.PERCENT;

/** The one of the two percentages by which a comparison is judged. */
export const percentFieldOf = (comparison?: ComparisonRecord): KpiField =>
  judgesShare(comparison) ? KpiField.PERCENT : KpiField.PERCENT_VARIATION;
