import { Styles } from 'qv/styles/styles';
import type { ItemRenderer } from 'qv/ui/collectionViewClasses/item-renderer';
import type { AnyView } from 'qv/ui/collectionViewClasses/layout-content';
import { View2 } from 'qv/ui/view2';

/** A renderer's place and size in the content, in pixels. */
export interface Placement {
  x: number;
  y: number;
  z?: number;
  width: number;
  height: number;
}

interface Glide {
  target: Placement;
  /** The opacity at the end, when the glide fades. */
  opacity?: number;
}

/** Animates a view of either family; the two have different names for the opacity. */
export function animateView(view: AnyView, values: Record<string, number>, opacity?: number): JQuery.Promise<void> {
  if (opacity === undefined) return view.animate(values);
  return view instanceof View2 ? view.animate({ ...values, opacity }) : view.animate({ ...values, alpha: opacity });
}

function coincide(first: Placement, second: Pick<AnyView, 'x' | 'y' | 'width' | 'height'>): boolean {
  return first.x === second.x && first.y === second.y && first.width === second.width && first.height === second.height;
}

/** Puts renderers in their places, at once or by animation. Telling one to go where it is already going changes nothing. */
export class ItemMover {
  private readonly glides = new Map<ItemRenderer, Glide>();

  /** `onRest` is called whenever an animation ends, since that may have overruled a later placement. */
  constructor(private readonly onRest: () => void) {}

  place(renderer: ItemRenderer, target: Placement): void {
    renderer.z = target.z;
    if (this.isHeadingFor(renderer, target)) return;
    this.settle(renderer);
    renderer.x = target.x;
    renderer.y = target.y;
    renderer.width = target.width;
    renderer.height = target.height;
  }

  /** `onArrival` is not called if the renderer is sent elsewhere first. */
  glide(renderer: ItemRenderer, target: Placement, opacity?: number, onArrival?: () => void): void {
    renderer.z = target.z;
    const isOnItsWay = this.glides.has(renderer);
    const isPlain = opacity === undefined && !onArrival;
    if (isPlain && (isOnItsWay ? this.isHeadingFor(renderer, target) : coincide(target, renderer))) return;

    const { x, y, width, height } = target;
    const resizes = isOnItsWay || renderer.width !== width || renderer.height !== height;
    this.settle(renderer);
    const glide = { target, opacity };
    this.glides.set(renderer, glide);
    const values = { x, y, ...(resizes && { width, height }), duration: Styles.TRANSITION_DURATION };
    animateView(renderer, values, opacity).done(() => {
      if (this.glides.get(renderer) === glide) {
        this.settle(renderer);
        onArrival?.();
      }
      this.onRest();
    });
  }

  /** Stops caring about the renderer's animation, and leaves it opaque. */
  settle(renderer: ItemRenderer): void {
    if (this.glides.get(renderer)?.opacity !== undefined && !renderer.pending) renderer.alpha = 1;
    this.glides.delete(renderer);
  }

  private isHeadingFor(renderer: ItemRenderer, target: Placement): boolean {
    const glide = this.glides.get(renderer);
    return !!glide && glide.opacity !== 0 && coincide(glide.target, target);
  }
}
