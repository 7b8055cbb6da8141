/*
 * Covers the object, number, identifier and parameter helpers. Most expectations are exact values
 * for edge cases, such as undefined members, cycles, halves and numbers in exponent notation. The
 * small Person class supplies a trimming setter and a getter without a setter, so the
 * serialization tests can tell accessors from plain fields.
 */
import { NumberUtil } from 'qv/utils/number-util';
import { ObjectUtil } from 'qv/utils/object-util';
import { ParameterValidator } from 'qv/utils/parameter-validator';
import { UidUtil } from 'qv/utils/uid-util';
import { describe, expect, test, vi } from 'vitest';

class Person {
  private _name = 'Ada';
  age = 36;

  get name(): string {
    return this._name;
  }

  set name(name: string) {
    this._name = name.trim();
  }

  get initial(): string {
    return this._name[0];
  }
}

describe('ObjectUtil', () => {
  test('an instance survives a round trip through its accessors', () => {
    // The anonymous subclass puts the accessors one step further up the prototype chain, where
    // they still have to be found. The private _name is left out in favour of name.
    const data = ObjectUtil.serialize(new (class extends Person {})());
    expect(data).toEqual({ age: 36, name: 'Ada', initial: 'A' });
    // The trimmed "Bo" proves that the setter ran. initial has no setter, so the given "A" must be
    // passed over and "B" computed from the new name.
    expect(ObjectUtil.deserialize({ ...data, name: ' Bo ' }, Person)).toMatchObject({ name: 'Bo', initial: 'B' });
  });

  test('parsed data cannot change the class of its target', () => {
    // JSON.parse creates "__proto__" as an ordinary own member; assigning it plainly would replace
    // the prototype and lose the class.
    expect(ObjectUtil.deserialize(JSON.parse('{"__proto__": {"name": "x"}}'), Person)).toBeInstanceOf(Person);
  });

  test('apply picks, excludes, skips absent members and can write private names', () => {
    const source = { a: 1, b: 2, c: undefined };
    // c is undefined in the source and counts as absent, so the target keeps its 3. The flags in
    // the next call copy it anyway and add the underscore.
    expect(ObjectUtil.apply(source, { c: 3 }, null, ['a'])).toStrictEqual({ b: 2, c: 3 });
    expect(ObjectUtil.apply(source, {}, ['a', 'c'], null, true, true)).toStrictEqual({ _a: 1, _c: undefined });
  });

  test('purge blanks nulls and drops bookkeeping, and the named members at the top only', () => {
    const value = { a: null, b: { a: [null], jQuery1: {} }, c: undefined, d: 0 };
    // The top-level a is dropped by name, while the nested a stays and its null becomes an empty
    // string. Zero is kept, although it is falsy.
    expect(ObjectUtil.purge(value, ['a'])).toStrictEqual({ b: { a: [''] }, d: 0 });
  });

  test('copy is deep and cuts cycles', () => {
    const error = vi.spyOn(console, 'error').mockImplementation(() => undefined);
    // Used twice but not inside itself, so it is copied both times. Only the list entry that
    // points back to its own container is cut and logged.
    const shared = { n: 1 };
    const value = { list: [shared, shared] as object[] };
    value.list.push(value);
    const copy = ObjectUtil.copy(value);
    expect(copy).toEqual({ list: [shared, shared, undefined] });
    expect(copy.list[0]).not.toBe(shared);
    expect(error).toHaveBeenCalledExactlyOnceWith('Circular reference detected.\n Path: list.2');
  });

  test('map, walk and partition', () => {
    expect(ObjectUtil.map([{ a: 1, b: 2 }, 3], { a: 'x' })).toEqual([{ x: 1, b: 2 }, null]);
    expect(ObjectUtil.map({ a: 1, b: 2 }, { a: 'x' }, true)).toEqual({ x: 1 });
    expect(['a.b', 'a.x.y'].map((path) => ObjectUtil.walk(path, { a: { b: 3 } }))).toEqual([3, undefined]);
    expect(ObjectUtil.partition({ p: { on: 1 }, q: { on: 0 } }, 'on')).toEqual([
      [{ p: { on: 1 } }],
      [{ q: { on: 0 } }],
    ]);
  });
});

test('an identifier carries the low digits of the clock', () => {
  // Eleven hexadecimal digits, of which the last eight, 0BCDEF12, are expected; the leading zero
  // must not get lost.
  vi.spyOn(Date, 'now').mockReturnValue(0x1a0_0bcd_ef12);
  expect(UidUtil.generateUID()).toMatch(/^[\dA-F]{8}(-[\dA-F]{4}){3}-0BCDEF12[\dA-F]{4}$/);
});

describe('NumberUtil', () => {
  // Halves go to the even neighbour: 2.5 gives 2 and 3.5 gives 4, while 2.51 is past the half and
  // gives 3. For 0.135 the choice is between 13 and 14 hundredths, hence 0.14.
  test.each([
    [2.5, 0, 2],
    [3.5, 0, 4],
    [-2.5, 0, -2],
    [-3.5, 0, -4],
    [1.005, 2, 1],
    [0.135, 2, 0.14],
    [2.51, 0, 3],
  ])('%d to %d decimals is %d', (value, decimals, rounded) => {
    expect(NumberUtil.evenRound(value, decimals)).toBe(rounded);
  });

  // The results must be exact, without floating-point residue. 1.1e-7 already has an exponent when
  // converted to text, so a shift done on the text must add to it: -7 + 9 = 2 gives 110.
  test.each([
    [1.2345, 2, 123.45],
    [-12.5, -4, -0.00125],
    [1.1e-7, 9, 110],
  ])('%d shifted by %d is %d', (value, exponent, shifted) => {
    expect(NumberUtil.multiplyByPowerOfTen(value, exponent)).toBe(shifted);
  });

  test.each([
    ['12', true, false],
    ['1.5', true, true],
    [3e9, false, true],
    [Number.NaN, false, false],
  ])('%s: integer %s, float %s', (value, isInteger, isFloat) => {
    expect([NumberUtil.isInteger(value), NumberUtil.isFloat(value)]).toEqual([isInteger, isFloat]);
  });
});

test('parameter checks name what is missing or wrong', () => {
  // Taken off its class, so validate must work without a this.
  const { validate } = ParameterValidator;
  expect(() => validate(undefined, ['string', 'array'], 'tags')).toThrow(
    'MissingParameterError:  Missing required parameter "tags" (type: "string,array")',
  );
  // A missing value is reported with the whole list of types, a wrong one with the last type
  // alone.
  expect(() => validate(5, ['string', 'array'], 'tags', false)).toThrow(
    'InvalidParameterTypeError:  Parameter "tags" must be of type "array"',
  );
  expect(() => validate(undefined, 'string', 'tags', false)).not.toThrow();
  expect(() => validate([], ['str', 'array'], 'tags')).not.toThrow();
});
