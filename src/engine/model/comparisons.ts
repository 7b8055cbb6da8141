import { type DataObject, targetDefinition } from 'engine/model/data-objects';
import type { ComparisonRecord, ComparisonTypeName } from 'platform/engine-protocol/configuration';
import type { FieldDefinition, ValueRange } from 'platform/engine-protocol/data';
import { separatorsOf } from 'platform/number-format';

const PERCENT_FORMAT = '0.0%';
/** The threshold editor's ends are rounded to a multiple of this. */
const EDITOR_STEP = 0.05;
const MIN_EDITOR_MARGIN = 0.1;

/** Without thresholds, a value within this fraction of its target is fair. */
const DEFAULT_TOLERANCE = 0.1;

/** A fixed target wins; with neither that nor a second measure, each period is compared with the one before. */
export function comparisonTypeOf({ description, measures }: DataObject): ComparisonTypeName {
  if (description.comparison?.targetValue !== undefined) return 'MEASURE_VS_TARGET_VALUE';
  return measures.length > 1 ? 'MEASURE_VS_TARGET_MEASURE' : 'MEMBER_VS_MEMBER';
}

/** The comparison of a data object, with every key that some view reads. */
export function comparisonRecord(object: DataObject): ComparisonRecord {
  const own = object.description.comparison;
  const comparisonType = comparisonTypeOf(object);
  const comparisonMethod = own?.comparisonMethod ?? 'PERCENT_DIFFERENCE';
  const thresholdValues = thresholdsOf(object);
  const base = object.measures[0].definition;
  const target = comparisonType === 'MEMBER_VS_MEMBER' ? base : targetDefinition(object);
  const valueEvaluationMethod = own?.valueEvaluationMethod ?? 'UP_IS_GOOD';
  // With "=", a value on a border belongs to the band above it. It shall belong to the better one.
  const boundary = valueEvaluationMethod === 'UP_IS_GOOD' ? '=' : '';
  return {
    thresholdBoundaries: thresholdValues.map(() => boundary),
    ...own,
    valueEvaluationMethod,
    id: object.id,
    type: comparisonType,
    comparisonType,
    comparisonMethod,
    selectedValueType: comparisonMethod,
    thresholdValues,
    base: { id: base.id, title: base.name },
    target: { id: target.id, title: target.name },
    measureId: base.id,
    targetMeasureId: target.id,
  };
}

function thresholdsOf({ description: { comparison } }: DataObject): number[] {
  const own = comparison?.thresholdValues;
  if (own) return own.toSorted((a, b) => b - a);
  if (comparison?.comparisonMethod === 'DIFFERENCE') return [0];
  const onTarget = comparison?.comparisonMethod === 'PERCENT' ? 1 : 0;
  switch (comparison?.valueEvaluationMethod) {
    case 'MIDDLE_IS_GOOD':
      return [DEFAULT_TOLERANCE, DEFAULT_TOLERANCE / 2];
    case 'DOWN_IS_GOOD':
      return [onTarget + DEFAULT_TOLERANCE, onTarget];
    default:
      return [onTarget, onTarget - DEFAULT_TOLERANCE];
  }
}

/** What the threshold editor offers. It encloses the thresholds, or merely opening the editor would move them. */
export function thresholdRange(object: DataObject): ValueRange {
  const own = object.description.comparison;
  const thresholds = thresholdsOf(object);
  const high = thresholds.at(0) ?? 0;
  const low = thresholds.at(-1) ?? 0;
  const margin = Math.max(high - low, MIN_EDITOR_MARGIN);
  const snap = (value: number) => Number((Math.round(value / EDITOR_STEP) * EDITOR_STEP).toFixed(2));
  // These thresholds are distances from the target, which cannot be negative.
  const floor = own?.valueEvaluationMethod === 'MIDDLE_IS_GOOD' ? 0 : snap(low - margin);
  return {
    min: Math.min(own?.minThresholdValue ?? floor, low),
    max: Math.max(own?.maxThresholdValue ?? snap(high + margin), high),
  };
}

/**
 * The five value fields of an indicator: base, target, variation, percent variation and percent. The board charts
 * exactly those whose ids read as numbers, and only once where two neighbours share an id.
 */
export function indicatorDefinitions(object: DataObject, position: number): FieldDefinition[] {
  const measure = object.measures[0].definition;
  const base = { ...measure, id: String(2 * position + 1) };
  const target = { ...targetDefinition(object), id: String(2 * position + 2) };
  const fraction = { ...separatorsOf(measure), dataType: 'NUMBER', format: PERCENT_FORMAT } as const;
  return [
    base,
    comparisonTypeOf(object) === 'MEMBER_VS_MEMBER' ? base : target,
    { ...measure, id: `${object.id}.variation`, name: 'Variation' },
    { ...fraction, id: `${object.id}.percentVariation`, name: '% Variation' },
    { ...fraction, id: `${object.id}.percent`, name: '%' },
  ];
}
