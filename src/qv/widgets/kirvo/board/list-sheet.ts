import { clamp, minBy } from 'es-toolkit';
import { type PointerInput, pointerAt } from 'platform/pointer';
import { followPointer } from 'qv/ui/controlClasses/follow-pointer';
import type { View2 } from 'qv/ui/view2';

const SNAP_MS = 200;
/** How far the list follows the finger past its outermost snap points. */
const SLACK = 60;

const pageYOf = (event?: PointerInput | null) => pointerAt(event)?.pageY ?? 0;

/** The index of the snap point nearest to a position; of two, the upper. */
export function nearestSnapIndex(snapPoints: readonly number[], top: number): number {
  return minBy([...snapPoints.keys()], (index) => Math.abs(snapPoints[index] - top)) ?? 0;
}

/** Lets the user drag the list up and down by its gripper. It is only translated until it has come to rest. */
export class ListSheet {
  /** In ascending order. Without any, the list cannot be dragged. */
  snapPoints: readonly number[] = [];
  /** Present from the press until the list is at rest. */
  private stopFollowing?: () => void;

  /** `onRest` is to lay the list out at that snap point. */
  constructor(
    private readonly list: View2,
    private readonly onRest: (snapIndex: number) => void,
  ) {
    list.$el.on('mousedown touchstart', '.part-drag-gripper', (event) => this.onPress(event));
  }

  destroy(): void {
    this.stopFollowing?.();
    this.stopFollowing = undefined;
  }

  private onPress(press: JQuery.TriggeredEvent): void {
    const { list, snapPoints } = this;
    if (this.stopFollowing || snapPoints.length === 0) return;
    press.preventDefault();
    press.stopPropagation();
    const top = Number(list.top);
    const pressY = pageYOf(press.originalEvent);
    const [highest, lowest] = [Math.min(...snapPoints) - SLACK, Math.max(...snapPoints) + SLACK];
    // Long enough to reach the bottom of the board from its highest place.
    list.height = list.pixelHeight + top - highest;
    this.stopFollowing = followPointer({
      move: ({ systemEvent }) => {
        list.y = clamp(top + pageYOf(systemEvent) - pressY, highest, lowest) - top;
      },
      end: () => this.settle(top),
    });
  }

  private settle(top: number): void {
    const { list, snapPoints } = this;
    const index = nearestSnapIndex(snapPoints, top + (list.y ?? 0));
    // The view takes over the animation's values only after resolving its promise.
    list.animate({ y: (snapPoints[index] ?? top) - top, duration: SNAP_MS }).done(() =>
      queueMicrotask(() => {
        if (!this.stopFollowing) return;
        this.stopFollowing = undefined;
        list.y = 0;
        this.onRest(index);
      }),
    );
  }
}
