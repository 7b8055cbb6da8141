import { Container, type DisplayObject, type IPointData, MaskData } from 'pixi.js-legacy';

interface Shape {
  containsPoint(global: IPointData): boolean;
}

function isShape(object: object | null): object is Shape {
  return object !== null && 'containsPoint' in object && typeof object.containsPoint === 'function';
}

/**
 * The topmost interactive object under a point of the renderer, followed by its interactive ancestors up to `root`.
 * An object is under the point by its hit area, else by its own shape or that of a descendant. What is not
 * interactive never hides what is.
 */
export function hitTest(root: DisplayObject, global: IPointData): DisplayObject[] {
  const path: DisplayObject[] = [];

  // Follows local transforms: world transforms are stale between draws and inside cached bitmaps.
  const visit = (object: DisplayObject, pointInParent: IPointData): boolean => {
    if (!object.visible) return false;
    object.transform.updateLocalTransform();
    const local = object.localTransform.applyInverse(pointInParent);
    if (object.hitArea && !object.hitArea.contains(local.x, local.y)) return false;
    const mask = object.mask instanceof MaskData ? null : object.mask;
    if (isShape(mask) && !mask.containsPoint(global)) return false;

    let isHit = Boolean(object.hitArea);
    if (object instanceof Container && object.interactiveChildren) {
      for (let index = object.children.length - 1; index >= 0 && path.length === 0; index--) {
        isHit = visit(object.children[index], local) || isHit;
      }
    }
    isHit ||= isShape(object) && object.containsPoint(object.worldTransform.apply(local));
    if (isHit && object.isInteractive()) path.push(object);
    return isHit;
  };

  visit(root, root.parent ? root.parent.toLocal(global) : global);
  return path;
}
