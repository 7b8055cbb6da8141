/*
 * Exercises View2 through its validation cycle, templates, model binding, Pixi companion and
 * animations. The first group replaces real frames by frames(), so a test decides when pending
 * changes are applied: it assigns properties, advances, then reads the element. The tests after
 * that group run on real time and therefore await promises or poll. Mounted views sit in a
 * positioned box of 300 by 200 pixels, which is the basis for the expected sizes.
 */
import { $ } from 'platform/page';
import { setProperties } from 'platform/set-properties';
import { loadTemplate } from 'qv/core/template';
import { ViewEvent } from 'qv/events/view-event';
import { PixiView } from 'qv/ui/pixi-view';
import { View2 } from 'qv/ui/view2';
import type { Changes } from 'qv/ui/viewClasses/validating-view';
import { frames, useFrames } from 'support/frames';
import { describe, expect, onTestFinished, test, vi } from 'vitest';

function mount<View extends View2>(view: View): View {
  // Reading view.el here builds the element if it does not exist yet, so a test about late
  // building must not use this helper.
  const $box = $('<div style="position: relative; width: 300px; height: 200px">').append(view.el).appendTo('body');
  onTestFinished(() => void $box.remove());
  return view;
}

describe('frame by frame', () => {
  useFrames();

  test('changes between two frames cost one validation, in the order render, size, position, layout', () => {
    const steps: unknown[] = [];
    class Logged extends View2 {
      override render(changes: Changes) {
        super.render(changes);
        steps.push(changes && Object.keys(changes));
        // An invalidation from within render() must neither start another validation nor turn up
        // as a change later; the extra frames would expose both.
        this.invalidateProperty('again');
      }
      override position() {
        steps.push('position');
      }
      override layout() {
        steps.push('layout');
      }
    }
    const view = mount(new Logged()).on(ViewEvent.SIZE_CHANGE, () => steps.push('size'));
    frames(3);
    Object.assign(view, { x: 10, y: 20, rotation: 30 });
    frames(3);

    // The first render receives null, meaning everything, and the second just the changed names.
    // Moving and rotating repeat neither size, position nor layout. As position() is overridden
    // without calling super, the transform must be written elsewhere.
    expect(steps).toEqual([null, 'size', 'position', 'layout', ['x', 'y', 'rotation']]);
    expect(view.el.style.transform).toBe('translate(10px, 20px) rotate(30deg)');
    expect(view.el.style.position).toBe('absolute');
  });

  test('a view that is first built by its own validation is rendered whole', () => {
    // Not mounted on purpose: the element is first asked for during the frame, and the class name
    // must still arrive although no later change announces it.
    const view = new View2({ className: 'card', events: {} });
    frames();
    expect(view.$el.hasClass('card')).toBe(true);
  });

  test('classes, states and data attributes replace what was rendered, however often they changed since', () => {
    const view = mount(new View2({ classes: 'a', dataAttributes: { old: 1 } }));
    frames();
    Object.assign(view, { className: 'b', state: 'pressed' });
    // Replaces values that were never rendered. Removal has to go by what is on the element, so
    // "a" and data-old disappear, "b" leaves no trace, and the last state is "default", not
    // "pressed".
    Object.assign(view, { className: 'c', state: 'selected', dataAttributes: { row: 2 } });
    frames();
    expect(view.el.className).toBe('c state-selected last-state-default');
    expect({ ...view.el.dataset }).toEqual({ row: '2' });
  });

  test('two anchors stretch the element and overrule its width', () => {
    const view = mount(new View2({ width: 50 }));
    frames();
    Object.assign(view, { left: 10, right: 20, width: '10%' });
    frames();
    // The box gives 300 - 10 - 20 = 270 pixels. The inline width is cleared so that the anchors
    // take effect, yet the assigned "10%" remains readable.
    expect([view.el.style.width, view.pixelWidth, view.explicitWidth]).toEqual(['', 270, '10%']);
  });

  test('measuring finds the natural size and leaves the assigned one', () => {
    const view = mount(new View2({ tmpl: () => '<div><div style="height: 33px"></div></div>', height: 100 }));
    frames();
    // The content is 33 pixels high while the element is set to 100, so measuring has to lift the
    // assigned height for a moment and put it back.
    expect([view.measuredHeight, view.el.offsetHeight]).toEqual([33, 100]);
  });

  test('a change of the model rebuilds the element in place, with its handlers, until the view is destroyed', () => {
    const model = { name: 'first' };
    const onClick = vi.fn();
    // The template reads the model from the closure, so the text changes only if the template is
    // run again.
    const tmpl = () => `<p><b data-part-id="name">${model.name}</b></p>`;
    const view = mount(new View2({ tmpl, tmplModel: model, events: { 'click b': onClick } }));
    expect(view.getPart('name').text()).toBe('first');

    $.observable(model).setProperty('name', 'second');
    frames();
    // A further validation after the rebuild checks that it works on the new element and does not
    // bring the old one back.
    view.invalidateProperty();
    frames();
    view.getPart('name').trigger('click');
    expect([view.el.isConnected, view.getPart('name').text()]).toEqual([true, 'second']);
    expect(onClick.mock.contexts).toEqual([view]);

    // After destroy() the model and the part are still poked: the text stays "second" and the
    // click count stays at one.
    view.destroy();
    $.observable(model).setProperty('name', 'third');
    view.getPart('name').trigger('click');
    expect(view.$el.text()).toBe('second');
    expect(onClick).toHaveBeenCalledOnce();
  });

  test('the companion follows place, size and visibility', () => {
    const view = mount(new View2({ height: 40 }));
    // Fetched before the changes, so they have to reach an existing companion. Its x of 10 comes
    // from left, and its width of 270 from both anchors.
    const companion = view.pixiView;
    Object.assign(view, { left: 10, right: 20, y: 5, visible: false });
    frames();
    expect(companion).toBeInstanceOf(PixiView);
    expect(companion).toMatchObject({ x: 10, y: 5, width: 270, height: 40, visible: false });
  });
});

test('a template named by its id replaces a placeholder once it has loaded', async () => {
  const view = mount(new View2({ tmpl: 'QV_TEMPLATES/qv/ui/popover' }));
  // Kept for comparison by identity: the loaded template must produce a different element and take
  // over the placeholder's position in the page.
  const placeholder = view.el;
  // Fetching the catalogue can take a busy machine longer than a poll waits.
  await loadTemplate('QV_TEMPLATES/qv/ui/popover');
  await expect.poll(() => view.el).not.toBe(placeholder);
  expect([view.el.isConnected, placeholder.isConnected]).toEqual([true, false]);
});

test('after an animation its end values are the view’s own', async () => {
  const view = mount(setProperties(new View2({ width: 10 }), { y: 7 }));
  const order: string[] = [];
  view.on(ViewEvent.ANIMATION_START, () => order.push('start'));
  view.on(ViewEvent.ANIMATION_COMPLETE, () => order.push('complete'));
  // Callbacks added with done() run before the listeners of ANIMATION_COMPLETE, so code in done()
  // cannot rely on what those listeners do.
  await view.animate({ x: 100, width: 60, right: 50, duration: 30 }).done(() => order.push('resolved'));

  expect(order).toEqual(['start', 'resolved', 'complete']);
  expect([view.x, view.width, view.right, view.__animating]).toEqual([100, 60, 50, false]);
  expect(view.el.style.transform).toBe('translate(100px, 7px)');
});

test('a place that is assigned during an animation overrules it, also the one from before', async () => {
  const view = mount(setProperties(new View2({ width: 10 }), { x: 5, y: 7 }));
  const animation = view.animate({ x: 100, y: 100, width: 60, duration: 30 });
  // x is assigned the value it had before the animation. Comparing with the old value would miss
  // this, and x would end at 100. The width is not touched, so it still ends at the animated 60.
  Object.assign(view, { x: 5, y: 20 });
  await animation;
  await expect.poll(() => view.el.style.transform).toBe('translate(5px, 20px)');
  expect([view.x, view.y, view.width]).toEqual([5, 20, 60]);
});
