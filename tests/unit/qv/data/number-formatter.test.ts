/*
 * Pins down how values turn into text: plain numbers under a format string, abbreviated numbers,
 * and dates given in seconds. The static functions take the format as an argument, while an
 * instance carries it as a property and is also told how many digits to keep. Date patterns are
 * checked through two routes, the formatter with a time zone and the field-by-field functions of
 * FormatUtil, whose quoting rules differ.
 */
import { labelOf } from 'engine/table/labels';
import { parseNumberFormat } from 'platform/number-format';
import { setProperties } from 'platform/set-properties';
import { FormatUtil } from 'qv/data/formatters/format-util';
import { type FormatProps, NumberFormatter2 } from 'qv/data/formatters/number-formatter';
import { describe, expect, test } from 'vitest';
import { DATE_FIELDS } from '../../../../tools/pack/check-formats';

const GERMAN = { thousandSeparator: '.', decimalSeparator: ',', currencySymbol: '€' };

describe('numbers', () => {
  // Halves go to the even digit, so 2.345 reads 2.34 and 2.355 reads 2.36. A negative value that
  // rounds to zero takes the positive section, as -0.001 shows. Semicolons and percent signs
  // inside quotes are plain text: they neither split the format nor multiply the value. Text that
  // is no number reads as a dash unless the type says it is text, a phone number or a link.
  test.each<[number | string | null, string, string, FormatProps?]>([
    [1234.567, '', '1,234.57'],
    [-1234.5, '', '-1,234.5'],
    [0, '', '0'],
    [-0.001, '', '0'],
    ['12.5', '', '12.5'],
    [2.345, '0.##', '2.34'],
    [2.355, '0.##', '2.36'],
    [2, '0.0#', '2.0'],
    [-1234, '#,##0', '-1,234'],
    [-5, '#,##0.00;(#,##0.00)', '(5.00)'],
    [-5, '¤0;(¤0)', '(€5)', GERMAN],
    [-1234.5, '#,##0.00+;#,##0.00-', '1,234.50-'],
    [1234.5, '#,##0.00+;#,##0.00-', '1,234.50+'],
    [-0.001, '#,##0.00;#,##0.00-', '0.00'],
    [-0.001, '#,##0.00+;#,##0.00-', '0.00+'],
    [3, '+0;-0', '+3'],
    [1.989e30, '#,##0', '1,989,000,000,000,000,000,000,000,000,000'],
    [980_795_562_440_662, '', '980,795,562,440,662'],
    [-1.239, '0;', '-1.24'],
    [1234.5, '¤#,##0.00', '¤1,234.50'],
    [1234.5, '#,##0.00 ¤', '1.234,50 €', GERMAN],
    [5, '¤ 0', '5', { currencySymbol: '' }],
    [0.1234, '0.0%', '12.3%'],
    [1234, '#,##0 "days"', '1,234 days'],
    [-12, '"about "0 "hours; 100%"', '-about 12 hours; 100%'],
    [-5, '0 "up";(0 "down")', '(5 down)'],
    [null, '0', '-'],
    ['n/a', '0', '-'],
    ['n/a', '0', 'n/a', { type: 'STRING' }],
    ['5551234567', '0', '5551234567', { type: 'PHONE' }],
    ['example.com', '', 'example.com', { type: 'URL' }],
    ['see [Site](https://a.example/(b)), [Map](https://c.example).', '', 'see Site, Map.', { type: 'STRING' }],
    ['HYPERLINK("https://example.com", "Site")', '', 'Site', { type: 'STRING' }],
  ])('%s under "%s" reads %s', (value, formatString, text, props = {}) => {
    expect(NumberFormatter2.format(value, { formatString, ...props })).toBe(text);
  });

  test('a format string is read once', () => {
    // Comparing by identity shows that the parsed format is shared between callers, so changing
    // the returned object would affect them all.
    expect(parseNumberFormat('0.000')).toBe(parseNumberFormat('0.000'));
  });

  test.each<[number, string, FormatProps?]>([
    [1234.5, '1.23K'],
    [123456, '123.456K'],
    [999, '999'],
    [0.05, '0.05'],
    [-25_400_000, '-€25,4M', { dataType: 'CURRENCY', ...GERMAN }],
    [-25_400_000, '-25,4M €', { formatString: '#,##0.00 ¤', ...GERMAN }],
    [0.125, '12.5%', { formatString: '0%' }],
    [43.6, '4,360%', { formatString: '0%' }],
    [Number.POSITIVE_INFINITY, '∞'],
  ])('%d abbreviates to %s', (value, text, fieldFormat = {}) => {
    expect(NumberFormatter2.formatAbbreviated(value, null, fieldFormat)).toBe(text);
  });

  // Percentages are scaled before rounding: 43.57 becomes 4357, and three digits leave 4,360%. The
  // value 1.005 reads 1.01 although its binary form lies just below the half.
  test.each([
    [123456, '¤#,##0.00', '$123.00K'],
    [1234567, '0.0 "days; mean";-0.0 "days"', '1.2M days; mean'],
    [0.005123, '0.000%', '0.510%'],
    [-0.1256, '0.##%', '-12.6%'],
    [14.95, '0.##', '15'],
    [1.005, '0.##', '1.01'],
    [43.57, '#,##0.##%', '4,360%'],
    [Number.NEGATIVE_INFINITY, '0', '-∞'],
  ])('an instance rounds %d to three digits under "%s"', (value, formatString, text) => {
    expect(setProperties(new NumberFormatter2(), { formatString }).formatAbbreviated(value, 3)).toBe(text);
  });
});

describe('dates', () => {
  // Months count from 0, so this is 5 February 2024, 23:04:09.12 UTC, divided down from
  // milliseconds to seconds.
  const SECONDS = Date.UTC(2024, 1, 5, 23, 4, 9, 120) / 1000;

  // An offset can move the day: 23:04 plus 5:30 is 04:34 on the 6th. Two single quotes stand for
  // one, and a quote left open makes the rest of the pattern text.
  test.each([
    ['MM/dd/yyyy', '+0000', '02/05/2024'],
    ['yyyy-MM-dd HH:mm z', '+0530', '2024-02-06 04:34 UTC+05:30'],
    ['EEEE, MMMM d, y', '-0800', 'Monday, February 5, 24'],
    ["'Week' w 'of' yyyy", '+0000', 'Week 6 of 2024'],
    ["h 'o''clock' a", '+0000', "11 o'clock pm"],
    ["'[a]' D DDD ss.S SS 'open", '+0000', '[a] 36 036 09.1 12 open'],
    ['G', '+0000', 'Feb 5, 2024'],
  ])('"%s" at %s reads %s', (formatString, timeZone, text) => {
    expect(NumberFormatter2.format(SECONDS, { dataType: 'DATE', formatString, timeZone })).toBe(text);
  });

  test('each field that the packer takes reads the same in a chart’s labels as in a cell', () => {
    // The separator is a quoted bar, which keeps neighbouring fields from running together into
    // one longer field.
    const format = DATE_FIELDS.join("'|'");
    const text = labelOf(SECONDS, { id: 'day', name: '', dataType: 'DATE', format });
    expect(NumberFormatter2.format(SECONDS, { dataType: 'DATE', format: '', formatString: format })).toBe(text);
  });

  test.each([
    ['dd.MM.yyyy', ['dd', '.', 'MM', '.', 'yyyy']],
    ["h 'at' a", ['h', ' at ', 'a']],
    ["'it\\'s'", ["it's"]],
  ])('%s is tokenised', (pattern, tokens) => {
    expect(FormatUtil.parseUnicodePatterns(pattern)).toEqual(tokens);
  });

  test('field by field, quoted letters stay text and stray quotes are refused', () => {
    const date = new Date(2024, 1, 5, 0, 4);
    expect(FormatUtil.formatDateFromUnicode(date, "'day'dd.MM.yy QQQ h:mm a")).toBe('day05.02.24 Q1 12:04 AM');
    // After the escaped quote, one quote closes the text and another is left over, which is what
    // gets refused.
    expect(() => FormatUtil.parseUnicodePatterns("'a\\'''")).toThrow('single quotes must be escaped');
  });
});
