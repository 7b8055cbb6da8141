/*
 * Works out the whole content of one data object at one node, as columns that are still to be cut
 * into pages. A builder is picked by shape and reads the slice: either the node's own totals or a
 * break-down by the object's dimensions. Where there are categories, labels go in column 0 and
 * values from column 1 on, and sorting relies on that order. Points go into child sheets instead.
 * Nothing is remembered between calls.
 */
import { type DataObject, plottedMeasures, type Shape, targetDefinition } from 'engine/model/data-objects';
import { commonDefinition, type Field, labelDefinition, MEASURE_NAMES } from 'engine/model/fields';
import { pickRows, rowOrder, type Sheet, type SheetColumn } from 'engine/records/sheet';
import { labelOf } from 'engine/table/labels';
import { isText } from 'engine/table/table';
import type { Slice } from 'engine/tree/cube';
import type { FieldValue } from 'platform/engine-protocol/data';

/** The shapes whose content depends on nothing but the node; indicators also follow the board's selection. */
export type PlainShape = Exclude<Shape, 'indicator'>;

type Builder = (object: DataObject, slice: Slice, node: number) => Omit<Sheet, 'title'>;

const BUILDERS: Record<PlainShape, Builder> = {
  values: ({ measures }, slice, node) => ({ columns: measures.map((measure) => totalColumn(measure, slice, node)) }),
  comparison,
  series: (object, slice, node) => ({ columns: categories(object, slice, node) }),
  parts: (object, slice, node) => ({ columns: categories(object, slice, node) }),
  partsAndTarget,
  points,
};

/** What a data object shows at a node. */
export function buildSheet(shape: PlainShape, object: DataObject, slice: Slice, node: number): Sheet {
  return { title: object.title, ...BUILDERS[shape](object, slice, node) };
}

/** The members of a dimension, which are in natural order, as finished texts. */
export function labelColumn(dimension: Field, members: readonly FieldValue[]): SheetColumn {
  const values = members.map((member) => labelOf(member, dimension.memberDefinition));
  // Finished texts no longer sort like their dates or numbers, so the position in the natural
  // order goes along: three members get ranks 0, 1, 2.
  const ranks = isText(dimension.definition.dataType) ? undefined : [...members.keys()];
  return { definition: labelDefinition(dimension), values, ranks };
}

function totalColumn(measure: Field, slice: Slice, node: number): SheetColumn {
  return { definition: measure.definition, values: [slice.totalsOf(measure)(node)] };
}

function comparison(object: DataObject, slice: Slice, node: number) {
  const columns = object.measures.map((measure) => totalColumn(measure, slice, node));
  const fixedTarget = object.description.comparison?.targetValue;
  // Compared with undefined, so that a fixed target of 0 still gets its column.
  if (fixedTarget !== undefined) columns.push({ definition: targetDefinition(object), values: [fixedTarget] });
  return { columns };
}

/** The labels, then a column per series. */
function categories(object: DataObject, slice: Slice, node: number): SheetColumn[] {
  const columns = (object.dimensions.length > 0 ? membersAsRows : measuresAsRows)(object, slice, node);
  const { order } = object.description;
  // Whole rows move, by the values of the first series: 5, null, 8 in descending order gives rows
  // 2, 0, 1, with the missing value last. Labels alone leave nothing to sort by.
  return order && columns.length > 1 ? pickRows(columns, rowOrder(columns[1], order)) : columns;
}

function measuresAsRows(object: DataObject, slice: Slice, node: number): SheetColumn[] {
  const measures = plottedMeasures(object);
  return [
    { definition: MEASURE_NAMES, values: measures.map(({ definition }) => definition.name) },
    {
      definition: commonDefinition(measures),
      values: measures.map((measure) => slice.totalsOf(measure)(node)),
      measureIds: measures.map(({ id }) => id),
    },
  ];
}

function membersAsRows(object: DataObject, slice: Slice, node: number): SheetColumn[] {
  const { members, valuesOf } = breakDown(object, slice, node);
  // The series of one measure stay together: two measures with three series each give six columns,
  // the first three for the first measure.
  const series = plottedMeasures(object).flatMap((measure) =>
    valuesOf(measure).map((values) => ({ definition: measure.definition, values })),
  );
  return [labelColumn(object.dimensions[0], members[0]), ...series];
}

function partsAndTarget(object: DataObject, slice: Slice, node: number) {
  const parts = categories(object, slice, node);
  const target = object.measures[object.measures.length - 1];
  // Columns are of one length, so the target's are padded.
  const padded = (value: FieldValue) => parts[0].values.map((_, row) => (row === 0 ? value : null));
  // The parts are already sorted here, so the target stays in the first row: over four parts its
  // column reads total, null, null, null. It is the node's own total, not a sum of the parts.
  const columns = [
    ...parts,
    { definition: MEASURE_NAMES, values: padded(target.definition.name) },
    { definition: target.definition, values: padded(slice.totalsOf(target)(node)) },
  ];
  return { columns };
}

function points(object: DataObject, slice: Slice, node: number) {
  const [pointField, seriesField] = object.dimensions;
  const { members, valuesOf } = breakDown(object, slice, node);
  const labels = labelColumn(pointField, members[0]);
  const coordinates = object.measures.map((measure) => ({ definition: measure.definition, series: valuesOf(measure) }));
  const titles = seriesField
    ? members[1].map((member) => labelOf(member, seriesField.memberDefinition))
    : [object.title];
  const children = titles.map((title, index): Sheet => {
    const columns = coordinates.map(({ definition, series }) => ({ definition, values: series[index] }));
    // A point needs all its coordinates: with 1, null, 3 and 4, 5, null only row 0 is left. Each
    // child drops its own rows, so children can differ in length.
    const placed = [...labels.values.keys()].filter((row) => columns.every(({ values }) => values[row] !== null));
    return { title, columns: pickRows([labels, ...columns], placed) };
  });
  return { columns: [], children };
}

/** Series are always complete, because the configuration lists them by position. */
function breakDown({ dimensions, fixedRows }: DataObject, slice: Slice, node: number) {
  // Axis 0 holds the rows and a later one the series, so only the rows may be incomplete, unless
  // `fixedRows` is set.
  return slice.breakDown(
    node,
    dimensions.map((field, axis) => ({ field, allMembers: fixedRows || axis > 0 })),
  );
}
