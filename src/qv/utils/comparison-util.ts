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
  /** Nothing when the comparison does not judge; neutral when it does but cannot. */
  alert?: AlertLevel;
}

/** A ratio to a negative target falls as the value rises. Mirrored at the target, 110% of a loss counts as 90%. */
const mirrored = (ratio: number, target: number) => (target < 0 ? 2 - ratio : ratio);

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
      return isRatio ? target * mirrored(threshold, target) : target + distance;
    })
    .sort((a, b) => b - a);
}

/** The figure that thresholds apply to, which rises with the value whatever the sign of the target. */
function judgedFigure(method: ComparisonMethod | undefined, figures: Outcome['figures'], target: number): number {
  const { DIFFERENCE: difference, PERCENT_DIFFERENCE: relative, PERCENT: ratio } = figures;
  const isRatio = method === ComparisonMethod.PERCENT;
  if (!isRatio && method !== ComparisonMethod.PERCENT_DIFFERENCE) return difference;
  // There is no percentage of 0, but beyond such a target a value is beyond every threshold.
  if (target === 0) return difference === 0 ? Number(isRatio) : difference * Number.POSITIVE_INFINITY;
  return isRatio ? mirrored(ratio, target) : relative;
}

function judge(rules: Rules, figures: Outcome['figures'], target: number): AlertLevel | undefined {
  const evaluation = rules?.valueEvaluationMethod;
  if (!evaluation || evaluation === ValueEvaluationMethod.NEUTRAL) return undefined;
  const { comparisonMethod, thresholdValues = [], thresholdBoundaries = [] } = rules;
  if (!Number.isFinite(figures.DIFFERENCE) || thresholdValues.length === 0) return AlertType.NEUTRAL;

  let figure = judgedFigure(comparisonMethod, figures, target);
  let thresholds = thresholdValues;
  if (evaluation === ValueEvaluationMethod.MIDDLE_IS_GOOD) {
    figure = Math.abs(comparisonMethod === ComparisonMethod.PERCENT ? figure - 1 : figure);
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

/** What every view shows of a comparison. */
function compare(rules: Rules, value: Figure, target: Figure): Outcome {
  // A missing value is not a value of 0, and must not be judged as one.
  const [actual, goal] = [value ?? Number.NaN, target ?? Number.NaN];
  const difference = actual - goal;
  const divisor = goal || Number.NaN;
  const figures = {
    DIFFERENCE: difference,
    PERCENT_DIFFERENCE: difference / Math.abs(divisor),
    PERCENT: actual / divisor,
  };
  return { figures, alert: judge(rules, figures, goal) };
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
  const { alert: level } = compare(comparison, value, target);
  return level && AlertType.getColor(level, asNumber, greyscale);
}

/** The arithmetic of judging a value against a target. */
export const ComparisonUtil = {
  compare,
  getCalculatedThresholdValues,
  getComparisonAlert: (rules: Rules, value: Figure, target: Figure) => compare(rules, value, target).alert,
  getAlertColor,
};
