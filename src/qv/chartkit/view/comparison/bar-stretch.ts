import { clamp } from 'es-toolkit';
import { ComparisonSettings } from 'qv/chartkit/view/comparison/comparison-settings';
import type { Stretch } from 'qv/chartkit/view/comparison/oriented-view';

/** The bar from `root` to `tip` on a scale of `pixels`, which also the shortest bar at its end does not leave. */
export function barStretch(root: number, tip: number, pixels: number): Stretch {
  const length = Math.max(Math.abs(tip - root), ComparisonSettings.DATA_BAR_MIN_PX);
  const start = tip < root ? root - length : root;
  return { start: clamp(start, 0, Math.max(0, pixels - length)), length };
}
