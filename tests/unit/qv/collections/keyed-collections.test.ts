/*
 * Feeds items to the keyed collections, then checks what they hold and what they announce or
 * throw. Changes are either gathered by recordChanges or listened for by event name. The items
 * below are shared by the tests, so edited ones are separate objects.
 */
import { ObjectCollection } from 'qv/collections/object-collection';
import { UniqueCollection } from 'qv/collections/unique-collection';
import { UniqueCollectionList } from 'qv/collections/unique-collection-list';
import { recordChanges } from 'support/collections';
import { expect, test } from 'vitest';

/**
 * 0 is falsy and 'constructor' is a name that plain objects inherit, so a look-up by truthiness or
 * in a bare object would misjudge them.
 */
const [a, b, c] = [{ uid: 0 }, { uid: 'constructor' }, { uid: 'c' }];

test('an item with a known identifier replaces the stored one in its place', () => {
  const collection = new UniqueCollection();
  const changes = recordChanges(collection);
  const newA = { uid: 0, edited: true };
  collection.add([a, b], { silent: true });
  collection.add([c, newA]);
  collection.remove([b, { uid: 'unknown' }]);
  // A silent add still reports each insert and drops only the closing 'update' of the batch. The
  // second add ends with both items in collection order, and the unknown uid adds nothing to the
  // removal.
  expect(changes.map(({ kind, items }) => [kind, items])).toEqual([
    ['insert', [a]],
    ['insert', [b]],
    ['insert', [c]],
    ['update', [newA]],
    ['update', [newA, c]],
    ['remove', [b]],
  ]);
  expect([collection.length, collection.getItemAt(0), collection.getItemAt(1)]).toEqual([2, newA, c]);
});

test('identifiers are checked', () => {
  const collection = new UniqueCollection();
  collection.add([c]);
  expect(() => collection.add([{}])).toThrow('Item does not have an id');
  expect(() => collection.setById(a)).toThrow('Item does not exist in the collection');
  expect(() => collection.setById(c, 'd')).toThrow('Item ids do not match!');
});

test('the list form holds exactly the items of a reset and serves as a one-level tree', () => {
  const list = new UniqueCollectionList();
  list.add([a]);
  list.reset([c, b, { ...c }]);
  list.remove([b], { silent: true });
  // Both items with the uid 'c' stay after the reset, so three less b leave two.
  expect([list.children.length, list.getNodeAtPath([1]).data]).toEqual([2, c]);
  expect(() => list.getNodeAtPath([1, 0])).toThrow('Invalid path');
});

test('the older collection raises page events, and "reset" when an organizer changed it', () => {
  const collection = new ObjectCollection();
  const events: string[] = [];
  collection.on('add update remove change reset', ({ type }) => void events.push(type));
  collection.addOrganizer('idle', () => false);
  collection.add([a, b, a]);
  collection.addOrganizer('sort', () => true, { silent: true });
  collection.remove([a]);
  // The second a counts as an update. 'reset' follows 'change' only once an organizer returns
  // true; the idle one adds nothing.
  expect(events).toEqual(['add', 'add', 'update', 'change', 'remove', 'change', 'reset']);
  expect(collection.toJSON()).toEqual([b]);
});
