import type { ComparisonRecord } from 'platform/engine-protocol/configuration';
import { type AlertLevel, AlertType } from 'qv/data/alert-type';
import { ComparisonMethod } from 'qv/data/comparison-method';
import { ValueEvaluationMethod } from 'qv/data/value-evaluation-method';

type Rules = ComparisonRecord | null | undefined;
type Figure = number | null | undefined;

const INCLUSIVE = '=';

/** Whether all values are finite numbers. */
function _isComparable(...values: unknown[]): boolean {
  return values.every(Number.isFinite);
}

/** The figure that thresholds apply to: a difference, a fraction of the target's size, or a ratio. */
function getComparisionValue(comparison: ComparisonRecord, value: Figure, target: Figure): number;
function getComparisionValue(comparison: Rules, value: Figure, target: Figure): number | undefined;
function getComparisionValue(comparison: Rules, value: Figure, target: Figure): number | undefined {
  if (!comparison) return undefined;
  // A missing value is not a value of 0, and must not be judged as one.
  const actual = value ?? Number.NaN;
  if (comparison.comparisonMethod === ComparisonMethod.PERCENT) return actual / (target || 1);
  const difference = actual - Number(target);
  const isRelative = comparison.comparisonMethod === ComparisonMethod.PERCENT_DIFFERENCE;
  return isRelative ? difference / Math.abs(target || 1) : difference;
}

/** The thresholds in the unit of the value, highest first. Around a middle, each one counts on both sides. */
function getCalculatedThresholdValues(comparison: Rules, _value: Figure, targetValue: Figure): number[] {
  const { comparisonMethod, valueEvaluationMethod, thresholdValues = [] } = comparison ?? {};
  const target = Number(targetValue);
  const isRatio = comparisonMethod === ComparisonMethod.PERCENT;
  const unit = isRatio || comparisonMethod === ComparisonMethod.PERCENT_DIFFERENCE ? Math.abs(target) : 1;
  return thresholdValues
    .flatMap((threshold) => {
      const distance = threshold * unit;
      if (valueEvaluationMethod === ValueEvaluationMethod.MIDDLE_IS_GOOD) return [target + distance, target - distance];
      return isRatio ? threshold * target : target + distance;
    })
    .sort((a, b) => b - a);
}

/** Nothing when the comparison does not judge; neutral when it does but cannot. */
function getComparisonAlert(comparison: Rules, value: Figure, target: Figure): AlertLevel | undefined {
  const evaluation = comparison?.valueEvaluationMethod;
  if (!evaluation || evaluation === ValueEvaluationMethod.NEUTRAL) return undefined;
  const { thresholdValues = [], thresholdBoundaries = [] } = comparison;
  let figure = getComparisionValue(comparison, value, target);
  if (!_isComparable(figure, target) || thresholdValues.length === 0) return AlertType.NEUTRAL;

  let thresholds = thresholdValues;
  if (evaluation === ValueEvaluationMethod.MIDDLE_IS_GOOD) {
    figure = Math.abs(comparison.comparisonMethod === ComparisonMethod.PERCENT ? figure - 1 : figure);
    thresholds = thresholds.map(Math.abs);
  }
  const passes = (threshold: number, boundary?: string) =>
    figure > threshold || (figure === threshold && boundary === INCLUSIVE);
  const highIsBad =
    evaluation === ValueEvaluationMethod.MIDDLE_IS_GOOD || evaluation === ValueEvaluationMethod.DOWN_IS_GOOD;

  if (passes(thresholds[0], thresholdBoundaries[0])) return highIsBad ? AlertType.BAD : AlertType.GOOD;
  if (passes(thresholds[thresholds.length - 1], thresholdBoundaries.at(-1))) return AlertType.FAIR;
  return highIsBad ? AlertType.GOOD : AlertType.BAD;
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
  getComparisionValue,
  getCalculatedThresholdValues,
  getComparisonAlert,
  getAlertColor,
  _isComparable,
};
