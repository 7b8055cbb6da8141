/*
 * Follows templates from their text to rendered HTML: scanning for what they need, loading from
 * the bundle or by request, helper functions, and a renderer that keeps its element current.
 * Loading a template also loads the sub-templates and classes it names, so rendering and KORM can
 * then run without waiting.
 */
import { $ } from 'platform/page';
import { scanTemplate } from 'platform/template-scan';
import { KORM } from 'qv/core/korm';
import { Modules } from 'qv/core/modules';
import { defineTemplate, loadTemplate, resolveTemplate, templatePaths } from 'qv/core/template';
import { TemplateRenderer } from 'qv/core/template-renderer';
import { LocalizationStringHandler } from 'qv/utils/localization-string-handler';
import pinRegistration from 'templates/qv/account/pin-registration.html';
import { expect, onTestFinished, test, vi } from 'vitest';

/** Answers requests for templates that are not in the bundle. */
function serveTemplates(texts: Record<string, string>): void {
  const { open } = XMLHttpRequest.prototype;
  vi.spyOn(XMLHttpRequest.prototype, 'open').mockImplementation(function (this: XMLHttpRequest, method, url) {
    const text = texts[String(url).replace(`${templatePaths.QV_TEMPLATES}/`, '')];
    open.call(this, method, text === undefined ? url : `data:text/html,${encodeURIComponent(text)}`, true);
  });
}

test('a template names its sub-templates and classes', () => {
  const text = `{{for rows tmpl="a"/}} {{include
      tmpl='a'/}} {{for rows tmpl="#inPage"/}} {{for rows tmpl=variable/}}
    <qv_Class className="qv.ui.First"/><QV_CLASS tmpl="b" className='qv.ui.NavigationBar'/>
    <qv_Class className=unquoted/>`;
  // A name used twice is listed twice. Ids of in-page templates and variables are left out, as
  // neither names a template to load, and tmpl counts only inside template tags, so b does not
  // appear.
  expect(scanTemplate(text)).toEqual({ templates: ['a', 'a'], classes: ['qv/ui/navigation-bar'] });
});

test('an imported template renders at once and brings its classes', () => {
  const { el, keypad } = KORM.instantiate(pinRegistration({ instruction: '<Enter> & go' }));
  // The instruction is escaped when rendered, and parsing the markup turns it back into the same
  // text.
  expect(el.querySelector('h1')?.textContent).toBe('<Enter> & go');
  expect(keypad?.constructor).toBe(Modules.get('qv/ui/keypad'));
});

test('a template of the bundle is loaded by its id', async () => {
  const id = 'template!QV_TEMPLATES/qv/ui/popover';
  // Nothing earlier in these tests may load the popover template, or it would already resolve
  // here.
  expect(resolveTemplate(id)).toBeUndefined();
  expect(await loadTemplate(id)).toBe(resolveTemplate(id));
});

test('any other is fetched, with its sub-templates and classes', async () => {
  serveTemplates({
    'list.html': '<ul>{{for rows tmpl="QV_TEMPLATES/row"/}}</ul>',
    'row.html': '<li>{{>#data}}<qv_Class className="qv.ui.Popover"/></li>',
  });
  const template = await loadTemplate('QV_TEMPLATES/list');
  // Rendering leaves the KORM tag as text; only its class has been loaded, ready for a later
  // instantiate.
  expect(template({ rows: [1] })).toBe('<ul><li>1<qv_Class className="qv.ui.Popover"/></li></ul>');
  expect(Modules.get('qv/ui/popover')).toBeTypeOf('function');
});

test('a missing sub-template fails the load each time, and an empty one does not', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  serveTemplates({ 'broken.html': '{{include tmpl="QV_TEMPLATES/gone"/}}', 'empty.html': '' });
  // The second attempt shows that a failed load is not remembered as a success. The message names
  // the sub-template first and then the template that asked for it.
  for (const _attempt of [1, 2]) {
    await expect(loadTemplate('QV_TEMPLATES/broken')).rejects.toThrow(/'QV_TEMPLATES\/gone'.*\/broken.*status: 404/s);
  }
  expect((await loadTemplate('QV_TEMPLATES/empty'))({})).toBe('');
});

// Output through {{> is escaped, through {{: it is not. A string without a translation falls back
// to the last part of its key. In the third case {"a":1} is merged with b: 2, and the keys are
// then renamed by names. The text 'body' would also be a valid selector, yet it renders as plain
// text.
test.each([
  ['{{>~getString("Of", 1)}} {{loc:"app.Missing"}}', '1 &lt; 2 Missing'],
  ['{{:~String.classify("ROVEN")}} {{:~String.replace("a-b", "-", "+")}}', 'roven a+b'],
  ['{{:~toString(~map(~merge(~parseJSON(json), ~eval("{b: 2}")), names))}}', '{"x":1,"y":2}'],
  ['{{:~formatDate(date)}} {{:~formatDate(date, "YYYY")}} {{:~getTypeof(json)}}', 'Sep 4, 1986 8:30 PM 1986 string'],
  ['{{image_tag "a.png" class="icon"/}}', '<img src="/assets/image/a.png" class="icon" />'],
  ['body', 'body'],
])('%s renders', (text, html) => {
  vi.spyOn(console, 'warn').mockReturnValue();
  LocalizationStringHandler.getInstance().keys = { Of: '%0 < 2' };
  // Months count from 0, so 8 is September, and the date is in local time, which keeps the result
  // independent of the time zone.
  const data = { json: '{"a":1}', names: { a: 'x', b: 'y' }, date: new Date(1986, 8, 4, 20, 30) };
  expect(defineTemplate('helpers', text)(data)).toBe(html);
});

test('a renderer replaces its element in place on every assignment', async () => {
  const $page = $('<div><script id="count" type="text/x-jsrender"><i>{{:length}}</i></script></div>').appendTo('body');
  onTestFinished(() => void $page.remove());
  const renderer = new TemplateRenderer();
  $page.append(renderer.el);
  const shown = () => $page.children(':not(script)').text();

  renderer.tmpl = '#count';
  renderer.data = ['a', 'bcd'];
  // The template runs once per item, giving the lengths 1 and 3; with the layout 'false' it runs
  // once for the array, whose length is 2.
  expect(shown()).toBe('13');
  renderer.layout = 'false';
  expect(shown()).toBe('2');

  serveTemplates({ 'late.html': '<p>{{:length}} late<qv_Object instanceId="made"/></p>' });
  renderer.tmpl = 'QV_TEMPLATES/late';
  renderer.hasKORM = true;
  renderer.data = [];
  // The template arrives later than the data, so the test polls; the in-page one above was there
  // at once.
  await expect.poll(shown).toBe('0 late');
  expect(renderer).toMatchObject({ tmpl: 'template!QV_TEMPLATES/late', view: { made: {} } });
});
