import { Container, type IPointData } from 'pixi.js-legacy';
import type { PixiView } from 'qv/ui/pixi-view';

declare global {
  namespace GlobalMixins {
    interface DisplayObject {
      /** The view that this object displays. */
      pixiView?: PixiView;
    }
  }
}

/** The display object of a view. Its width and height are the view's box: they never scale the children. */
export class PixiContainer extends Container {
  private boxWidth = 0;
  private boxHeight = 0;

  override get width(): number {
    return this.boxWidth;
  }

  override set width(value: number) {
    this.boxWidth = value;
  }

  override get height(): number {
    return this.boxHeight;
  }

  override set height(value: number) {
    this.boxHeight = value;
  }

  override get interactive(): boolean {
    return this.isInteractive();
  }

  override set interactive(value: boolean) {
    this.eventMode = value ? 'static' : 'auto';
  }

  /** The whole box answers to a pointer, not only the places where something is drawn. */
  containsPoint(global: IPointData): boolean {
    const { x, y } = this.worldTransform.applyInverse(global);
    return x >= 0 && y >= 0 && x < this.boxWidth && y < this.boxHeight;
  }
}
