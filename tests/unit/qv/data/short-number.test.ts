import { exactNumber, shortNumber } from 'qv/data/formatters/short-number';
import { expect, test } from 'vitest';

test.each([
  { format: { formatString: '0.0%' }, values: [0.0025, 0.005, 0.0075], texts: ['0.25%', '0.5%', '0.75%'] },
  {
    format: { dataType: 'CURRENCY', currencySymbol: '€', formatString: '¤#,##0' },
    values: [1_230_000, 1_232_500, 0.1 + 0.2],
    texts: ['€1.23M', '€1.2325M', '€0.3'],
  },
  {
    format: { dataType: 'CURRENCY', currencySymbol: '€', decimalSeparator: ',', format: '#,##0.00 ¤' },
    values: [2_500_000, -0.5],
    texts: ['2,5M €', '-0,5 €'],
  },
  { format: { formatString: '0.0%' }, values: [43.6], texts: ['4,360%'] },
  { format: { dataType: 'DATE', formatString: 'yyyy' }, values: [-1, null], texts: ['1969', '-'] },
])('under $format the ticks $values read $texts', ({ format, values, texts }) => {
  expect(values.map((value) => exactNumber(value, format))).toEqual(texts);
});

test.each([
  { format: { formatString: '#,##0.0' }, values: [1017.5, 1018, 1018.5], texts: ['1,017.5', '1,018', '1,018.5'] },
  { format: { formatString: '0' }, values: [1980, 1990, 2000], texts: ['1980', '1990', '2000'] },
  { format: { formatString: '0' }, values: [1500, 2000, 2500], texts: ['1.5K', '2K', '2.5K'] },
])('the ticks of a scale in $format read $texts', ({ format, values, texts }) => {
  expect(values.map((value) => exactNumber(value, format, values[1] - values[0]))).toEqual(texts);
});

test('a short number keeps three digits, also below 1', () => {
  const format = { dataType: 'CURRENCY', currencySymbol: '$', formatString: '¤0.00' };
  expect([14.95, 0.25, 0.034567, -1_234_567, null].map((value) => shortNumber(value, format))).toEqual([
    '$15',
    '$0.25',
    '$0.0346',
    '-$1.23M',
    '-',
  ]);
});
