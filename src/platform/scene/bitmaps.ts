import { Container, type DisplayObject } from 'pixi.js-legacy';

/** Has every cached bitmap in a scene made again by the next draw. */
export function renewBitmaps(object: DisplayObject): void {
  if (object.cacheAsBitmap) {
    object.cacheAsBitmap = false;
    object.cacheAsBitmap = true;
  }
  if (object instanceof Container) object.children.forEach(renewBitmaps);
}
