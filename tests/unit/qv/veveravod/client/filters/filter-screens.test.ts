/*
 * Checks how filter conditions are worded and how the editing screens turn key presses and taps
 * into stored values. The editing tests open a condition editor on the shop document and collect
 * what it applies in an array, which stays empty until Enter or Apply, so they read it after the
 * gesture. The last test drives a whole list of filters and watches one Filters object change in
 * place.
 */
import type { FormatRecord } from 'platform/engine-protocol/data';
import { $ } from 'platform/page';
import { Filters } from 'qv/data/filters/filters';
import { type SubsetFilter, summarize } from 'qv/data/filters/subset-filter';
import { FieldFormat } from 'qv/data/formatters/field-format';
import type { EditedField } from 'qv/veveravod/client/filters/condition-editor';
import { FiltersListViewController } from 'qv/veveravod/client/filters/filters-list-view-controller';
import { editCondition } from 'qv/veveravod/client/filters/value-screens';
import { useDeviceHost } from 'support/device';
import { shop } from 'support/document-fixtures';
import { openDocument } from 'support/documents';
import { pressKeys, showScreen, tapText, textsOf } from 'support/option-screens';
import { plainScreen } from 'support/screens';
import { loadStrings } from 'support/strings';
import { beforeAll, expect, test } from 'vitest';

const SLOW = { timeout: 10_000 };

/**
 * The added margin is a ratio of sales to plan with a percent format, and the result has the shape
 * that the screens take as their delegate.
 */
async function openShop() {
  const { fields } = shop().description;
  const margin = { id: 'margin', name: 'Margin', of: 'sales', per: 'plan', format: '0.0%' };
  const { reportID, widgetMetadata } = await openDocument(shop({ fields: [...fields, margin] }));
  return { reportID, fieldFormatsById: widgetMetadata.fieldFormats, widgetPreferences: { filters: new Filters() } };
}

async function edit(field: EditedField): Promise<SubsetFilter[]> {
  const applied: SubsetFilter[] = [];
  const opener = plainScreen('Filters');
  showScreen(opener);
  editCondition(opener, { delegate: await openShop(), field }, (condition) => applied.push(condition));
  return applied;
}

useDeviceHost();
beforeAll(() => loadStrings());

// A missing or null bound leaves that end open, and GREATER_THAN ignores its second value, the 9.
// The list of texts is cut at 100 characters: "a, " takes 3, so 97 of the 200 b's remain.
test.each<[SubsetFilter['type'], SubsetFilter['values'], string, FormatRecord?]>([
  ['BETWEEN', [-5, 0], 'Between [-5...0]'],
  ['BETWEEN', [5], 'Between [5...]'],
  ['BETWEEN', [null, 5], 'Between [...5]'],
  ['BETWEEN', [0.07, 0.3], 'Between [7%...30%]', { format: '0.0%' }],
  ['GREATER_THAN', [1, 9], 'Greater Than 1'],
  ['LESS_THAN', [-60_000_000.05], 'Less Than -60.000.000,05', { thousandSeparator: '.', decimalSeparator: ',' }],
  ['LESS_THAN', [2025], 'Less Than 2025', { format: '0' }],
  ['EQUAL_TO', ['a', 'b'.repeat(200)], `a, ${'b'.repeat(97)}`],
])('%s %j is summed up as %s', (type, values, summary, format) => {
  expect(summarize({ fieldId: '', type, values }, new FieldFormat(format))).toBe(summary);
});

test('a number typed for a percent column means percent, and comes back as it was typed', async () => {
  const applied = await edit({ id: 'margin', label: 'Margin' });
  pressKeys(5, 7, 'enter');
  expect(applied[0].values).toEqual([0.57]);

  // Spreading the applied condition hands the editor its type and values, so it starts from 0.57
  // and has to multiply by 100 to show 57.
  await edit({ ...applied[0], label: 'Margin' });
  expect($('.filters-numeric-view-controller').last().find('.numeric-input input').first().val()).toBe('57');
});

test('a range typed backwards is put in order, a 0 counts, and Enter applies once', async () => {
  const applied = await edit({ id: 'sales', label: 'Sales' });
  // The first input gets 0 and the second -5, so the pair has to be swapped, and a test for
  // truthiness would lose the 0. Comparing the whole array also proves that the second Enter added
  // nothing.
  pressKeys(0);
  $('.numeric-input').last().trigger('tap');
  pressKeys(5, 'abs', 'enter', 'enter');
  expect(JSON.stringify(applied)).toBe('[{"fieldId":"sales","name":"Sales","values":[-5,0],"type":"BETWEEN"}]');
});

test('an emptied number counts as never entered', async () => {
  const applied = await edit({ fieldId: 'sales', label: 'Sales', type: 'BETWEEN', values: [3, 40] });
  $('.numeric-input').last().trigger('tap');
  // Two deletes empty the 40. The upper bound then drops out of the list instead of staying there
  // as 0 or null.
  pressKeys('delete', 'delete', 'enter');
  expect(applied[0].values).toEqual([3]);
});

test('a last day without a first one stays the upper end', async () => {
  // The null holds the first position, without which the day would read as a lower end. The
  // expected second value is 1738404000, 10:00 UTC on 1 February, a moment that has this date from
  // UTC-10 to UTC+13.
  const applied = await edit({ id: 'month', label: 'Month' });
  $('.date-input input').last().val('2025-02-01').trigger('input');
  await tapText('Apply');
  // Far to the west and to the east, that is still the same day.
  expect(applied[0].values).toEqual([null, Date.parse('2025-02-01T00:00-10:00') / 1000]);
});

test('values show when they arrive, and Select None spares what a search hides', async () => {
  const applied = await edit({ id: 'product', label: 'Product' });
  const rows = () => textsOf('.table-cell .title');
  await expect.poll(rows, SLOW).toEqual(['Cocoa', 'Coffee', 'Tea']);
  const search = (text: string) => $('.search-header input').val(text).trigger('input');
  search('juice');
  await expect.poll(() => textsOf('.screen-notice h2'), SLOW).toEqual(['No Results']);
  search('cO');
  await expect.poll(rows, SLOW).toEqual(['Cocoa', 'Coffee']);
  expect(textsOf('.screen-notice h2')).toEqual([]);
  // Select None clears the two rows that the search leaves visible, so the hidden Tea is the one
  // value still selected.
  await tapText('Select None', 'Apply');
  expect(applied[0]).toMatchObject({ values: ['Tea'], type: 'EQUAL_TO' });
});

test('a level joins the filters by Done, switched on until the user turns it off, with one condition for each field', async () => {
  const delegate = await openShop();
  const { filters } = delegate.widgetPreferences;
  const { levels } = filters;
  const stack = showScreen(new FiltersListViewController({ delegate, levelID: 'region', isPresented: true }));
  // Each wait lets one screen change finish before the next tap. After Enter the stack must be
  // back at two controllers without a keypad, or the ending would be tapped on the wrong screen.
  const add = async (digit: number, ending: string) => {
    $('.part-action-add').trigger('tap');
    await expect.poll(() => textsOf('.title'), SLOW).toContain('Plan');
    await tapText('Sales');
    await expect.poll(() => $('.keypad').length, SLOW).toBe(1);
    pressKeys(digit, 'enter');
    await expect.poll(() => [stack.viewControllers.length, $('.keypad').length], SLOW).toEqual([2, 0]);
    await tapText(ending);
    await expect.poll(() => $('.filters-add-view-controller').length, SLOW).toBe(0);
  };
  await tapText('Any');
  await add(1, 'Cancel');
  // Cancel must not even leave an empty entry for the region.
  expect(levels).toEqual({});
  await add(2, 'Done');
  expect(filters).toMatchObject({ enabled: true, levels: { region: { enabled: true } } });
  // The level is switched off between two additions, to show that adding a condition does not
  // switch it on again.
  await tapText('Enable Filters');
  // The field opens with its condition, so the digit is appended.
  await add(3, 'Done');
  expect(levels.region).toMatchObject({ enabled: false, operator: 'OR', filters: [{ values: [23] }] });

  // Deleting the last condition keeps the level with an empty list, and there is nothing left to
  // edit.
  $('[data-part-id="delete-button"]').last().trigger('tap');
  expect(levels.region.filters).toEqual([]);
  expect($('.part-action-edit').prop('disabled')).toBe(true);
}, 60_000);
