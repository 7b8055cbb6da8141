import { setProperties } from 'platform/set-properties';
import { PixiView } from 'qv/ui/pixi-view';
import { DorvanCell } from 'qv/widgets/dorvan/dorvan-cell';
import type { CellStyle } from 'qv/widgets/dorvan/row-metrics';

/** A row's cell in the column of a swipe group. It keeps the view that draws the value clear of the row's title. */
export class SwipeHolder<Content extends PixiView = PixiView> extends PixiView {
  override name = 'value';

  private _style?: CellStyle;

  /** The holder destroys its swipe object. */
  constructor(readonly swipeObject: Content) {
    super({ renderer: swipeObject.renderer });
    this.addChild(swipeObject);
  }

  set style(style: CellStyle) {
    if (style === this._style) return;
    this._style = style;
    this.invalidateLayout();
  }

  override layout(): void {
    super.layout();
    const { pixelWidth: width, pixelHeight: height } = this;
    const { STACKED_LEFT_PADDING: left, STACKED_RIGHT_PADDING: right, SPLIT_RIGHT_PADDING } = DorvanCell;
    const box =
      this._style === DorvanCell.STYLE_STACKED
        ? { x: left, y: height / 2, width: width - left - right, height: height / 2 }
        : { x: 0, y: 0, width: width - SPLIT_RIGHT_PADDING, height };
    setProperties<PixiView>(this.swipeObject, box).validate();
  }

  /** Collection views call it after filling a cell, which then shows its new row in the same frame. */
  override validate(): void {
    super.validate();
    this.swipeObject.validate();
  }

  override destroy(): this {
    this.swipeObject.destroy();
    return super.destroy();
  }
}
