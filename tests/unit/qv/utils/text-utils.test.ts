/*
 * Exercises the helpers for strings, CSS values, query strings and text layout with inputs that
 * are easy to get wrong. The layout checks work in a monospace font, so that widths follow from
 * the number of characters.
 */
import { CssUtil } from 'qv/utils/css-util';
import { QueryStringUtil } from 'qv/utils/query-string-util';
import { StringUtil } from 'qv/utils/string-util';
import { TextUtil } from 'qv/utils/text-util';
import { expect, onTestFinished, test } from 'vitest';

test('texts are filled in, abbreviated and cleaned', () => {
  // Inserted values are taken literally: a placeholder inside one is not filled again, and $& is
  // not read as a replacement pattern. A placeholder without a value stays.
  expect(StringUtil.substitute('{0} of {1} {2}', '{1}', '$&')).toBe('{1} of $& {2}');
  // Two words give their initials, a single word its first two letters, the second in lower case.
  expect(['Sales Team', 'MARKETING', 'x', ''].map(StringUtil.initialize)).toEqual(['ST', 'Ma', 'X', '']);
  expect(['Équipe Île', 'Müller', '営業部'].map(StringUtil.initialize)).toEqual(['ÉÎ', 'Mü', '営業']);
  expect(StringUtil.sanitize('a<SCRIPT x>\n1</script>b<script>2</script>c')).toBe('abc');
  expect(StringUtil.getLoremSentence(3)).toMatch(/^[a-z]+ [a-z]+ [a-z]+\.$/);
});

test('transforms and lengths are read', () => {
  expect(CssUtil.parseTransform('translate3d(10px, 20px, 0px) scale(2)')).toEqual({
    translate3d: '10px, 20px, 0px',
    scale: '2',
  });
  expect(CssUtil.parseTranslate('10px, 0')).toEqual({ translateX: '10', translateY: '' });
  // 50% is taken of the 300 passed in, a bare number passes through, and the unit matches in
  // either case. Other units and keywords give undefined.
  const lengths = ['50%', '1.50px', 12, '2em', 'auto'].map((length) => CssUtil.convertLength(length, 'PX', 300));
  expect(lengths).toEqual([150, 1.5, 12, undefined, undefined]);
});

test('a query keeps padded tokens and nested addresses', () => {
  // A pair is split at its first equals sign, so later ones belong to the value. The strict
  // comparison is needed to see that flag is present with the value undefined.
  expect(QueryStringUtil.urlToObject('app://x?token=YQ==&next=/a?b=c&q=x+y+%2B&flag', true)).toStrictEqual({
    token: 'YQ==',
    next: '/a?b=c',
    q: 'x y +',
    flag: undefined,
  });
  expect([{}, { a: 'x y', b: 1 }].map((it) => QueryStringUtil.objectToQueryString(it, true))).toEqual([
    '',
    '?a=x%20y&b=1',
  ]);
});

test('wrapped text takes a line for each break', () => {
  const style = { toFontStyle: () => '16px monospace', lineHeight: '20px' };
  // Wide enough for five characters and a space, so the last text wraps as aa bb, cc dd, ee: three
  // lines of 20. An empty text still takes one line, and a word that is too long is not broken.
  const width = TextUtil.measureText('aa bb ', style).width + 1;
  const heights = ['', 'unbreakable', 'aa bb cc dd ee'].map((text) => TextUtil.sizeToFit(text, width, style));
  expect(heights).toEqual([20, 20, 60]);
});

test.each([
  ['aa bb', 'aa bb'],
  ['aa bb cc dd ee ff gg hh', 'aa bb cc...'],
])('"%s" trimmed to two lines is "%s"', (text, trimmed) => {
  // Attached to the page because a detached element has no layout to measure.
  const element = document.body.appendChild(document.createElement('div'));
  onTestFinished(() => element.remove());
  element.style.cssText = 'font: 16px monospace; width: 10ch';
  element.textContent = text;
  TextUtil.trimToLine(2, element);
  expect(element.textContent).toBe(trimmed);
});
