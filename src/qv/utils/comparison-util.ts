import type { ComparisonRecord } from 'platform/engine-protocol/configuration';
import { type AlertLevel, AlertType } from 'qv/data/alert-type';
import { ComparisonMethod } from 'qv/data/comparison-method';
import { ValueEvaluationMethod } from 'qv/data/value-evaluation-method';

type Rules = ComparisonRecord | null | undefined;
type Figure = number | null | undefined;

const INCLUSIVE = '=';

/** How a value fares against its target. */
export interface Outcome {
  /** By comparison method; the percentages are fractions. One that doesn't exist is NaN, which is written as "-". */
  figures: Record<ComparisonMethod, number>;
  alert?: AlertLevel;
}

/** A ratio to a negative target falls as the value rises. Mirrored at the target, 110% of a loss counts as 90%. */
const mirrored = (ratio: number, target: number) => (target < 0 ? 2 - ratio : ratio);

/** The thresholds in the unit of the value, highest first. Around a middle, each one counts on both sides. */
function getCalculatedThresholdValues(comparison: Rules, _value: Figure, targetValue: Figure): number[] {
  const { comparisonMethod, valueEvaluationMethod, thresholdValues = [] } = comparison ?? {};
  const target = Number(targetValue);
  const isRatio = comparisonMethod === ComparisonMethod.PERCENT;
  const unit = usesFractions(comparison) ? Math.abs(target) : 1;
  return thresholdValues
    .flatMap((threshold) => {
      const distance = threshold * unit;
      if (valueEvaluationMethod === ValueEvaluationMethod.MIDDLE_IS_GOOD) return [target + distance, target - distance];
      return isRatio ? target * mirrored(threshold, target) : target + distance;
    })
    .sort((a, b) => b - a);
}

/** Whether all values are finite numbers. */
const _isComparable = (...values: Figure[]) => values.every(Number.isFinite);

/** Of the larger side. Sums that should be equal differ by less, in their last binary digits, even over 500,000 members. */
const NEGLIGIBLE_DIFFERENCE = 2e-11;

/** The percentages are fractions. A missing value is not a value of 0, and must not be judged as one. */
function figuresOf(value: Figure, target: Figure): Outcome['figures'] {
  const goal = target ?? Number.NaN;
  const given = value ?? Number.NaN;
  const isEqual = Math.abs(given - goal) <= NEGLIGIBLE_DIFFERENCE * Math.max(Math.abs(given), Math.abs(goal));
  const actual = isEqual ? goal : given;
  const difference = actual - goal;
  const divisor = goal || Number.NaN;
  return {
    DIFFERENCE: difference,
    PERCENT_DIFFERENCE: difference / Math.abs(divisor),
    PERCENT: actual / divisor,
  };
}

const usesFractions = (comparison: Rules) =>
  comparison?.comparisonMethod === ComparisonMethod.PERCENT ||
  comparison?.comparisonMethod === ComparisonMethod.PERCENT_DIFFERENCE;

/** The figure that thresholds apply to, which rises with the value whatever the sign of the target. */
function getComparisionValue(comparison: Rules, value: Figure, target: Figure): number {
  const { DIFFERENCE: difference, PERCENT_DIFFERENCE: relative, PERCENT: ratio } = figuresOf(value, target);
  if (!usesFractions(comparison)) return difference;
  const isRatio = comparison?.comparisonMethod === ComparisonMethod.PERCENT;
  // There is no percentage of 0, but beyond such a target a value is beyond every threshold.
  if (target === 0) return difference === 0 ? Number(isRatio) : difference * Number.POSITIVE_INFINITY;
  return isRatio ? mirrored(ratio, Number(target)) : relative;
}

/** How far that figure may be off a threshold and still lie on it: 0.95 of 1 is 5% less, but not in binary. */
function toleranceFor(comparison: Rules, value: number, target: number): number {
  const unit = (usesFractions(comparison) && Math.abs(target)) || 1;
  return (NEGLIGIBLE_DIFFERENCE * Math.max(Math.abs(value), Math.abs(target))) / unit;
}

/** Nothing when the comparison does not judge; neutral when it does but cannot. */
function getComparisonAlert(comparison: Rules, value: Figure, target: Figure): AlertLevel | undefined {
  const evaluation = comparison?.valueEvaluationMethod;
  if (!evaluation || evaluation === ValueEvaluationMethod.NEUTRAL) return undefined;
  const { comparisonMethod, thresholdValues = [], thresholdBoundaries = [] } = comparison;
  if (!_isComparable(value, target) || thresholdValues.length === 0) return AlertType.NEUTRAL;

  let figure = getComparisionValue(comparison, value, target);
  let thresholds = thresholdValues;
  if (evaluation === ValueEvaluationMethod.MIDDLE_IS_GOOD) {
    figure = Math.abs(comparisonMethod === ComparisonMethod.PERCENT ? figure - 1 : figure);
    thresholds = thresholds.map(Math.abs);
  }
  const tolerance = toleranceFor(comparison, Number(value), Number(target));
  const passes = (threshold: number, boundary?: string) =>
    boundary === INCLUSIVE ? figure >= threshold - tolerance : figure > threshold + tolerance;
  const highIsBad =
    evaluation === ValueEvaluationMethod.MIDDLE_IS_GOOD || evaluation === ValueEvaluationMethod.DOWN_IS_GOOD;

  if (passes(thresholds[0], thresholdBoundaries[0])) return highIsBad ? AlertType.BAD : AlertType.GOOD;
  if (passes(thresholds[thresholds.length - 1], thresholdBoundaries.at(-1))) return AlertType.FAIR;
  return highIsBad ? AlertType.GOOD : AlertType.BAD;
}

/** What every view shows of a comparison. */
function compare(comparison: Rules, value: Figure, target: Figure): Outcome {
  return { figures: figuresOf(value, target), alert: getComparisonAlert(comparison, value, target) };
}

/** The colour of the alert level, or nothing when there is none. */
function getAlertColor(
  comparison: Rules,
  value: Figure,
  target: Figure,
  asNumber?: true,
  greyscale?: boolean,
): number | undefined;
function getAlertColor(
  comparison: Rules,
  value: Figure,
  target: Figure,
  asNumber: false,
  greyscale?: boolean,
): string | undefined;
function getAlertColor(comparison: Rules, value: Figure, target: Figure, asNumber = true, greyscale = false) {
  const level = getComparisonAlert(comparison, value, target);
  return level && AlertType.getColor(level, asNumber, greyscale);
}

/** The arithmetic of judging a value against a target. */
export const ComparisonUtil = {
  compare,
  getComparisionValue,
  getCalculatedThresholdValues,
  getComparisonAlert,
  getAlertColor,
  _isComparable,
};
