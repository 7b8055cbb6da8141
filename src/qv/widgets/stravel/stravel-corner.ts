import { setProperties } from 'platform/set-properties';
import type { Renderer } from 'qv/display/renderer';
import { Alignment } from 'qv/layout/alignment';
import { PixiLabel } from 'qv/ui/pixi-label';
import { PixiView } from 'qv/ui/pixi-view';
import type { GridStyles } from 'qv/widgets/stravel/pixi/stravel-styles';
import { ShadowView } from 'qv/widgets/stravel/shadow-view';

/** In line with the titles of a flat grid's rows. */
const INDENT = 9;
/** A strong shadow is this much lighter on the header band. */
const SHADOW_RELIEF = 0.1;

/** The box where the key column meets the header band. */
export class StravelCorner extends PixiView {
  readonly shadow: ShadowView;
  private readonly text = new PixiLabel();

  /** `paddingTop` brings the label in line with headings that stand below a band of groups. */
  constructor({ renderer, styles, paddingTop = 0 }: { renderer: Renderer; styles: GridStyles; paddingTop?: number }) {
    super({ renderer });
    const opacity = styles.SHADOW_START_OPACITY;
    this.shadow = new ShadowView(styles, opacity >= SHADOW_RELIEF ? opacity - SHADOW_RELIEF : opacity);
    this.backgroundColor = styles.COLUMN_HEADER_BACKGROUND;
    this.text.style = {
      fontWeight: 'bold',
      fontSize: styles.COLUMN_HEADER_FONT_SIZE,
      fill: styles.COLUMN_HEADER_FONT_COLOR,
    };
    setProperties(this.text, {
      renderer,
      width: '100%',
      top: paddingTop,
      bottom: 0,
      indent: INDENT,
      vAlign: Alignment.MIDDLE,
      truncate: true,
    });
    this.addChild(this.shadow);
    this.addChild(this.text);
  }

  get label(): string {
    return this.text.label;
  }

  set label(value: string | undefined) {
    this.text.label = value;
  }

  override layout(): void {
    super.layout();
    this.shadow.layout();
  }

  override destroy(): this {
    this.text.destroy();
    this.shadow.destroy();
    this.displayObject.removeFromParent();
    return super.destroy();
  }
}
