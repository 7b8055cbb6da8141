// Turns what an author wrote once into the many keys that the views read.
import type { DataObjectDescription } from 'engine/format/description';
import { comparisonRecord, comparisonTypeOf, indicatorDefinitions } from 'engine/model/comparisons';
import {
  type DataObject,
  fitsSecondaryAxis,
  isPie,
  plottedMeasures,
  targetDefinition,
} from 'engine/model/data-objects';
import { addsUp, type Field, labelDefinition, MEASURE_NAMES, measureValues } from 'engine/model/fields';
import { BOARD_TABLE_ID, type Model } from 'engine/model/model';
import { labelOf } from 'engine/table/labels';
import { isQuantity } from 'engine/table/table';
import type { Slice } from 'engine/tree/cube';
import { ROOT } from 'engine/tree/tree';
import { omit, range, uniqBy } from 'es-toolkit';
import type {
  AxisRecord,
  ConfigurationRecord,
  DataObjectRecord,
  RowFieldRecord,
} from 'platform/engine-protocol/configuration';
import type { FieldDefinition } from 'platform/engine-protocol/data';
import type { DocumentRecord } from 'platform/engine-protocol/document';

/** How many nodes of a level are looked at to estimate a column's width. */
const WIDTH_SAMPLE_SIZE = 200;
const WIDTH_QUANTILE = 0.8;
/** A longer text is cut short in its cell, or a column of notes would fill several screens. */
const MOST_CHARACTERS = 40;
/** Characters that are as wide as two digits. */
const WIDE_CHARACTERS =
  /[\p{Script=Han}\p{Script=Hangul}\p{Script=Hiragana}\p{Script=Katakana}\u3000-\u303f\uff01-\uff60]/gu;

/** The document record. `whole` is the unfiltered slice, from which series titles and column widths come. */
export function documentRecord(model: Model, whole: Slice): DocumentRecord {
  const { title, viewType, refreshType, parameters, expirationTime, expirationUnit, creator, summary } =
    model.description;
  const record: DocumentRecord = {
    title,
    viewType,
    refreshType,
    parameters: parameters.length > 0 ? parameters : undefined,
    expirationTime,
    expirationUnit,
    dateCreated: model.dateCreated,
    dateUpdated: model.dateUpdated,
    creator,
    summary,
    metadata: { configuration: configuration(model, whole), dataSources: [{ fields: fieldDefinitions(model) }] },
  };
  // As JSON, so that what is absent has no key and nothing is shared with the model.
  return JSON.parse(JSON.stringify(record));
}

function configuration(model: Model, whole: Slice): ConfigurationRecord {
  const { description, board, levels } = model;
  // A board finds the configuration of tile i at position i.
  const tiles = board ? model.dashboard.items.map(({ id }) => model.dataObject(id)) : [];
  const dataObjects = [...new Set([...tiles, ...model.dataObjects.values()])].map((o) => dataObjectRecord(o, whole));
  if (board) dataObjects.push({ id: BOARD_TABLE_ID, type: 'HAMBURGER', title: board.members.definition.name });
  return {
    type: description.viewType,
    hierarchy: levels.map(({ id, definition }) => ({ id, name: definition.name })),
    dataObjects,
    columnDataObjects: description.columns && model.columns.map(({ id }) => ({ id })),
    roven: model.dashboard,
    filterDimension: board && levels.length > 0 ? { id: levels[0].id } : undefined,
    showAll: description.showAll,
    showSummary: model.summaryDashboards && true,
    summaryRovens: model.summaryDashboards,
    headerHeight: description.headerHeight,
  };
}

/** The author's fields, then those that only the engine's records have. */
function fieldDefinitions({ fields, dataObjects, board }: Model): FieldDefinition[] {
  const objects = [...dataObjects.values()];
  const dimensions = [...objects.flatMap((o) => o.dimensions), ...(board ? [board.members, board.periods] : [])];
  const definitions = [
    ...fields.all.map(({ definition }) => definition),
    ...dimensions.map(labelDefinition),
    ...objects.filter((object) => comparisonTypeOf(object) === 'MEASURE_VS_TARGET_VALUE').map(targetDefinition),
    ...(board?.indicators.flatMap(indicatorDefinitions) ?? []),
    MEASURE_NAMES,
    measureValues(fields.all.find(({ definition }) => isQuantity(definition.dataType))),
  ];
  return uniqBy(definitions, ({ id }) => id);
}

function dataObjectRecord(object: DataObject, whole: Slice): DataObjectRecord {
  const { description, title } = object;
  const { link, indicators, periodLength } = description;
  return {
    ...omit(description, ['dimensions', 'measures', 'order']),
    title,
    link: link ? { type: 'VALUE', value: link } : undefined,
    displayPeriods: periodLength ? true : undefined,
    periodOffset: periodLength ? (description.periodOffset ?? 0) : undefined,
    indicators: indicators?.map((indicator) => ({
      type: 'TREND_ICON',
      calculationOriginIndex: 0,
      comparisonMethod: 'PERCENT_DIFFERENCE',
      valueEvaluationMethod: 'UP_IS_GOOD',
      ...indicator,
    })),
    ...keysOfType(object, whole),
  };
}

function keysOfType(object: DataObject, whole: Slice): Partial<DataObjectRecord> {
  const { description, measures } = object;
  const style = description.style ?? 'STANDARD';
  switch (description.type) {
    case 'CHART':
      return chartKeys(object, whole);
    case 'COMPARISON':
      return { comparison: comparisonRecord(object) };
    case 'COMPARE_CHART':
      // The board names an indicator without a title after both of its sides.
      return { title: description.title, comparison: comparisonRecord(object) };
    case 'HAMBURGER':
      return { style, fields: measures.map((m) => ({ ...m.definition, charCount80: usualLength(m, whole) })) };
    case 'DATA_BARS':
    case 'BAR':
      return { style, fields: barFields(object, whole), ...categoryAxes(object) };
    default:
      return {
        valueLabel: description.valueLabel ?? '',
        displayUnits: Boolean(description.unitsLabel),
        charCount80: usualLength(measures[0], whole),
      };
  }
}

/** The palette whose first colours are easiest to tell apart, in either skin. */
const DEFAULT_PALETTE_ID = '3';
/** Colours start again after this many, since the views give the last one to every index beyond a palette. */
const PALETTE_SIZE = 10;

function chartKeys(object: DataObject, whole: Slice): Partial<DataObjectRecord> {
  const { description } = object;
  const series = seriesTitles(object, whole).map((title, index) => ({
    title,
    paletteColorIndex: index % PALETTE_SIZE,
    ...description.series?.[index],
    axisAffinity: affinityOf(description, index),
  }));
  return {
    labelType: description.labelType ?? 'SHORT_VALUE',
    paletteId: description.paletteId ?? DEFAULT_PALETTE_ID,
    series,
    hasNoTotal: plottedMeasures(object).every(addsUp) ? undefined : true,
    comparison: object.shape === 'partsAndTarget' ? partsComparison(object) : undefined,
    ...(object.shape === 'points' ? pointAxes(object) : categoryAxes(object)),
  };
}

/** The value axis of a series: 1 for the secondary one. */
function affinityOf(description: DataObjectDescription, series: number): number {
  return fitsSecondaryAxis(description, series) ? (description.series?.[series]?.axisAffinity ?? 0) : 0;
}

function partsComparison(object: DataObject) {
  const { measures } = object;
  return comparisonRecord({ ...object, measures: [measures[0], measures[measures.length - 1]] });
}

function seriesTitles(object: DataObject, whole: Slice): string[] {
  const { dimensions, description, title } = object;
  if (isPie(description)) return rowTitles(object, whole);
  if (dimensions.length === 2) return memberLabels(dimensions[1], whole);
  if (dimensions.length === 0 || object.shape === 'points') return [title];
  return object.measures.map(nameOf);
}

function rowTitles(object: DataObject, whole: Slice): string[] {
  const [dimension] = object.dimensions;
  return dimension ? memberLabels(dimension, whole) : plottedMeasures(object).map(nameOf);
}

function barFields(object: DataObject, whole: Slice): RowFieldRecord[] {
  const { dimensions, measures } = object;
  return rowTitles(object, whole).map((name, row) => ({ ...measures[dimensions.length ? 0 : row].definition, name }));
}

function categoryAxes({ description, dimensions, measures }: DataObject): Partial<DataObjectRecord> {
  const { series = [], chartType } = description;
  const onAxis = (affinity: number) => measures.filter((_, index) => affinityOf(description, index) === affinity);
  const sharedName = (fields: Field[]) => (fields.length === 1 ? nameOf(fields[0]) : '');
  const zeroBased = chartType !== 'LINE_CHART';
  const secondary = series.some((_, index) => affinityOf(description, index) === 1);
  // Only their titles tell which of two scales a measure is drawn to.
  const shown = secondary && { displayTitle: true };
  return {
    categoryAxis: axis(dimensions.map(nameOf).at(0) ?? '', description.categoryAxis),
    valueAxis: axis(sharedName(onAxis(0)), { ...shown, displayGridlines: true, zeroBased, ...description.valueAxis }),
    secondaryValueAxis: secondary
      ? axis(sharedName(onAxis(1)), { ...shown, enabled: true, ...description.secondaryValueAxis })
      : undefined,
  };
}

/** The horizontal axis of scatter and bubble charts goes by the name of the secondary value axis. */
function pointAxes({ description, dimensions, measures: [x, y, size] }: DataObject): Partial<DataObjectRecord> {
  const shown = { displayTitle: true, displayGridlines: true };
  return {
    categoryAxis: axis(nameOf(dimensions[0]), description.categoryAxis),
    secondaryValueAxis: axis(nameOf(x), { ...shown, enabled: true, ...description.secondaryValueAxis }),
    valueAxis: axis(nameOf(y), { ...shown, ...description.valueAxis }),
    bubbles: size && axis(nameOf(size), description.bubbles),
  };
}

/** An axis shows its title when the author gave it one. */
function axis(title: string, own: AxisRecord = {}): AxisRecord {
  const displayTitle = own.title !== undefined;
  return { title, displayTitle, displayGridlines: false, zeroBased: false, valueAbbreviation: true, ...own };
}

function nameOf({ definition }: Field): string {
  return definition.name;
}

function memberLabels(dimension: Field, { cube }: Slice): string[] {
  return cube.dimensionOf(dimension).members.map((member) => labelOf(member, dimension.memberDefinition));
}

function lengthInDigits(text: string): number {
  return text.length + (text.match(WIDE_CHARACTERS)?.length ?? 0);
}

/**
 * The number of characters that most of a field's values fit in, on the level where they are longest. Empty cells don't
 * count, or they would leave the few numbers of a sparse column without room.
 */
function usualLength(field: Field, whole: Slice): number {
  const { tree, levels } = whole.cube;
  const totalAt = whole.totalsOf(field);
  const spans = levels.length > 0 ? levels.map((_, level) => tree.nodesOf(level)) : [{ start: ROOT, end: ROOT + 1 }];
  const usualLengths = spans.map(({ start, end }) => {
    const step = Math.ceil((end - start) / WIDTH_SAMPLE_SIZE) || 1;
    const lengths = range(start, end, step)
      .map((first) => range(first, Math.min(first + step, end)).find((node) => totalAt(node) !== null))
      .filter((node) => node !== undefined)
      .map((node) => lengthInDigits(labelOf(totalAt(node), field.definition)))
      .sort((a, b) => a - b);
    return lengths.at(Math.ceil(lengths.length * WIDTH_QUANTILE) - 1) ?? 0;
  });
  return Math.min(MOST_CHARACTERS, Math.max(...usualLengths));
}
