import type { DataObjectDescription } from 'engine/format/description';
import type { Field, Fields } from 'engine/model/fields';
import { targetLabel } from 'engine/table/labels';
import { isQuantity } from 'engine/table/table';
import type { FieldDefinition } from 'platform/engine-protocol/data';

/** How a data object's values are laid out in its record. */
export type Shape =
  /** One single-valued field per measure. */
  | 'values'
  /** A value and its target. */
  | 'comparison'
  /** Labels, then one field per series. */
  | 'series'
  /** Labels and one field of values. */
  | 'parts'
  /** Parts, then the label and the value of a target. */
  | 'partsAndTarget'
  /** A child record per series, with labels and two or three coordinates. */
  | 'points'
  /** Six fields by period, for the board's selected member. */
  | 'indicator';

/** A block, column or indicator with its names resolved. */
export interface DataObject {
  id: string;
  title: string;
  description: DataObjectDescription;
  shape: Shape;
  /** What makes the rows, then what makes the series. Without one, the measures are the rows. */
  dimensions: Field[];
  measures: Field[];
  /** The views address rows by position, so every node has a row for every member. */
  fixedRows: boolean;
}

/** Where a data object is used, as far as that changes its record. */
export type Placement = 'gridColumn' | 'listColumn' | 'elsewhere';

export const isPie = ({ chartType }: DataObjectDescription) => chartType === 'PIE_CHART' || chartType === 'PIE_COMPARE';

/** Resolves a data object's fields, and checks that they suit its type. */
export function resolveDataObject(
  description: DataObjectDescription,
  fields: Fields,
  placement: Placement,
): DataObject {
  const { id, type } = description;
  const measures = (description.measures ?? [id]).map((measure) => fields.get(measure));
  const object: DataObject = {
    id,
    title: description.title ?? measures.at(0)?.definition.name ?? '',
    description,
    shape: shapeOf(description, placement),
    dimensions: description.dimensions.map((dimension) => fields.dimension(dimension)),
    measures,
    fixedRows: isPie(description) || (type === 'DATA_BARS' && placement === 'gridColumn'),
  };
  checkCounts(object);

  const showsText = type === 'HAMBURGER' || type === 'SINGLE_VALUE' || type === 'TEXT';
  const undrawable = showsText ? undefined : measures.find(({ definition }) => !isQuantity(definition.dataType));
  if (undrawable)
    throw new Error(
      `"${undrawable.id}" is not a number by its "dataType", so it cannot be drawn; write "NUMBER" or "CURRENCY" there`,
    );
  if (description.order && object.fixedRows) throw new Error('pies and grid bars keep one order for all nodes');
  if (type === 'SINGLE_VALUE' && placement !== 'elsewhere' && id !== measures[0].id) {
    throw new Error(`a single value in a column has the id of its field, "${measures[0].id}"`);
  }
  return object;
}

function shapeOf({ type, chartType }: DataObjectDescription, placement: Placement): Shape {
  if (type === 'COMPARISON') return 'comparison';
  if (type === 'COMPARE_CHART') return 'indicator';
  if (type === 'DATA_BARS' || type === 'BAR') return placement === 'listColumn' ? 'values' : 'parts';
  if (type !== 'CHART') return 'values';
  if (!chartType) throw new Error('a chart needs a "chartType"');
  if (chartType === 'SCATTER_CHART' || chartType === 'BUBBLE_CHART') return 'points';
  if (chartType === 'PIE_COMPARE') return 'partsAndTarget';
  return chartType === 'PIE_CHART' || chartType === 'WATERFALL_CHART' ? 'parts' : 'series';
}

type Count = [least: number, most: number];
const ANY = Number.POSITIVE_INFINITY;

function allowedCounts({ shape, description, dimensions }: DataObject): { dimensions: Count; measures: Count } {
  const grouped = dimensions.length > 0;
  const fixedTarget = description.comparison?.targetValue !== undefined;
  const coordinates = description.chartType === 'BUBBLE_CHART' ? 3 : 2;
  switch (shape) {
    case 'values':
      return { dimensions: [0, 0], measures: [1, description.type === 'HAMBURGER' ? ANY : 1] };
    case 'comparison':
      return { dimensions: [0, 0], measures: fixedTarget ? [1, 1] : [2, 2] };
    case 'indicator':
      return { dimensions: [0, 0], measures: [1, fixedTarget ? 1 : 2] };
    case 'series':
      return { dimensions: [0, 2], measures: [1, dimensions.length === 2 ? 1 : ANY] };
    case 'parts':
      return { dimensions: [0, 1], measures: [1, grouped ? 1 : ANY] };
    case 'partsAndTarget':
      return { dimensions: [0, 1], measures: [2, grouped ? 2 : ANY] };
    case 'points':
      return { dimensions: [1, 2], measures: [coordinates, coordinates] };
  }
}

function checkCounts(object: DataObject): void {
  const allowed = allowedCounts(object);
  for (const key of ['dimensions', 'measures'] as const) {
    const [least, most] = allowed[key];
    const { length } = object[key];
    if (length >= least && length <= most) continue;
    const wanted = least === most ? `${least}` : most === ANY ? `at least ${least}` : `${least} to ${most}`;
    const entries = length === 1 ? '1 entry' : `${length} entries`;
    const alternative = key === 'measures' ? targetHint(object) : '';
    throw new Error(`"${key}" has ${entries}, where it takes ${wanted}${alternative}`);
  }
}

function targetHint({ shape, description }: DataObject): string {
  if (shape !== 'comparison' && shape !== 'indicator') return '';
  if (description.comparison?.targetValue !== undefined) return ' beside "comparison.targetValue"';
  return shape === 'comparison' ? ', or 1 and "comparison.targetValue"' : '';
}

/** Whether a series can be drawn on the secondary value axis, as lines and areas can. */
export function fitsSecondaryAxis({ chartType }: DataObjectDescription, series: number): boolean {
  const isCombo = chartType === 'COMBO_CHART' || chartType === 'BAR_LINE_CHART';
  return isCombo ? series > 0 : chartType === 'LINE_CHART' || chartType === 'AREA_CHART';
}

/** The measures that are drawn as series or parts: all but a target. */
export function plottedMeasures({ shape, measures }: DataObject): Field[] {
  return shape === 'partsAndTarget' ? measures.slice(0, -1) : measures;
}

/** The field of a comparison's target: its second measure, or a fixed value in the format of its first. */
export function targetDefinition({ id, measures }: DataObject): FieldDefinition {
  return measures.at(1)?.definition ?? { ...measures[0].definition, id: `${id}.target`, name: targetLabel() };
}
