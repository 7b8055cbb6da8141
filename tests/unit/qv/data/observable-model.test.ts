/*
 * Checks that a model writes through to the object it was given and reports changes by path,
 * staying silent when an equal value is set again.
 */
import { ObservableModel } from 'qv/data/observable-model';
import { PropertyChangeEvent } from 'qv/events/property-change-event';
import { expect, test } from 'vitest';

test('writes go into the given record, and only real changes are announced', () => {
  const data = {};
  const model = new ObservableModel(data);
  const changes: object[] = [];
  model.on(PropertyChangeEvent.PROPERTY_CHANGE, (_event, change) => changes.push({ ...change }));
  model.set('a.list', [1, 2]);
  model.set('a.list', [1, 2]);
  model.set('a.none', null);
  // Pushing to the clone must leave the stored list at two entries.
  model.clone<number[]>('a.list')?.push(3);

  expect(data).toEqual({ a: { list: [1, 2], none: null } });
  // Strict equality also rejects a key that is present but undefined, so the second change must
  // carry no oldValue.
  expect(changes).toStrictEqual([
    { path: 'a.list', oldValue: null, value: [1, 2] },
    { path: 'a.none', value: null },
  ]);
  expect([model.get('a.x'), model.get('a.x.y')]).toEqual([undefined, null]);
  expect(model.toJSON()).toBe('{"a":{"list":[1,2],"none":""}}');
});
