/*
 * Keeps one Graphics in the view and, on each layout until the view is destroyed, empties it and
 * passes it with the current pixel size to the subclass's draw.
 */
import { Graphics } from 'pixi.js-legacy';
import { PixiView, type PixiViewOptions } from 'qv/ui/pixi-view';

/** A view that is one drawing, made again for each size. */
export abstract class ShapeView extends PixiView {
  private readonly graphics = new Graphics();

  constructor(options?: PixiViewOptions) {
    super(options);
    this.addChild(this.graphics);
  }

  override layout(): void {
    super.layout();
    if (!this.destroyed) this.draw(this.graphics.clear(), this.pixelWidth, this.pixelHeight);
  }

  override destroy(): this {
    if (!this.destroyed) this.graphics.destroy();
    return super.destroy();
  }

  protected abstract draw(graphics: Graphics, width: number, height: number): void;
}
