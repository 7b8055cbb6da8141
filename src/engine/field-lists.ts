import type { Field } from 'engine/model/fields';
import type { Model } from 'engine/model/model';
import type { FieldListReply } from 'platform/engine-protocol/actions';

/** A field as the sort and filter screens list it. */
export function fieldName({ id, definition }: Field): { id: string; name: string } {
  return { id, name: definition.name };
}

/** The title and the columns' measures, by which a level (or without one, all levels) can be sorted and filtered. */
export function fieldList({ levels, columns, description }: Model, level?: number): FieldListReply {
  // A list offers one column at a time. A grid offers them all, where a field should appear only once.
  const repeatsFields = description.viewType === 'DORVAN';
  const listed = new Set<Field>();
  const dataObjects: FieldListReply['dataObjects'] = {};
  for (const { id, title, measures } of columns) {
    const fields = measures.filter((measure) => repeatsFields || !listed.has(measure));
    for (const field of fields) listed.add(field);
    if (fields.length > 0) dataObjects[id] = [{ name: title, fields: fields.map(fieldName) }];
  }

  const titled = level === undefined ? levels : [levels[level]];
  if (titled.length === 0) return { dataObjects };
  return {
    title: { id: titled[0].id, name: titled.map(({ definition }) => definition.name).join(' / ') },
    dataObjects,
  };
}
