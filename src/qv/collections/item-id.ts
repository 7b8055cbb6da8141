/** The identifier of an item of a keyed collection. The number 5 and the text "5" name the same item. */
export type ItemId = string | number;

/** The value of the item's identifier field, if it has one. */
export function findId(item: object, idField: string): ItemId | undefined {
  return Reflect.get(item, idField) ?? undefined;
}

/** The value of the item's identifier field, which it must have. */
export function requireId(item: object, idField: string): ItemId {
  const id = findId(item, idField);
  if (id === undefined) throw new Error('Item does not have an id');
  return id;
}
