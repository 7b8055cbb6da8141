/*
 * Checks the validator both as a plain test of texts and as a guard on an input field.
 */
import { NumericValidator } from 'qv/validators/numeric-validator';
import { useStage } from 'support/screens';
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';

test('numbers and their beginnings are valid, within the limits', () => {
  // A lone minus passes because a number may follow, but with a minimum of 0 it is refused. 1e5
  // fails although JavaScript would read it as a number.
  const texts = ['5.5', '-3', '11', '', '-', '1e5', '1.2.3', null];
  const accepted = (validator: NumericValidator) => texts.filter((text) => validator.validate(text));
  expect(accepted(new NumericValidator())).toEqual(['5.5', '-3', '11', '', '-']);
  expect(accepted(new NumericValidator(null, { minimum: 0, maximum: 10 }))).toEqual(['5.5', '']);
});

test('a guarded field takes back a wrong key, and survives a start that is no number', async () => {
  const field = Object.assign(document.createElement('input'), { value: 'many' });
  useStage().append(field);
  // The constructor attaches itself to the field, so the instance need not be kept.
  new NumericValidator(field);
  // Fires while the field still holds a word, when there is no earlier valid value to return to.
  field.dispatchEvent(new Event('change'));
  await userEvent.clear(field);
  await userEvent.keyboard('1x2');
  expect(field.value).toBe('12');
});
