import { ArrayList } from 'qv/collections/array-list';
import { IListUtil } from 'qv/collections/i-list-util';
import { EventSource } from 'qv/events/event-source';
import { recordChanges } from 'support/collections';
import { expect, test } from 'vitest';

test('every change is described by one record', () => {
  const list = new ArrayList(['a']);
  const changes = recordChanges(list);
  list.addItem('b');
  list.addItems([]);
  list.addItems(['c', 'd']);
  expect(list.setItemAt(0, 'x')).toBe('a');
  list.removeItemAt(1);
  list.removeItemAt(-1);
  expect([...list]).toEqual(['x', 'c', 'd']);
  list.source = [];
  expect(changes).toEqual([
    { kind: 'insert', location: 1, items: ['b'] },
    { kind: 'insert', locations: [2, 3], items: ['c', 'd'] },
    { kind: 'update', location: 0, items: ['x'], oldItems: ['a'] },
    { kind: 'remove', location: 1, items: ['b'] },
    { kind: 'remove', location: -1, items: [] },
    { kind: 'reset' },
  ]);
});

test("an item's property changes are passed on while it is in the list, and other lists keep theirs", () => {
  const item = new EventSource();
  const [list, other] = [new ArrayList([item]), new ArrayList([item])];
  const [changes, otherChanges] = [recordChanges(list), recordChanges(other)];
  item.trigger('propertyChange');
  list.removeItemAt(0);
  item.trigger('propertyChange');
  expect(changes.map(({ kind }) => kind)).toEqual(['update', 'remove']);
  expect(changes[0]).toEqual({ kind: 'update', items: [item] });
  expect(otherChanges).toHaveLength(2);
});

test('a silent list raises nothing, and grows when an item is set past its end', () => {
  const list = new ArrayList([1, 2]);
  const changes = recordChanges(list);
  list.triggerEvents = false;
  list.setItemAt(5, 6);
  expect([list.length, list.getItemAt(3), changes]).toEqual([6, undefined, []]);
});

test('stored records come back as instances that can be searched', () => {
  class Person {
    name = '';
  }
  const list = ArrayList.fromObject({ itemClass: Person, source: [{ name: 'Ada' }, { name: 'Bo' }] });
  expect(IListUtil.find(list, ({ name }) => name === 'Bo')).toBeInstanceOf(Person);
  expect(IListUtil.find(list, () => false)).toBeNull();
  expect(IListUtil.find(null, () => true)).toBeNull();
});
