/*
 * Drives a settings form through its DOM and checks that rows, model and events stay in step. A
 * test opens a form on a plain model object, finds rows and fields by part id, then types or taps
 * and reads back the model, the field values or an event log. The form is the root of a navigation
 * controller, because drill-down and child rows push further screens. Pushing, popping and row
 * resizing are polled for, whereas model writes are expected as soon as the event has been
 * handled. The last block runs with a device host and replaces its native date chooser.
 */
import { native } from 'platform/native';
import { $ } from 'platform/page';
import { NavigationController } from 'qv/ui/navigation-controller';
import { type SettingChange, SettingsViewController, type Specifier } from 'qv/ui/settings-view-controller';
import { useDeviceHost } from 'support/device';
import { useHand } from 'support/gestures';
import { plainScreen, useStage } from 'support/screens';
import { describe, expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';

/**
 * Titles and values pair up by index, so 0 is Small and 1 is Large.
 */
const SIZES = { titles: ['Small', 'Large'], values: [0, 1] };

/**
 * Places all items in one group. A key on that group leads the path of its items: name in the
 * group account is written to account.name. Layout is requested only once the element is on the
 * stage, and destruction is registered with the test so that it also happens after a failed
 * assertion.
 */
function open<Model extends object>(model: Model, items: Specifier[], key?: string) {
  const screen = new SettingsViewController({ model, groups: [{ type: 'group', key, items }] });
  const navigation = new NavigationController({ rootViewController: screen });
  useStage().append(navigation.$el);
  navigation.requestLayout();
  onTestFinished(() => navigation.destroy());
  return { screen, navigation };
}

/**
 * A row is found by its key and its field by the key plus _input. Child rows are the exception
 * below: they are found as 1, whatever their key.
 */
const part = (id: string) => $(`[data-part-id="${id}"]`);
/**
 * Setting a value by script raises no input event, so the event is triggered by hand. The field is
 * returned, which lets a caller chain a blur.
 */
const type = (key: string, text: string) => part(`${key}_input`).val(text).trigger('input');

test('typing writes the model, the model updates the row, and each has its event', () => {
  const model: { account?: { name?: string } } = {};
  const { screen } = open(model, [{ type: 'text', key: 'name' }], 'account');
  const log: string[] = [];
  for (const name of [SettingsViewController.EVENT_MODEL_INPUT, SettingsViewController.EVENT_MODEL_PROPERTY_CHANGE]) {
    screen.on(name, (_event, { path, value }: SettingChange) => log.push(`${name} ${path} ${value}`));
  }
  // The model has no account object yet, so this write has to create it on the way to name.
  type('name', 'Ann');
  expect(screen.sanitizedModel).toEqual({ account: { name: 'Ann' } });
  $.observable(model).setProperty('account.name', 'Bo');
  expect(part('name_input').val()).toBe('Bo');
  screen.model = { account: { name: 'Cy' } };
  // The replaced model must no longer be followed: stale may reach neither the field nor the log.
  // The replacement itself counts as a property change and is logged with Cy.
  $.observable(model).setProperty('account.name', 'stale');
  expect(part('name_input').val()).toBe('Cy');
  expect(log).toEqual([
    'settingInput account.name Ann',
    'settingsViewController.propertyChange account.name Bo',
    'settingsViewController.propertyChange account.name Cy',
  ]);
});

test('numbers are held within their bounds, 0 included, and a date field gives a date', () => {
  const { screen } = open({ count: 3, zoom: 900, depth: 7, day: new Date(2020, 0, 2) }, [
    { type: 'number', key: 'count', min: 0 },
    { type: 'range', key: 'zoom', min: 150, max: 300, fieldInput: true },
    { type: 'range', key: 'depth', min: -50, max: 0, fieldInput: true },
    { type: 'date', key: 'day' },
  ]);
  // 900 is cut to 300 and 7 to 0. The second case shows that a maximum of 0 is a real bound and
  // not a missing one.
  expect(['zoom', 'depth', 'day'].map((key) => part(`${key}_input`).val())).toEqual(['300', '0', '2020-01-02']);
  // -5 is raised to the minimum 0, and after the lone minus sign the model must still hold that 0.
  type('count', '-5');
  type('count', '-');
  // Once emptied and left, the range field falls back to its minimum of 150, while the plain
  // number field further down becomes undefined when emptied.
  type('zoom', '').trigger('blur');
  type('day', '2021-03-04');
  const { count, zoom, day } = screen.model;
  expect([count, zoom, day]).toEqual([0, 150, new Date(2021, 2, 4)]);
  type('count', '');
  expect(screen.model.count).toBeUndefined();
});

test('a password is in its field, but not in the markup', () => {
  const { screen } = open({ secret: 'hunter2' }, [{ type: 'password', key: 'secret' }]);
  expect(part('secret_input').val()).toBe('hunter2');
  // outerHTML shows attributes but not the live value property, so this fails if the password is
  // ever rendered as a value attribute.
  expect(screen.el.outerHTML).not.toContain('hunter2');
});

test('after one digit too many in the year, field and model still agree', async () => {
  const { screen } = open({ day: new Date(2020, 0, 2) }, [{ type: 'date', key: 'day' }]);
  part('day_input')[0].focus();
  // Eight digits fill day, month and year, in an order that depends on the locale; the ninth is
  // one too many for the year.
  await userEvent.keyboard('030420215');
  // The expectation is built from what the field now holds, so neither the locale nor the
  // browser's handling of the ninth digit matters. T00:00 makes the text parse as local time; a
  // bare date would be read as UTC.
  expect(screen.model.day).toEqual(new Date(`${part('day_input').val()}T00:00`));
});

test('a conditional row comes and goes with a switch', async () => {
  const hand = useHand();
  open({ on: false }, [
    { type: 'checkbox', key: 'on', title: 'On' },
    { type: 'text', key: 'extra', conditions: [{ type: 'EQUAL_TO', key: 'on', value: true }] },
  ]);
  // A height of 0, not undefined, means that the hidden row is still in the DOM. The last visible
  // row must carry the end styling in its place.
  expect([part('extra').height(), part('on').hasClass('state-last')]).toEqual([0, true]);
  await hand.tap($('.qv-switch')[0]);
  await expect.poll(() => part('extra').height()).toBe(44);
});

test('a drill-down choice in a keyed group writes its full path, pops back and shows its title', async () => {
  const items = [{ type: 'radio', key: 'size', drill: true, ...SIZES }];
  const { screen, navigation } = open({ look: { size: 1 } }, items, 'look');
  part('size').trigger('tap');
  await expect.poll(() => $('.state-selected .type-radio').text().trim()).toBe('Large');
  // This picks Small, whose value 0 must be written although it is falsy.
  $('.type-radio').first().trigger('tap');
  await expect.poll(() => navigation.topViewController === screen).toBe(true);
  expect([screen.sanitizedModel, part('size').find('.detail').text()]).toEqual([{ look: { size: 0 } }, 'Small']);
});

test('the arrow of a multiple choice opens its screen without selecting', async () => {
  const child = plainScreen('Child');
  const titles = ['Plain', { title: 'Nested', childViewController: child }];
  const { screen, navigation } = open({ picks: [] }, [{ type: 'multi', key: 'picks', titles, values: ['a', 'b'] }]);
  $('.type-checkbox').first().trigger('tap');
  // The arrow lies inside the second row, so its tap must not also count as a tap on the row;
  // otherwise b would join a in the picks.
  $('.type-checkbox .accessory-view.right').trigger('tap');
  await expect.poll(() => navigation.topViewController === child).toBe(true);
  expect(screen.model.picks).toEqual(['a']);
});

test('buttons and bare child rows report their keys, also after their specifier has changed', () => {
  const button = { type: 'button', key: 'go', title: 'Go' };
  const { screen } = open({}, [button, { type: 'child', key: 'more', title: 'More' }]);
  const log: string[] = [];
  screen.on('button child', ({ type: name }, key: string) => log.push(`${name} ${key}`));
  $.observable(button).setProperty('title', 'Stop');
  // The combined set is in document order, so go is logged before more.
  part('go').add(part('1')).trigger('tap');
  expect([part('go').text().trim(), log]).toEqual(['Stop', ['button go', 'child more']]);
});

test.each([{}, { modalTransitionStyle: 'slide' }, { modalPresentationStyle: 'formSheet' }])(
  'a child row with %o opens a form on its own part of the model',
  async (style) => {
    const groups = [{ type: 'group', items: [{ type: 'text', key: 'city' }] }];
    // The key of the child row leads the paths of the form it opens: city is written to
    // address.city, and the address object is created when first needed.
    const { screen } = open({}, [{ type: 'child', key: 'address', title: 'Address', groups, ...style }]);
    onTestFinished(() => void $('.popover, .popover-shade').remove());
    part('1').trigger('tap');
    await expect.element(part('city_input')[0]).toBeInViewport();
    type('city', 'Oslo');
    expect(screen.sanitizedModel).toEqual({ address: { city: 'Oslo' } });
  },
);

test('the all/none bar stands below the form and calls the screen', () => {
  const { screen } = open({}, []);
  const [all, none] = [vi.spyOn(screen, 'allButtonTouchUpInside'), vi.spyOn(screen, 'noneButtonTouchUpInside')];
  // Object.assign sets the bar before the groups and returns the screen, so layout can be chained.
  Object.assign(screen, { allNoneButtonsTabBar: { allLabel: 'Every', noneLabel: 'No' }, groups: [] }).layout();
  // The selector also matches every ancestor of the label; the last match is the innermost
  // element.
  const $button = screen.$el.find(':contains(Every)').last().trigger('tap');
  expect([all, none].map(({ mock }) => mock.calls.length)).toEqual([1, 0]);
  // Without a scroller this is NaN, which makes the comparison below fail instead of passing by
  // accident.
  const formBottom = screen.scroller?.el.getBoundingClientRect().bottom ?? Number.NaN;
  expect($button[0].getBoundingClientRect().top).toBeGreaterThanOrEqual(formBottom);
});

test('outside text shows literally wherever it goes', () => {
  // Contains a quote and bracket that would end an attribute, an element, an ampersand, a template
  // expression and a script block, so each kind of interpretation would change the text.
  const text = '"><b>&{{:1+1}}</b><qv_script>throw 1</qv_script>';
  const group = { type: 'group', title: '', className: text };
  const items = ['textarea', 'text', 'title', 'range', 'radio', 'buttonBar'].map((kind) => {
    return { type: kind, key: kind, title: text, className: text, titles: [text], values: [text] };
  });
  const { screen } = open({ textarea: text, text, title: text }, []);
  screen.groups = [Object.assign(group, { items })];
  // The title starts empty and is changed after rendering, so the update path is covered as well
  // as the first rendering.
  $.observable(group).setProperty('title', text);
  expect(screen.$el.find('b')).toHaveLength(0);
  const texts = screen.$el
    .find('header, .title, .detail, .qv-button')
    .toArray()
    .map((element) => element.textContent);
  // A set reduces equal texts to one member, so a single altered copy anywhere would add a second
  // and fail.
  expect(new Set([...texts, part('textarea_input').val(), part('text_input').val()])).toEqual(new Set([text]));
});

test('characters that XML forbids are dropped from a title, and cost no row', () => {
  open({}, [{ type: 'title', key: 'name', title: 'a\0\u0001\uFFFFb' }]);
  expect(part('name').find('.title').text()).toBe('ab');
});

describe('on a device with a date chooser', () => {
  useDeviceHost();

  test('a chooser that gives no answer leaves the date alone', () => {
    const answers = [undefined, new Date(2022, 5, 6)];
    Object.assign(native.device ?? {}, { platform: 'Android' });
    // The stub answers synchronously, first with undefined and then with 6 June 2022 (months count
    // from 0), so no polling is needed after the taps.
    native.datePicker = { show: (_options, onChosen) => onChosen(answers.shift()) };
    const { screen } = open({ day: new Date(2020, 0, 2) }, [{ type: 'date', key: 'day' }]);
    part('day').trigger('tap');
    expect(screen.model.day).toEqual(new Date(2020, 0, 2));
    part('day').trigger('tap');
    expect(part('day_input').val()).toBe('2022-06-06');
  });
});
