import type { ComparisonRecord } from 'platform/engine-protocol/configuration';
import type { Stretch } from 'qv/chartkit/view/comparison/oriented-view';
import type { ScaleRange } from 'qv/chartkit/view/dynamic/data/padded-extrema';
import { ValueEvaluationMethod } from 'qv/data/value-evaluation-method';

const { MIDDLE_IS_GOOD, DOWN_IS_GOOD } = ValueEvaluationMethod;
const INCLUSIVE = '=';
/** A blank's width. Labels that are closer read as one. */
const LABEL_GAP = 3;

/** An edge of a band. */
export interface ThresholdMark {
  readonly value: number;
  /** The ends of the bar have a label only where they are zero. */
  readonly isLabelled: boolean;
  /** Whether a label below a lying bar ends at the mark, rather than starts there. */
  readonly _labelAtBoundary: boolean;
}

interface Thresholds {
  readonly comparison?: ComparisonRecord | null;
  /** Highest first. */
  readonly thresholdValues: readonly number[];
  readonly targetValue?: number;
}

/** The edges of the bands from the low end of the scale to its high end; none without thresholds. */
export function thresholdMarks(data: Thresholds, { min, max }: ScaleRange): ThresholdMark[] {
  const { thresholdValues, targetValue = 0 } = data;
  if (thresholdValues.length === 0) return [];
  const { valueEvaluationMethod: method, thresholdBoundaries: given = [] } = data.comparison ?? {};
  const boundaries = method === MIDDLE_IS_GOOD ? [...given, ...given.toReversed()] : given;

  const marks = thresholdValues.toReversed().map((value, index): ThresholdMark => {
    const isInclusive = boundaries[index % boundaries.length] === INCLUSIVE;
    const aroundMiddle = isInclusive ? targetValue < value : targetValue > value;
    const endsAtMark = method === MIDDLE_IS_GOOD ? aroundMiddle : isInclusive !== (method === DOWN_IS_GOOD);
    return { value, isLabelled: true, _labelAtBoundary: endsAtMark };
  });
  const [highest] = thresholdValues;
  if (highest > min) marks.unshift({ value: min, isLabelled: min === 0, _labelAtBoundary: false });
  if (highest < max) marks.push({ value: max, isLabelled: max === 0, _labelAtBoundary: true });
  return marks;
}

/**
 * Which of the labels, given from the low end up, stay visible; null stands for a mark without a label. Of two that
 * touch the upper one gives way, unless the lower one marks the start of the bar or `keepUpper` is set.
 */
export function thinOutLabels(labels: readonly (Stretch | null)[], keepUpper: boolean): boolean[] {
  const visible = labels.map((label) => label !== null);
  for (const [index, label] of labels.entries()) {
    const lowerIndex = visible.slice(0, index).lastIndexOf(true);
    const lower = labels[lowerIndex];
    if (!label || !lower || lower.start + lower.length + LABEL_GAP < label.start) continue;
    visible[keepUpper || index === 1 ? lowerIndex : index] = false;
  }
  return visible;
}
