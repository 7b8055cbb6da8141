/*
 * Checks how views in a scene graph take their size, place and depth, what they draw and how they
 * end. `view` builds one from a few settings; tests of layout, drawing and animation then run some
 * frames before they look, because an assignment takes effect in a frame. Two tests also count the
 * pending timers, since an idle view must not keep the frame loop awake.
 */
import { setProperties } from 'platform/set-properties';
import { parseEdges } from 'qv/ui/pixi-box';
import { PixiView } from 'qv/ui/pixi-view';
import { frames, useFrames } from 'support/frames';
import { mountRenderer } from 'support/scene';
import { expect, onTestFinished, test, vi } from 'vitest';

useFrames();

const view = (settings: Partial<PixiView> = {}) => setProperties(new PixiView(), settings);
/**
 * Reads the display list itself, so it shows the order of drawing and not merely the order of the
 * calls.
 */
const order = (parent: PixiView) => parent.displayObject.children.map((child) => child.pixiView?.name).join('');

// Two opposite edges outrank a width, and a right edge with a width outranks x: in a parent of
// 300, left 10 and right 20 leave 270, while right 10 and width 40 put x at 300 - 10 - 40 = 250.
test.each([
  { settings: { width: '50%', x: 7 }, at300: [7, 150], at200: [7, 100] },
  { settings: { left: 10, right: 20, width: 5 }, at300: [10, 270], at200: [10, 170] },
  { settings: { right: 10, width: 40, x: 7 }, at300: [250, 40], at200: [150, 40] },
])('a child with $settings follows its parent without being scaled', ({ settings, at300, at200 }) => {
  const parent = view({ width: 300 });
  const child = view(settings);
  parent.addChild(child);
  const { displayObject } = child;
  frames(3);
  expect([displayObject.x, displayObject.width]).toEqual(at300);
  parent.width = 200;
  frames(3);
  // Setting the width of a Pixi display object normally stretches it through its scale, hence the
  // check for 1.
  expect([displayObject.x, displayObject.width, displayObject.scale.x]).toEqual([...at200, 1]);
});

test('children lie by depth, and removing one that was added at a depth leaves the others in order', () => {
  const parent = view();
  const [a, b, c, d, e, f] = [...'abcdef'].map((name) => view({ name }));
  parent.addChild(a);
  parent.addChildAt(b, 5);
  parent.addChild(c);
  parent.addChildAt(d, 0);
  expect(order(parent)).toBe('dacb');

  // The number is a depth to sort by and not an index: f at 2 comes after four others, and a, when
  // added again, moves after e but stays before f.
  parent.removeChild(b);
  parent.addChild(e);
  parent.addChildAt(f, 2);
  parent.addChild(a);
  expect([order(parent), b.parent]).toEqual(['dceaf', null]);
});

test('a view measures its visible children that have a size of their own', () => {
  class Fixed extends PixiView {
    override measure() {
      this.measuredWidth = 30;
    }
  }
  const parent = view();
  // The far edge counts, 40 + 30 = 70. Either of the last two would make it 120.
  for (const settings of [{}, { x: 40 }, { x: 90, visible: false }, { x: 90, width: '100%' }]) {
    parent.addChild(setProperties(new Fixed(), settings));
  }
  expect(parent.measuredWidth).toBe(70);
});

test.each([
  ['2px', [2, 2, 2, 2]],
  ['1px 0', [1, 0, 1, 0]],
  ['1pt 2 3', [1, 2, 3, 2]],
  ['#0000ff 0x000001 2 3', [255, 1, 2, 3]],
])('the edges of "%s" are %j', (text, edges) => {
  expect(parseEdges(text)).toEqual(edges);
});

test('background and border reach the canvas, and then nothing is drawn while nothing changes', () => {
  const renderer = mountRenderer(100, 100);
  const box = view({ renderer, x: 10, y: 10, width: 50, height: 50, backgroundColor: 0xff0000, border: '4px #0000ff' });
  renderer.addChild(box.displayObject);
  frames(5);
  const { resolution } = renderer.renderer;
  const pixel = (x: number) => [...(renderer.view.getContext('2d')?.getImageData(x * resolution, 30, 1, 1).data ?? [])];
  expect([10, 30, 80].map((x) => pixel(x).slice(0, 3).join())).toEqual(['0,0,255', '255,0,0', '255,255,255']);
  expect(vi.getTimerCount()).toBe(0);
});

test('a newer animation takes over, and the frame loop sleeps after the last', () => {
  const box = view();
  frames();
  const first = box.animate({ x: 100 });
  frames(5);
  expect(box.x).toBeGreaterThan(0);
  const second = box.animate({ x: 10, alpha: 0.5, duration: 100 });
  frames(12);
  // The overtaken promise is still pending, so a caller must not rely on it being settled.
  expect([first.state(), second.state()]).toEqual(['pending', 'resolved']);
  expect([box.displayObject.x, box.displayObject.alpha, box.__animating]).toEqual([10, 0.5, false]);
  expect(vi.getTimerCount()).toBe(0);
});

test('a view destroyed before its first frame never initializes', () => {
  const box = view({ x: 5 });
  const initialize = vi.spyOn(box, 'initialize');
  box.destroy().destroy();
  frames(3);
  expect(initialize).not.toHaveBeenCalled();
});

test('a standalone view sizes its canvas to its element, and hands the renderer on when destroyed', () => {
  const holder = document.body.appendChild(document.createElement('div'));
  onTestFinished(() => holder.remove());
  holder.style.width = '240px';
  const box = view({ standalone: true, width: '50%', height: 30 });
  box.$el?.appendTo(holder);
  frames(3);
  const { renderer } = box;
  expect(renderer?.view.getBoundingClientRect()).toMatchObject({ width: 120, height: 30 });
  box.destroy();
  // The next standalone view gets the very same renderer, which had to be read from the box before
  // destroy().
  expect(view({ standalone: true }).renderer).toBe(renderer);
});
