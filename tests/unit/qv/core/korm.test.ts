/*
 * Builds objects and elements from KORM markup and checks the resulting graph, the markup that is
 * refused and the text form of XML documents. A class name in the markup is turned into a module
 * id, and the class is looked up under that id, so classes are registered or defined before the
 * markup naming them is instantiated. The result holds the root element as el and the built
 * instances under their instanceId.
 */
import { toModuleId } from 'platform/module-id';
import { KORM } from 'qv/core/korm';
import { Modules } from 'qv/core/modules';
import { register } from 'qv/utils/register';
import { XmlUtil } from 'qv/utils/xml-util';
import { expect, test, vi } from 'vitest';

/**
 * Keeps its constructor arguments and shows its label only in validate, so a test can tell what
 * was passed, what was set and whether validation ran.
 */
class TestBadge {
  readonly el = document.createElement('b');
  readonly args: unknown[];
  label = 'default';

  constructor(...args: unknown[]) {
    this.args = args;
  }

  /**
   * No test calls this: the text 'new' in the built HTML shows that instantiate does so after
   * setting the label.
   */
  validate(): void {
    this.el.textContent = this.label;
  }
}
register('qv.test.TestBadge', TestBadge);

// Only the last part of a dotted name changes to lower case with hyphens; the folder
// tableViewClasses keeps its capital. A name already written as a path passes through unchanged.
test.each([
  ['qv.ui.tableViewClasses.TableViewDataSource', 'qv/ui/tableViewClasses/table-view-data-source'],
  ['qv.ui.keypad', 'qv/ui/keypad'],
  ['qv/ui/text-input', 'qv/ui/text-input'],
])('the class %s lives in %s', (className, id) => {
  expect(toModuleId(className)).toBe(id);
});

test('instances take their place amid HTML, and text stays text', () => {
  const { el, badge, ...others } = KORM.instantiate<{ badge: TestBadge }>(
    '<li class="row" instanceId="no"><i/>&lt;img&gt;\u0007–<!-- note -->' +
      '<qv_Class className="qv.test.TestBadge" instanceId="badge" label="new"/><svg viewBox="0 0 1 1"><g/></svg></li>',
  );
  expect(el).toBeInstanceOf(HTMLLIElement);
  // The comment and the control character are gone, and the escaped img is still text rather than
  // an element. SVG children need their own namespace, which the SVGGElement check below proves.
  expect(el.innerHTML).toBe('<i></i>&lt;img&gt;–<b>new</b><svg viewBox="0 0 1 1"><g></g></svg>');
  expect(el.querySelector('b')).toBe(badge.el);
  expect(el.querySelector('g')).toBeInstanceOf(SVGGElement);
  // An instanceId on a plain HTML element is not collected, so 'no' is absent.
  expect(others).toEqual({});
});

test('properties, arguments and scripts build a graph of objects', () => {
  const { el, root, inner, list } = KORM.instantiate(`<?xml version="1.0"?>
    <qv_Object instanceId="root" flag="false">
      <qv_property name="width" type="Number" value="12.5px"/>
      <qv_property name="list" type="Array" instanceId="list">
        <qv_Number>abc</qv_Number> <qv_String><![CDATA[<a>]]></qv_String>
      </qv_property>
      <qv_property name="typed" type="qv/test/test-badge"><qv_property name="label" value=""/></qv_property>
      <qv_property name="child">
        <qv_Class className="qv.test.TestBadge" instanceId="inner">
          <qv_arguments><qv_Number>7</qv_Number><qv_Object/></qv_arguments>
        </qv_Class>
      </qv_property>
      <qv_script>this.twice = this.width * 2;</qv_script>
    </qv_Object>`);

  // The root is a plain object without an element. An attribute stays a string, whereas a property
  // typed Number is parsed up to the first character that does not fit: 12.5px gives 12.5. The
  // script sees the width already set, hence twice is 25.
  expect(el).toBeUndefined();
  expect(list).toEqual([Number.NaN, '<a>']);
  expect(inner).toMatchObject({ args: [7, {}] });
  expect(root).toMatchObject({
    flag: 'false',
    width: 12.5,
    twice: 25,
    list,
    child: inner,
    typed: { label: 'default' },
  });
});

// Markup must be well-formed XML, so an unclosed br is refused although HTML allows it. A module
// that was never defined and one defined as undefined fail with different messages.
test.each([
  ['<p><br></p>', 'KORM Error. Invalid XML.'],
  ['', 'KORM Error. Invalid XML.'],
  ['<qv_Class className="qv.test.NotLoaded"/>', "Tried to require 'qv/test/not-loaded' but failed"],
  ['<qv_Class className="qv/test/empty"/>', 'KORM expects modular code.'],
])('"%s" fails', (markup, message) => {
  vi.spyOn(console, 'error').mockReturnValue();
  Modules.define('qv/test/empty', undefined);
  expect(() => KORM.instantiate(markup)).toThrow(message);
});

test('a class that is null builds nothing, and says so', () => {
  const error = vi.spyOn(console, 'error').mockReturnValue();
  // Unlike undefined, null does not throw: the element is left out, the rest is built and an error
  // is logged.
  Modules.define('qv/test/gone', null);
  expect(KORM.instantiate('<p><qv_Class className="qv.test.Gone" a="1"/></p>').el.outerHTML).toBe('<p></p>');
  expect(error).toHaveBeenCalledWith('KORM Error. Class does not exist: qv.test.Gone.\n');
});

test('a built document keeps awkward values through text and back', () => {
  const xml = XmlUtil.createDocument('parameters');
  XmlUtil.appendNewElement(xml, 'currentValue', { key: 1, value: '"<&' });
  const [value] = XmlUtil.find(XmlUtil.serialize(xml), 'currentValue');
  expect([value.getAttribute('key'), value.getAttribute('value')]).toEqual(['1', '"<&']);
});
