/*
 * Tests screens and navigation items whose content comes from templates. A TemplateViewController
 * maps its model to template data, renders again when others change the model, and stays as it is
 * when it makes the change through updateModel(). The navigation tests check which parts a
 * template fills and that event handlers are not bound twice.
 */
import { $ } from 'platform/page';
import { defineTemplate } from 'qv/core/template';
import { NavigationBar } from 'qv/ui/navigation-bar';
import { NavigationItem } from 'qv/ui/navigation-item';
import { TemplateNavigationItem } from 'qv/ui/template-navigation-item';
import { type TemplateModelMap, TemplateViewController } from 'qv/ui/template-view-controller';
import { useStage } from 'support/screens';
import { loadStrings } from 'support/strings';
import { beforeAll, expect, onTestFinished, test, vi } from 'vitest';

beforeAll(() => loadStrings());

/**
 * This template prints just the data it receives, so the text of the screen shows what the model
 * map produced.
 */
const asJson = (data: unknown) => `<div>${JSON.stringify(data)}</div>`;
const report = { name: 'A', details: { size: 3 } };

// An object renames properties and drops those it does not list, a text picks one property, and a
// function computes the data, here 3.
test.each<[TemplateModelMap<typeof report>, unknown]>([
  [{ name: 'title' }, { title: 'A' }],
  ['details', { size: 3 }],
  [({ details }) => details.size, 3],
])('the model map %o gives the template %o', (tmplModelMap, data) => {
  expect(new TemplateViewController({ tmpl: asJson, model: report, tmplModelMap }).el.textContent).toBe(
    JSON.stringify(data),
  );
});

test('an assigned model is followed, except for the changes that the screen makes itself', () => {
  const model = structuredClone(report);
  const screen = new TemplateViewController({ tmpl: asJson });
  const $stage = useStage().append(screen.el);
  screen.model = model;
  // The spy starts after the first rendering. The change to "B" is the one call it may count:
  // neither the two updates by the screen nor the change after destroy() may add another.
  const initialize = vi.spyOn(screen, 'initialize');
  $.observable(model).setProperty('name', 'B');
  expect($stage.children('.view-controller').text()).toBe(JSON.stringify(model));

  const paths: string[] = [];
  // Other listeners must still hear of the screen's own updates, with the full path "details.size"
  // for a nested property.
  $(model).on('propertyChange', (_event, { path }) => void paths.push(path));
  screen.updateModel('name', 'C');
  screen.updateModel('details.size', 4);
  expect([model, paths]).toEqual([{ name: 'C', details: { size: 4 } }, ['name', 'details.size']]);

  screen.destroy();
  $.observable(model).setProperty('name', 'D');
  expect(initialize).toHaveBeenCalledOnce();
});

test('a navigation template fills the parts that it has, and the item cannot be exchanged', () => {
  const screen = new TemplateViewController({ navTmpl: () => '<div><b data-part-id="leftContent">L</b></div>' });
  screen.navigationItem.rightContent = 'kept';
  // This assignment must have no effect, as the checks below still find the template's "L" and the
  // content set before.
  screen.navigationItem = new NavigationItem();
  expect(screen.navigationItem.elementsOf('leftContent').text()).toBe('L');
  expect(screen.navigationItem.rightContent).toBe('kept');
});

test('a template item keeps each handler bound once, however often it renders', () => {
  const tmpl = defineTemplate(
    'test/item',
    `<div><div class="leftContent">{{:~backButton()}}</div><div class="middleContent"> {{>title}} </div>
     <div class="rightContent"><button class="part-done"></button></div></div>`,
  );
  const [onDone, eventContext] = [vi.fn(), {}];
  const item = new TemplateNavigationItem({ tmpl, eventContext, events: { 'tap .part-done': onDone } });
  const bar = new NavigationBar({ container: useStage() });
  onTestFinished(() => bar.empty());
  bar.pushNavigationItem(item);
  // Rendering twice would run the handler twice if each rendering bound it anew. The spaces around
  // the title in the template must not end up in the content.
  item.tmplModel = { title: 'one' };
  item.tmplModel = { title: 'two' };
  expect(item.middleContent).toBe('two');

  item.elementsOf('leftContent').find('.back').trigger('tap');
  item.elementsOf('rightContent').find('button').trigger('tap');
  item.undelegateEvents();
  item.elementsOf('rightContent').find('button').trigger('tap');
  // There is one entry per call, holding its "this" value. So the handler ran once, on the given
  // context, and the tap after undelegateEvents() did not reach it.
  expect(onDone.mock.contexts).toEqual([eventContext]);
});
