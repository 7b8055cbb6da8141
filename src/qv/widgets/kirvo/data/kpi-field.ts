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

/** The one of the two percentages by which a comparison is judged. */
export function percentFieldOf(comparison?: ComparisonRecord): KpiField {
  return comparison?.comparisonMethod === ComparisonMethod.PERCENT ? KpiField.PERCENT : KpiField.PERCENT_VARIATION;
}
