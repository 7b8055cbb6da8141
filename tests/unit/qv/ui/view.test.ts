/*
 * Covers how View turns its properties, template, events and anchors into an element. Assigned
 * properties wait for the next frame or for an explicit validate(), so the tests either await a
 * frame, call validate() or poll before they compare the markup. Model changes go through
 * $.observable and show without waiting.
 */
import { $ } from 'platform/page';
import { defineTemplate } from 'qv/core/template';
import { View } from 'qv/ui/view';
import { recordEvents, useStage } from 'support/screens';
import { expect, test, vi } from 'vitest';

const nextFrame = () => new Promise(requestAnimationFrame);
/**
 * The newlines around the paragraph are deliberate input: if they reached the page, the exact text
 * comparison of the stage would show them. Object() lets a null model through as an empty object.
 */
const nameTemplate = (model: unknown) => `\n<p>${Reflect.get(Object(model), 'name')}</p>\n`;

test('the options are drawn by the time the constructor returns', () => {
  const { el } = new View({ tagName: 'span', id: 'a', classes: 'one two', state: 'busy' });
  expect(el.outerHTML).toBe('<span id="a" class="one two state-busy last-state-default"></span>');
});

test('the changes of one turn are drawn together, and leave nothing of the values between', async () => {
  const view = new View({ className: 'first' });
  // Drawn once before the spy exists, so that the later assignment has a real data-old attribute
  // to remove and the spy counts just the second drawing.
  view.dataAttributes = { old: 1 };
  view.validate();
  const render = vi.spyOn(view, 'render');
  view.className = 'second';
  view.className = 'third';
  // "loading" is overwritten before a frame comes, so the last state stays "default", the one that
  // was really drawn.
  view.state = 'loading';
  view.state = 'done';
  view.dataAttributes = { row: 3 };
  await nextFrame();
  expect(render).toHaveBeenCalledOnce();
  expect(view.el.outerHTML).toBe('<div class="third state-done last-state-default" data-row="3"></div>');
});

test('a change of the model makes the element anew in its place, for every view of that model', () => {
  const model = { name: 'A' };
  const [view, other] = [1, 2].map(() => new View({ tmpl: nameTemplate, tmplModel: model }));
  const $stage = useStage().append('<i>[</i>', view.el, other.el, '<i>]</i>');
  $.observable(model).setProperty('name', 'B');
  expect($stage.text()).toBe('[BB]');
  // From here the view has a model of its own, so the next change of the shared one may reach only
  // the other view. The brackets prove that both kept their place.
  view.tmplModel = { name: 'own' };
  $.observable(model).setProperty('name', 'C');
  expect($stage.text()).toBe('[ownC]');
});

test('a template id leaves a placeholder until it has loaded', async () => {
  defineTemplate('QV_TEMPLATES/note', '<p class="note"></p>');
  const view = new View({ tmpl: 'QV_TEMPLATES/note' });
  const $stage = useStage().append(view.el);
  expect(view.tmpl).toBe('template!QV_TEMPLATES/note');
  expect(view.el.outerHTML).toBe('<div></div>');
  await expect.poll(() => $stage.children('.note').length).toBe(1);
});

test('an events map delegates to methods and functions until the view is destroyed', () => {
  const onPart = vi.fn();
  const view = new View({ tmpl: () => '<div><b></b></div>', events: { 'ping b': onPart, pong: 'invalidateSize' } });
  // The first ping hits the root, which the selector "b" does not match; the second hits the inner
  // element, so one call is expected.
  view.$el.trigger('ping').find('b').trigger('ping');
  expect(onPart.mock.contexts).toEqual([view]);

  const log = recordEvents(view, ['sizeChange']);
  view.$el.trigger('pong');
  view.validate();
  expect(log).toEqual(['sizeChange']);

  view.destroy();
  view.$el.find('b').trigger('ping');
  expect(onPart).toHaveBeenCalledOnce();
});

test('two opposite anchors win over a size, and what was not assigned reads from the element', () => {
  const view = new View();
  useStage().append(view.el);
  // With left 10 and right 30 the drawn width is 360, so the stage is 400 wide and the assigned 50
  // has no effect.
  Object.assign(view, { left: 10, right: 30, width: 50, top: 5, height: 20 });
  view.validate();
  expect(view.el.getBoundingClientRect()).toMatchObject({ left: 10, width: 360, top: 5, height: 20 });
  expect(view.bottom).toBe(25);
});
