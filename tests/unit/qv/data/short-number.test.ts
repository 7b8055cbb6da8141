/*
 * Covers two ways of writing numbers compactly. Axis ticks must stay exact and distinct from their
 * neighbours, so the scale is passed along with the value, while single values are cut to about
 * three digits.
 */
import { exactNumber, shortNumber } from 'qv/data/formatters/short-number';
import { expect, test } from 'vitest';

const EURO = { dataType: 'CURRENCY', currencySymbol: '€' };

// Ticks 2,500 apart near 1.23M need four decimals, giving €1.2325M. An ungrouped format keeps 1980
// or 2500 whole but turns 5000 to 10,000 into 5K and 10K. A unit such as "bn" rules out a scale
// letter, whereas "units" allows one.
test.each([
  { format: { formatString: '0.0%' }, ticks: [0.0025, 0.005, 0.0075], texts: ['0.25%', '0.5%', '0.75%'] },
  {
    format: { ...EURO, formatString: '¤#,##0' },
    ticks: [1_230_000, 1_232_500, 1_235_000],
    texts: ['€1.23M', '€1.2325M', '€1.235M'],
  },
  {
    format: { ...EURO, decimalSeparator: ',', format: '#,##0.00 ¤' },
    ticks: [-2_500_000, 0],
    texts: ['-2,5M €', '0 €'],
  },
  { format: { formatString: '#,##0.0' }, ticks: [1017.5, 1018, 1018.5], texts: ['1,017.5', '1,018', '1,018.5'] },
  { format: { formatString: '#,##0' }, ticks: [15000 + 2 * 0.2, 15000 + 3 * 0.2], texts: ['15,000.4', '15,000.6'] },
  { format: { formatString: '0' }, ticks: [1980, 1990, 2000], texts: ['1980', '1990', '2000'] },
  { format: { formatString: '0' }, ticks: [1500, 2000, 2500], texts: ['1500', '2000', '2500'] },
  { format: { formatString: '0' }, ticks: [5000, 10_000], texts: ['5K', '10K'] },
  { format: { ...EURO, formatString: '¤#,##0 "bn"' }, ticks: [5000, 10_000], texts: ['€5,000 bn', '€10,000 bn'] },
  {
    format: { formatString: '#,##0 "units"' },
    ticks: [0, 50_000, 100_000],
    texts: ['0 units', '50K units', '100K units'],
  },
  { format: { formatString: '#,##0;(#,##0)' }, ticks: [-5000, 0], texts: ['(5K)', '0'] },
  { format: { dataType: 'DATE', formatString: 'yyyy' }, ticks: [-1, 0], texts: ['1969', '1970'] },
])('the ticks $ticks of a scale in $format read $texts', ({ format, ticks, texts }) => {
  // Subtracting ticks such as 15000.6 and 15000.4 does not give exactly 0.2, and that error must
  // not show up as extra decimals.
  const scale = { tickMinimum: ticks[0], tickMaximum: ticks[ticks.length - 1], tickStepSize: ticks[1] - ticks[0] };
  expect(ticks.map((value) => exactNumber(value, format, scale))).toEqual(texts);
});

// Rounding can carry a value into the next unit: 999,999.5 reads 1M. Where no letter is allowed,
// whole digits stay, so 12,939.4 reads €12,939 bn.
test.each([
  ['¤0.00', [14.95, 0.25, 0.034567, -1_234_567, null], ['€15', '€0.25', '€0.0346', '-€1.23M', '-']],
  ['¤#,##0 "bn"', [12_939.4, -2.854, 0, 99_999.6], ['€12,939 bn', '-€2.85 bn', '€0 bn', '€100,000 bn']],
  ['#,##0.0 "units"', [123.456, 99_949.96, 999_999.5, 5e9], ['123.5 units', '99,950 units', '1M units', '5B units']],
  ['"~"#,##0', [12_939], ['~12.9K']],
  ['0', [2017, 20_170], ['2017', '20.2K']],
  ['0.0%', [43.57], ['4,360%']],
])('in %s, the short forms of %j are %j', (formatString, values, texts) => {
  expect(values.map((value) => shortNumber(value, { ...EURO, formatString }))).toEqual(texts);
});
