/*
 * Exercises the scroll-view framework and its scene-graph classes, from events and copying to
 * layout, focus, animation and the shared renderer. Views may apply a change later, so several
 * tests call validate() or let frames pass before they read the result. The focus and the shared
 * renderer are state beyond a single view, which makes the order of calls in their tests matter.
 */
import { BaseTexture, RENDERER_TYPE, Sprite, Texture } from 'pixi.js-legacy';
import { setProperties } from 'platform/set-properties';
import { frames, useFrames } from 'support/frames';
import { framework, loadSceneGraph } from 'tour/framework/scroll-view.built';
import { expect, test, vi } from 'vitest';

const { ArrayUtil, EventSource, ObjectUtil, ScrollView, View, View2 } = framework;
/**
 * Awaited at the top level because the table of the first test needs PixiView while the tests are
 * being collected.
 */
const { PixiUtil, PixiView, RendererProvider } = await loadSceneGraph();

useFrames();

test.each([EventSource, View2, PixiView])('no handler of a %o can stop the others', (Source) => {
  const [source, last] = [new Source(), vi.fn()];
  source.on('ping', last);
  source.on('ping', (event) => event.stopPropagation());
  source.trigger('ping');
  expect(last).toHaveBeenCalledOnce();
});

test('arrays compare loosely on request, and a cycle is cut in silence', () => {
  expect(ArrayUtil.compare([0, null], ['', undefined], false)).toBe(true);
  expect(ArrayUtil.compare([0, null], ['', undefined])).toBe(false);
  // From index 0, 1 meets 9 and fails. From index 1 that pair is left out, and 2 loosely equals
  // '2'.
  expect([0, 1].map((start) => ArrayUtil.compare([1, 2], [9, '2'], false, start, 1))).toEqual([false, true]);

  const log = vi.spyOn(console, 'error');
  const ring: Record<string, unknown> = { name: 'ring', gap: null };
  ring.next = ring;
  expect(ObjectUtil.copy(ring)).toEqual({ name: 'ring', gap: null });
  expect(log).not.toHaveBeenCalled();
});

test('a View answers its events from the start, and shows its state from the first change', () => {
  const onClick = vi.fn();
  const view = new View({ className: 'box', events: { click: onClick } });
  view.el.click();
  expect(onClick).toHaveBeenCalledOnce();
  expect(view.el.className).toBe('box');
  view.state = 'open';
  frames();
  expect(view.el.className).toBe('box state-open last-state-default');
});

test('a View2 keeps its width between two anchors, and takes no scene-graph child', () => {
  const view = new View2({ width: 50 });
  view.addChild(setProperties(new PixiView(), { standalone: true }));
  view.addChild(new View2());
  view.validate();
  Object.assign(view, { left: 1, right: 2 }).validate();
  expect(view.el.style).toMatchObject({ left: '1px', right: '2px', width: '50px' });
  expect(view.el.children).toHaveLength(1);
});

test("the focus goes back to an earlier view, but not to the oldest; also among the app's scroll views", () => {
  // Both rounds share one focus history. In the first, views[0] is the oldest entry and gets
  // nothing back; in the second its new request is a later entry, so the focus returns to it when
  // views[2] resigns. The rounds cannot be swapped.
  const views = [new ScrollView(), new View2(), new View2()];
  const focused = () => views.map(({ focus }) => focus);
  views[0].requestFocus();
  views[1].requestFocus();
  views[1].resignFocus();
  expect(focused()).toEqual([false, false, false]);

  views[0].requestFocus();
  views[2].requestFocus();
  views[2].resignFocus();
  expect(focused()).toEqual([true, false, false]);
});

test('a PixiView is usable at once', () => {
  const view = setProperties(new PixiView(), { width: 300, x: 7 });
  const child = setProperties(new PixiView(), { width: 100, right: 20 });
  view.addChild(child);
  child.validate();
  // The child's x is 300 - 100 - 20 = 180, from the parent's width, its own width and its right
  // anchor.
  expect([view.displayObject.x, child.displayObject.x, view.measuredWidth]).toEqual([7, 180, 0]);
  expect(new View2().pixiView).toBeInstanceOf(PixiView);

  const animation = view.animate({ alpha: 0, duration: 100 });
  while (view.alpha > 0) frames();
  expect(animation.state()).toBe('resolved');
});

test('the shared renderer is a transparent 2D one, whose textures and canvas go with it', () => {
  const provider = RendererProvider.sharedInstance();
  const shared = provider.getRenderer(0, 300);
  // A width of 0 is not taken literally but gives a screen 100 wide.
  expect(provider.getRenderer().renderer).toMatchObject({
    type: RENDERER_TYPE.CANVAS,
    screen: { width: 100, height: 300 },
    background: { alpha: 0 },
  });

  const picture = new BaseTexture(document.createElement('canvas'));
  shared.addChild(new Sprite(new Texture(picture)));
  document.body.append(shared.view);
  provider.destroy();
  expect([picture.destroyed, shared.view.isConnected]).toEqual([true, false]);
  expect(provider.getRenderer()).toBe(shared);
});

test('a text is cut to a width in a CSS font', () => {
  const font = '20px monospace';
  // The limit is exactly as wide as the expected result, so the dots count towards it and an exact
  // fit is allowed.
  expect(PixiUtil.truncateText('abcdefgh', font, PixiUtil.getTextWidth('abc...', font))).toBe('abc...');
});
