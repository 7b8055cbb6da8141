import { CollectionEvent } from 'qv/events/collection-event';
import { LayoutAttributes } from 'qv/ui/layouts/layout-attributes';
import type { LayoutHandler } from 'qv/ui/layouts/layout-handler';
import { type IndexPath, PathUtil, startsWith } from 'qv/utils/path-util';

/** Whether a change took the item at a former path, or one of its ancestors, out of the collection. */
export function isRemovedBy(change: CollectionEvent | undefined, path: IndexPath): boolean {
  return change?.kind === CollectionEvent.KIND_REMOVE && !!change.paths?.some((removed) => startsWith(path, removed));
}

const isCell = ({ category }: LayoutAttributes): boolean => category === LayoutAttributes.CATEGORY_CELL;

const faded = (attributes: LayoutAttributes): LayoutAttributes => new LayoutAttributes({ ...attributes, opacity: 0 });

/** Where, in one animated change, the items that come into view start and those that leave it end. */
export class Choreography {
  constructor(
    private readonly layout: LayoutHandler,
    /** The change of the collection, if that is the occasion. */
    readonly change?: CollectionEvent,
    /** The layout that has just been replaced, if that is. */
    private readonly previousLayout?: LayoutHandler | null,
  ) {}

  /** An inserted item fades in, unless the layout knows better. Any other comes from where it stood. */
  startOf(end: LayoutAttributes): LayoutAttributes {
    const { layout, change } = this;
    const formerPath = PathUtil.adjustIndexPath(end.path, change, false, true) ?? end.path;
    if (formerPath.includes(-1)) {
      const start = isCell(end)
        ? layout.getInitialLayoutAttributesForAppearingCell?.(end.path.join())
        : layout.getInitialLayoutAttributesForAppearingSupplementaryView?.(end.kind ?? '', end.path.join());
      return start ?? faded(end);
    }
    return (isCell(end) && (this.previousLayout ?? layout).getBoundsForItem(formerPath.join())) || end;
  }

  /** A removed item fades out, unless the layout knows better. */
  endOfRemoved(start: LayoutAttributes): LayoutAttributes {
    const end = isCell(start)
      ? this.layout.getFinalLayoutAttributesForDisappearingCell?.(start.path.join())
      : this.layout.getFinalLayoutAttributesForDisappearingSupplementaryView?.(start.kind ?? '', start.path.join());
    return end ?? faded(start);
  }

  /** Where an item stands now that it is out of view. Null when the layout cannot say. */
  endOfLeaving(start: LayoutAttributes): LayoutAttributes | null {
    return isCell(start) ? this.layout.getBoundsForItem(start.path.join()) : null;
  }
}
