import { type PointerInput, pointerAt } from 'platform/pointer';
import { Point } from 'qv/geom/point';

/** Turns pointer events into positions within an element, which is measured once per press and not on every move. */
export class PointerLocator {
  private origin = new Point();

  measure(element: HTMLElement | null): void {
    const bounds = element?.getBoundingClientRect();
    if (bounds) this.origin = new Point(bounds.left, bounds.top);
  }

  /** Where the mouse or the first finger is; NaN without an event. */
  locate(event: PointerInput | null | undefined): Point {
    const { clientX = NaN, clientY = NaN } = pointerAt(event) ?? {};
    return new Point(clientX - this.origin.x, clientY - this.origin.y);
  }
}
