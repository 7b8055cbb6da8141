/*
 * Draws a shadow with a canvas renderer and reads one pixel back, to see that it fills the height
 * at whole and fractional resolutions.
 */
import { CanvasRenderer } from 'pixi.js-legacy';
import { LIGHT_STYLES } from 'qv/widgets/stravel/pixi/stravel-styles';
import { ShadowView } from 'qv/widgets/stravel/shadow-view';
import { expect, test } from 'vitest';

const HEIGHT = 400;

test.each([1, 1.5, 2.625])('reaches the grid’s lower edge on a screen of %f pixels per unit', (resolution) => {
  const renderer = new CanvasRenderer({ width: 100, height: HEIGHT, resolution, backgroundAlpha: 0 });
  const shadow = new ShadowView(LIGHT_STYLES, 1);
  Object.assign(shadow, { width: 10, height: HEIGHT, overlap: 80 });
  shadow.layout();
  renderer.render(shadow.displayObject);

  const context = renderer.view.getContext?.('2d') as CanvasRenderingContext2D;
  // Units become pixels here: at 2.625 the point (12, 398) is read near (31, 1044) of a canvas
  // 1050 pixels high.
  const [x, y] = [12, HEIGHT - 2].map((place) => place * resolution);
  expect(context.getImageData(x, y, 1, 1).data[3]).toBeGreaterThan(200);
});
