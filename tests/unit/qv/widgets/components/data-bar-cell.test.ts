/*
 * Checks the text that valueText makes of a value and its field format, and the text and colour
 * that DataBarCell draws with PixiLabel. The cells are never put on a stage; their labels are read
 * directly from the children of displayObject.
 */
import { setProperties } from 'platform/set-properties';
import { FieldFormat } from 'qv/data/formatters/field-format';
import { Theme } from 'qv/styles/theme';
import { PixiLabel } from 'qv/ui/pixi-label';
import { ThemeManager } from 'qv/veveravod/client/theme-manager';
import { DataBarCell } from 'qv/widgets/components/data-bar-cell';
import { valueText } from 'qv/widgets/components/value-text';
import { expect, onTestFinished, test } from 'vitest';

/**
 * Dates are given in seconds, hence the division; month 2 is March. Noon keeps the day the same in
 * time zones less than twelve hours away.
 */
const NOON_ON_MARCH_5 = Date.UTC(2025, 2, 5, 12) / 1000;

// The time zone '+0130' moves noon to 1:30 PM, and a date without a format also shows its time. A
// null gives a dash whatever the data type.
test.each([
  { value: NOON_ON_MARCH_5, field: { dataType: 'DATE', format: 'MMM d, yyyy' }, text: 'Mar 5, 2025' },
  { value: NOON_ON_MARCH_5, field: { dataType: 'DATE', timeZone: '+0130' }, text: 'Mar 5, 2025 1:30 PM' },
  { value: 'https://example.com', field: { dataType: 'URL' }, text: 'https://example.com' },
  { value: 0.25, field: { dataType: 'NUMBER', format: '0.0%' }, text: '25.0%' },
  { value: null, field: { dataType: 'DATE' }, text: '-' },
  { value: null, field: { dataType: 'STRING' }, text: '-' },
] as const)('$value of $field reads $text', ({ value, field, text }) => {
  expect(valueText(value, new FieldFormat(field))).toBe(text);
});

test('of a point with several components, the cell writes the first', () => {
  const cell = new DataBarCell();
  onTestFinished(() => void cell.destroy());
  // One series with one point, whose components are 3 and 4.
  cell.data = { seriesData: [[[3, 4]]], fieldFormats: [new FieldFormat({ dataType: 'NUMBER', format: '0.0' })] };
  // A child that is not a label gives false, so the comparison also shows that the cell has a
  // single child.
  const labels = cell.displayObject.children.map(({ pixiView }) => pixiView instanceof PixiLabel && pixiView.label);
  expect(labels).toEqual(['3.0']);
});

test.each([
  { skin: ThemeManager.DARK_THEME, color: '#FFFFFF' },
  { skin: ThemeManager.LIGHT_THEME, color: '#000000' },
])('on the $skin skin its text is $color', ({ skin, color }) => {
  // Set before the cell is made, so that the cell finds this theme from the start.
  ThemeManager.getInstance().theme = setProperties(new Theme(), { skin });
  const cell = new DataBarCell();
  onTestFinished(() => void cell.destroy());
  const [{ pixiView }] = cell.displayObject.children;
  expect(pixiView instanceof PixiLabel && pixiView.style.fill).toBe(color);
});
