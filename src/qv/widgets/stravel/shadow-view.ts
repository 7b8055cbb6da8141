import type { Graphics } from 'pixi.js-legacy';
import { PixiUtil } from 'qv/utils/pixi-util';
import type { GridStyles } from 'qv/widgets/stravel/pixi/stravel-styles';
import { ShapeView } from 'qv/widgets/stravel/shape-view';

const SHADOW_WIDTH = 80;

/** What the frozen column casts on the ones that pass beneath it. It lies to the right of the view's box. */
export class ShadowView extends ShapeView {
  constructor(
    private readonly styles: GridStyles,
    private readonly opacity = styles.SHADOW_START_OPACITY,
  ) {
    super();
    this.width = this.height = '100%';
  }

  protected draw(graphics: Graphics, width: number, height: number): void {
    const { SHADOW_START_COLOR: from, SHADOW_END_COLOR: to } = this.styles;
    PixiUtil.drawGradientRect(graphics, SHADOW_WIDTH, height, from, to, this.opacity, 0, width);
  }
}
