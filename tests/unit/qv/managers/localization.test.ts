import { LegacyResourceManager } from 'qv/managers/resource-manager';
import { ResourceManager } from 'qv/managers/resource-manager2';
import { getString, LocalizationStringHandler } from 'qv/utils/localization-string-handler';
import { loadStrings } from 'support/strings';
import { beforeEach, expect, test, vi } from 'vitest';

const SUPPORTED = 'en es de fr it ja ko pt ru tr zh zh-tw en-XA'.split(' ');
const strings = LocalizationStringHandler.getInstance();

beforeEach(() => void vi.spyOn(console, 'warn').mockReturnValue());

test.each([
  ['de-AT', 'de'],
  ['sv-SE', 'en'],
  [undefined, 'en'],
  ['en-xa', 'en-XA'],
  ['zh-CN', 'zh'],
  ['zh-TW', 'zh-tw'],
  ['zh-HK', 'zh-tw'],
  ['zh-Hant-TW', 'zh-tw'],
])('the language %s reads the folder %s', (language, folder) => {
  expect(ResourceManager.determineSupportedLocaleChain([language], SUPPORTED)).toEqual([folder]);
});

test('a language falls back to a regional locale, and a header is ordered by quality', () => {
  expect(ResourceManager.getFallback('zh-SG', ['en', 'zh-tw'])).toBe('zh-tw');
  expect(ResourceManager.localeChainFromAcceptLanguageHeader('fr;q=0.5, de, en; q=0.8')).toEqual(['de', 'en', 'fr']);
  expect(LegacyResourceManager.get_supportedLocaleChain()).toEqual(['en']);
});

test.each([
  ['de-AT', 'Abbrechen'],
  ['sv', 'Cancel'],
  ['en-XA', '[!!Çåñçéļ!!]'],
])('in %s "Cancel" reads "%s"', async (language, text) => {
  await loadStrings(language);
  expect(getString('Cancel')).toBe(text);
});

test('a bundle that cannot be fetched fails the load and leaves the texts in use', async () => {
  await loadStrings('de');
  const resources = ResourceManager.getInstance();
  resources.unload();
  await expect(Promise.resolve(resources.load(['missing']))).rejects.toMatchObject({ status: 404 });
  expect(getString('Cancel')).toBe('Abbrechen');
});

test.each([
  ['app.Title', 'Titel'],
  ['app.No such text', 'No such text'],
  ['Cancel.length', 'length'],
  ['Empty', 'Empty'],
  ['constructor', 'constructor'],
  ['Raw', '%d%%'],
  ['', ''],
])('the key "%s" gives "%s"', (key, text) => {
  strings.keys = { Cancel: 'Abbrechen', Empty: '', Raw: '%d%%', app: { Title: 'Titel' } };
  expect(getString(key)).toBe(text);
});

test.each([
  ['%0 of %1', [3, 0], '3 of 0'],
  ['%s/%s', ['$&', 'b'], '$&/b'],
  ['%1 %s', ['x', 'y'], 'y y'],
  ['%2', ['x', 'y'], '%2'],
  ['100%% of %0', ['all'], '100% of all'],
  ['a%%%%b', ['-'], 'a-b'],
])('"%s" with %j gives "%s"', (text, args, result) => {
  strings.keys = { text };
  expect(getString('text', ...args)).toBe(result);
});

test('a text for HTML is escaped with its arguments', () => {
  strings.keys = { text: '"%0"\u00a0&' };
  expect(strings.getHtmlString('text', '<b>')).toBe('"&lt;b&gt;"&nbsp;&amp;');
});
