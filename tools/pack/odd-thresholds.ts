import type { Model } from 'engine/model/model';
import { decimalsOf } from 'platform/number-format';

const EXAMPLES = {
  PERCENT_DIFFERENCE: '[0, -0.05] for the target and 5% less',
  PERCENT: '[1, 0.95] for the target and 5% less',
  DIFFERENCE: '[0, -500] for the target and 500 less, in the unit of the measure',
};

const isAroundOne = (border: number) => Math.abs(border - 1) < 0.5;
const isNoRatio = (border: number) => border <= 0;
/** Values are hardly ever 100% below their target, or 500% above: this was not written as a fraction. */
const isWholePercentage = (border: number) => border < -1 || border >= 5;

/** Warns of borders that make sense only by another comparison method, and so would judge nearly all values alike. */
export function oddThresholds({ dataObjects }: Model): string[] {
  return [...dataObjects.values()].flatMap(({ id, description: { comparison }, measures }) => {
    const { thresholdValues: borders = [], comparisonMethod: method = 'PERCENT_DIFFERENCE' } = comparison ?? {};
    const isAmount = method === 'DIFFERENCE';
    const areDistances = comparison?.valueEvaluationMethod === 'MIDDLE_IS_GOOD';
    const decimals = decimalsOf(measures[0]?.definition.format);
    const isFinerThanShown = (border: number) => Number(border.toFixed(decimals)) !== border;
    const isOdd = isAmount
      ? borders.some(isFinerThanShown)
      : borders.some(isWholePercentage) ||
        borders.every(method === 'PERCENT' && !areDistances ? isNoRatio : isAroundOne);
    if (borders.length === 0 || !isOdd) return [];
    const distances = isAmount ? '[500, 250] for 500 and 250' : '[0.1, 0.05] for 10% and 5%';
    const example = areDistances ? `${distances} off the target, as the middle is good` : EXAMPLES[method];
    return `"${id}" has the "thresholdValues" [${borders.join(', ')}], which look like another method's; ${method} takes borders such as ${example}`;
  });
}
