/*
 * Offers one set of names both as values and as a type, and registers the values under a dotted
 * name.
 */
import { register } from 'qv/utils/register';

/** Which way a comparison's figure should point. */
export const ValueEvaluationMethod = {
  UP_IS_GOOD: 'UP_IS_GOOD',
  MIDDLE_IS_GOOD: 'MIDDLE_IS_GOOD',
  DOWN_IS_GOOD: 'DOWN_IS_GOOD',
  NEUTRAL: 'NEUTRAL',
} as const;

export type ValueEvaluationMethod = (typeof ValueEvaluationMethod)[keyof typeof ValueEvaluationMethod];

register('qv.data.ValueEvaluationMethod', ValueEvaluationMethod);
