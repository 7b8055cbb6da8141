/*
 * Tests bindable properties, two-way bindings, setter overrides and global registration, mostly on
 * one small class. Dial has a plain bindable label and a value whose setter caps it at 10, which
 * makes visible whether an event carries the assigned or the stored value.
 */
import { setProperties } from 'platform/set-properties';
import { EventSource } from 'qv/events/event-source';
import { PropertyChangeEvent } from 'qv/events/property-change-event';
import { BindingUtil } from 'qv/utils/binding-util';
import { register } from 'qv/utils/register';
import { SuperUtil } from 'qv/utils/super-util';
import { expect, test } from 'vitest';

class Dial extends EventSource {
  /**
   * declare keeps this from becoming a real class field, which would create an own property on the
   * instance and hide the accessor that the setup puts in place.
   */
  declare label: string;
  private level = 0;

  get value(): number {
    return this.level;
  }

  set value(value: number) {
    this.level = Math.min(value, 10);
  }

  static {
    BindingUtil.setup(Dial, ['label']);
    // The third argument limits events to real changes; label, set up without it, raises one for
    // every assignment.
    BindingUtil.setup(Dial, ['value'], true);
  }
}

test('bindable properties raise what was assigned, always or only on a change', () => {
  const dial = new Dial();
  const changes: unknown[] = [];
  dial.on(PropertyChangeEvent.PROPERTY_CHANGE, (_event, { path, value }) => changes.push(`${path}=${value}`));
  dial.label = 'a';
  dial.label = 'a';
  // The event reports the assigned 99 although 10 is stored. Assigning 10 next is therefore no
  // change and stays silent.
  dial.value = 99;
  dial.value = 10;
  expect(changes).toEqual(['label=a', 'label=a', 'value=99']);
});

test('a two-way binding copies both ways while it is live', () => {
  const [source, dest] = [new Dial(), new Dial()];
  const binding = BindingUtil.bind(source, 'label', dest, 'label', true);
  source.label = 'there';
  expect(dest.label).toBe('there');
  dest.label = 'back';
  binding.live = false;
  dest.label = 'unseen';
  expect(source.label).toBe('back');
});

test("overriding a setter keeps the ancestor's getter", () => {
  class DoubleDial extends Dial {}
  // The null leaves the getter to the ancestor. Assigning 3 stores 6 through the ancestor's
  // setter, and reading gives that 6.
  SuperUtil.override(DoubleDial, Dial, 'value', null, (value, ancestor) => {
    ancestor.value = 2 * value;
  });
  expect(setProperties(new DoubleDial(), { value: 3 }).value).toBe(6);
  expect(() => SuperUtil.override(DoubleDial, DoubleDial, 'label')).toThrow('Cannot override "label" property');
});

test('registering a path without a value leaves what is there', () => {
  register('qv.test.Dial', Dial);
  register('qv.test.Dial');
  expect(globalThis).toHaveProperty('qv.test.Dial', Dial);
});
