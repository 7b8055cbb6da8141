import type { List } from 'qv/collections/list';
import type { EventSource } from 'qv/events/event-source';
import type { Rectangle } from 'qv/geom/rectangle';
import type { LayoutAttributes } from 'qv/ui/layouts/layout-attributes';
import type { Length } from 'qv/ui/viewClasses/validating-view';
import type { IndexPath } from 'qv/utils/path-util';

type Observable = Pick<EventSource, 'on' | 'off'>;

/** What a collection view shows: a `Tree`, or anything that answers like one. */
export interface ItemCollection extends Observable {
  readonly children?: List<unknown>;
  readonly isInPathOperation?: boolean;
  getNodeAtPath(path: IndexPath): unknown;
}

/** What a layout knows of the view that it serves. */
export interface LayoutHost extends Observable {
  readonly pixelWidth: number;
  readonly pixelHeight: number;
  scrollStep?: number;
}

/** An index, or the text form of a path: "3", "0,3". */
export type ItemKey = number | string;

/** A part of the content, in layout coordinates. */
export type Area = Pick<Rectangle, 'x' | 'y' | 'width' | 'height'>;

/** Tells a collection view where its items stand. One whose answers can change raises "layoutChange". */
export interface LayoutHandler extends Partial<Observable> {
  /** Handed over by the collection view. */
  collection?: ItemCollection | null;
  readonly contentWidth: Length;
  readonly contentHeight: number;

  /** The items and supplementary views that meet the rectangle. The caller leaves the records unchanged. */
  getItemsInView(rect: Rectangle): LayoutAttributes[];
  getBoundsForItem(item: ItemKey): LayoutAttributes | null;
  getItemAtPoint(x: number, y: number): LayoutAttributes | null;

  /** Called when the collection view has changed its size. */
  invalidateSize?(): void;

  // Where, in an animated change, an inserted item starts and a removed one ends.
  getInitialLayoutAttributesForAppearingCell?(item: ItemKey): LayoutAttributes | null;
  getFinalLayoutAttributesForDisappearingCell?(item: ItemKey): LayoutAttributes | null;
  getInitialLayoutAttributesForAppearingSupplementaryView?(kind: string, item: ItemKey): LayoutAttributes | null;
  getFinalLayoutAttributesForDisappearingSupplementaryView?(kind: string, item: ItemKey): LayoutAttributes | null;
}

/** The positions of an item's path. */
export function pathOfKey(item: ItemKey): number[] {
  return String(item).split(',').map(Number);
}
