import type { Field } from 'engine/model/fields';
import type { Model } from 'engine/model/model';
import type { FieldListReply } from 'platform/engine-protocol/actions';

/** A field as the sort and filter screens list it. */
export function fieldName({ id, definition }: Field): { id: string; name: string } {
  return { id, name: definition.name };
}

/** The title and the columns' measures, by which a level (or without one, all levels) can be sorted and filtered. */
export function fieldList({ levels, columns, description }: Model, level?: number): FieldListReply {
  // A list offers one column at a time. A grid offers them all, where a field should appear only once:
  // in the column that is just that field, or else in the first that has it.
  const repeatsFields = description.viewType === 'DORVAN';
  const ownerOf = (field: Field) =>
    columns.find(({ id }) => id === field.id) ?? columns.find(({ measures }) => measures.includes(field));
  const dataObjects: FieldListReply['dataObjects'] = {};
  for (const { id, title, measures } of columns) {
    const fields = measures.filter((measure) => repeatsFields || ownerOf(measure)?.id === id);
    if (fields.length > 0) dataObjects[id] = [{ name: title, fields: fields.map(fieldName) }];
  }

  const titled = level === undefined ? levels : [levels[level]];
  if (titled.length === 0) return { dataObjects };
  return {
    title: { id: titled[0].id, name: titled.map(({ definition }) => definition.name).join(' / ') },
    dataObjects,
  };
}
