/*
 * Covers the life of a renderer: when it draws, how one is shared between screens, how pooled ones
 * are reused, and what the gradient filter paints. The shared provider lives as long as the
 * module, so sizes, colours and pooled renderers carry over from one test to the next. Frames are
 * advanced by hand, which makes the number of draws predictable.
 */
import { Container, Graphics, RENDERER_TYPE } from 'pixi.js-legacy';
import { native } from 'platform/native';
import { WebGL } from 'platform/scene/webgl';
import { Renderer } from 'qv/display/renderer';
import { PixiUtil } from 'qv/utils/pixi-util';
import { RendererProvider } from 'qv/utils/renderer-provider';
import { frames, useFrames } from 'support/frames';
import { beforeEach, expect, test, vi } from 'vitest';

// A test machine has no graphics processor, and would never get to WebGL.
beforeEach(() => void vi.spyOn(WebGL, 'isEmulated').mockReturnValue(false));

useFrames();

native.device = { available: true, platform: 'browser', version: '1', model: 'test', uuid: 'test' };
const provider = RendererProvider.sharedInstance();

// The draws are running totals. One request is drawn in the first frame and nothing follows; five
// requests give one draw in the first frame and one more in the second, after which the renderer
// rests.
test.each([
  { requests: 1, draws: [1, 1, 1] },
  { requests: 5, draws: [1, 2, 2] },
])('$requests requests give $draws draws over three frames', ({ requests, draws }) => {
  const renderer = new Renderer(10, 10);
  const draw = vi.spyOn(renderer.renderer, 'render');
  for (let request = 0; request < requests; request++) renderer.invalidate();
  const counts = draws.map(() => {
    frames();
    return draw.mock.calls.length;
  });
  expect(counts).toEqual(draws);
});

test('screens share one renderer, which keeps its size and colour unless given others', () => {
  const shared = provider.getRenderer(200, 100, 0x112233);
  // Stands for a style that one screen leaves behind; the next request must clear it.
  shared.view.style.pointerEvents = 'none';
  expect(provider.getRenderer()).toBe(shared);
  expect(shared.view.style).toMatchObject({ width: '200px', pointerEvents: '' });
  provider.getRenderer(50, 60, 0);
  // The size follows the new request, but a colour of 0 counts as none given, so the earlier
  // background stays.
  expect([shared.view.style.height, shared.renderer.background.color]).toEqual(['60px', 0x112233]);
});

test('a pooled renderer comes back once, empty and resized, on the canvas that is asked for', () => {
  const first = provider.getFromPool(0, 0, null, true);
  first.addChild(new Container());
  provider.releaseRenderer(first);
  // The second release must not add the renderer to the pool again, or the last line of this test
  // would get the same one twice.
  provider.releaseRenderer(first);

  const canvas = document.createElement('canvas');
  expect(provider.getFromPool(40, 20, canvas, false)).toBe(first);
  // The child added before the release is gone, and the view is now the canvas passed in, sized to
  // the new width.
  expect([first.stage.children, first.view, canvas.style.width]).toEqual([[], canvas, '40px']);
  expect([first.renderer.type, first.renderer.background.alpha]).toEqual([RENDERER_TYPE.CANVAS, 0]);
  expect(provider.getFromPool()).not.toBe(first);
});

test('the gradient filter paints from one colour to the other', ({ skip }) => {
  const renderer = provider.getRenderer(100, 10);
  // Pixi's canvas renderer ignores filters, so there would be no gradient to look at.
  skip(renderer.renderer.type !== RENDERER_TYPE.WEBGL, 'This browser has no WebGL.');
  const gradient = PixiUtil.getLinearGradient(0, 0, 100, 10, 'landscape', 0, 0);
  const box = new Graphics().beginFill(0).drawRect(0, 0, 100, 10);
  box.filters = [gradient.filter];
  renderer.addChild(box);
  gradient.setColors(0xff0000, 0x0000ff);
  frames();
  // Drawn right before the copy, because a WebGL canvas may lose its content once the browser has
  // shown the frame.
  renderer.render();

  const copy = new OffscreenCanvas(100, 10).getContext('2d');
  copy?.drawImage(renderer.view, 0, 0, 100, 10);
  // Samples the first and last pixel of a middle row. Each channel is reduced to above or below
  // half, since the outermost pixels need not have the exact end colours.
  const [left, right] = [0, 99].map((x) => [...(copy?.getImageData(x, 5, 1, 1).data ?? [])].map((it) => it > 127));
  expect([left, right]).toEqual([
    [true, false, false, true],
    [false, false, true, true],
  ]);
});
