import { type ModelRecord, readPath } from 'qv/data/settings/model-path';
import { ComparisonOperation } from 'qv/execution/comparison-operation';
import { LogicalOperation } from 'qv/execution/logical-operation';

/** A comparison of the model's value at `key` with `value`, or an "and" or "or" of further conditions. */
export interface ConditionRecord {
  type: string;
  key?: string;
  value?: unknown;
  conditions?: Condition[];
}

/** Declared as a method, so that a screen's function may name the model type that it knows it has. */
interface ConditionFunction {
  test(model: ModelRecord): unknown;
}

export type Condition = ConditionRecord | ConditionFunction['test'];

/** Numbers, texts and dates all answer the ordering operators. */
type Ordered = number | string | Date;

const COMPARISONS: Record<string, ((actual: Ordered, expected: Ordered) => boolean) | undefined> = {
  [ComparisonOperation.EQUALS]: (actual, expected) => actual === expected,
  [ComparisonOperation.NOT_EQUALS]: (actual, expected) => actual !== expected,
  [ComparisonOperation.LESS_THAN]: (actual, expected) => actual < expected,
  [ComparisonOperation.LESS_THAN_OR_EQUAL_TO]: (actual, expected) => actual <= expected,
  [ComparisonOperation.GREATER_THAN]: (actual, expected) => actual > expected,
  [ComparisonOperation.GREATER_THAN_OR_EQUAL_TO]: (actual, expected) => actual >= expected,
};

/**
 * Whether a setting with these conditions is shown. Within "and" and "or", only an answer of exactly false or true
 * decides. `valueAt` is for a model that has its own way of reading a path.
 */
export function conditionsHold(
  conditions: readonly Condition[] | undefined,
  model: object,
  valueAt = (path: string): unknown => readPath(model, path) ?? null,
): boolean {
  function evaluate(condition: Condition): unknown {
    if (typeof condition === 'function') return condition(model as ModelRecord);
    const { type, key = '', value, conditions: members = [] } = condition;
    if (type === LogicalOperation.AND) return members.every((member) => evaluate(member) !== false);
    if (type === LogicalOperation.OR) return members.some((member) => evaluate(member) === true);
    const compare = COMPARISONS[type];
    if (!compare) throw new Error(`Invalid condition type: ${type}`);
    return compare(valueAt(key) as Ordered, value as Ordered);
  }
  return conditions?.every(evaluate) ?? true;
}
