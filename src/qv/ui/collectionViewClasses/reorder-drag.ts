import { clamp } from 'es-toolkit';
import { $ } from 'platform/page';
import { childrenOf } from 'qv/collections/tree';
import { CollectionEvent } from 'qv/events/collection-event';
import type { Position } from 'qv/geom/point';
import type { Rectangle } from 'qv/geom/rectangle';
import { AutoScroller } from 'qv/ui/auto-scroller';
import { LayoutAttributes } from 'qv/ui/layouts/layout-attributes';
import type { ItemCollection, LayoutHandler } from 'qv/ui/layouts/layout-handler';
import { type IndexPath, PathUtil, pathsEqual } from 'qv/utils/path-util';
import { PointerEventUtil } from 'qv/utils/pointer-event-util';

/** Above the rows and the sticky headers. */
const DRAGGED_Z = 10;

/** The collection view, as a drag sees it. */
export interface DragHost {
  readonly collection?: ItemCollection | null;
  readonly pixelWidth: number;
  readonly pixelHeight: number;
  readonly contentHeight: unknown;
  verticalScrollPosition: number;
  /** A point of the page, relative to the view. */
  fromPage(point: Position): Position;
  onViewPortMoved(): void;
  stopReorder(): void;
  cancelReorder(): void;
}

/** The items of the slots of a layout, as they stood before a change. */
export function beforeChange(slots: readonly LayoutAttributes[], change: CollectionEvent): LayoutAttributes[] {
  return slots.flatMap((slot) => {
    const path = PathUtil.adjustIndexPath(slot.path, change, false, true);
    return path && !path.includes(-1) ? [new LayoutAttributes({ ...slot, path })] : [];
  });
}

/** One drag of items to another position. It follows the pointer from its construction until `end`. */
export class ReorderDrag {
  /** The item last found under the pointer. */
  dropPath?: IndexPath;

  private readonly autoScroller = new AutoScroller();
  /** Relative to the view, and within it. Absent until the pointer moves. */
  private pointer?: Position;
  private readonly handlers = {
    'mousemove touchmove': (event: JQuery.TriggeredEvent) => this.move(event),
    'mouseup touchend': () => this.host.stopReorder(),
    touchcancel: () => this.host.cancelReorder(),
  };

  constructor(
    private readonly host: DragHost,
    readonly paths: readonly IndexPath[],
    /** Where the pointer holds the dragged renderer. */
    private readonly grab: Position,
  ) {
    this.autoScroller.on(AutoScroller.EVENT_SCROLL, (_event, _dx: number, dy: number) => this.scroll(dy));
    $(document).on(this.handlers);
  }

  /** The slots in `area`, filled as if the drop had happened, with a single dragged item at the pointer instead. */
  arrange(layout: LayoutHandler, area: Rectangle): LayoutAttributes[] {
    const slots = layout.getItemsInView(area);
    const { pointer, paths } = this;
    if (!pointer) return slots;

    const target = layout.getItemAtPoint(area.x + pointer.x, area.y + pointer.y);
    if (target) this.dropPath = target.path;
    else console.warn('No attributes at point');
    if (!this.dropPath) return slots;

    const move = new CollectionEvent({
      kind: CollectionEvent.KIND_MOVE,
      paths: [[...this.dropPath]],
      oldPaths: paths.map((path) => [...path]),
    });
    const items = beforeChange(slots, move).filter(({ path }) => this.exists(path));
    const dragged = paths.length === 1 && items.find(({ path }) => pathsEqual(path, paths[0]));
    if (dragged) Object.assign(dragged, { y: area.y + pointer.y - this.grab.y, z: DRAGGED_Z });
    return items;
  }

  end(): void {
    this.autoScroller.enabled = false;
    $(document).off(this.handlers);
  }

  /** A section that an item is dragged out of has one slot too many. */
  private exists(path: IndexPath): boolean {
    const { collection } = this.host;
    const parent = path.length > 1 ? collection?.getNodeAtPath(path.slice(0, -1)) : collection;
    return path[path.length - 1] < (childrenOf(parent)?.length ?? 0);
  }

  private move(event: JQuery.TriggeredEvent): void {
    const { pixelWidth, pixelHeight } = this.host;
    const point = this.host.fromPage({ x: PointerEventUtil.getPageX(event), y: PointerEventUtil.getPageY(event) });
    this.autoScroller.fitTo(pixelWidth, pixelHeight);
    this.autoScroller.point = point;
    this.pointer = { x: clamp(point.x, 0, pixelWidth), y: clamp(point.y, 0, pixelHeight) };
    this.host.onViewPortMoved();
  }

  private scroll(step: number): void {
    if (step === 0) return;
    const { host } = this;
    const range = Math.max(0, Number(host.contentHeight) - host.pixelHeight);
    host.verticalScrollPosition = clamp(host.verticalScrollPosition + step, 0, range);
  }
}
