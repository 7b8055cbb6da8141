import { CollectionEvent } from 'qv/events/collection-event';
import type { Event } from 'qv/events/event';
import { LayoutEvent } from 'qv/events/layout-event';
import { PropertyChangeEvent } from 'qv/events/property-change-event';
import { Rectangle } from 'qv/geom/rectangle';
import type { LayoutAttributes } from 'qv/ui/layouts/layout-attributes';
import type { ItemCollection, ItemKey, LayoutHandler, LayoutHost } from 'qv/ui/layouts/layout-handler';
import { type Length, ValidatingView } from 'qv/ui/viewClasses/validating-view';

/** The size of a layout that has neither a view nor a size of its own. */
const FALLBACK_SIZE = 400;
/** A layout hears of a change before the views do, so that they get fresh answers. */
const BEFORE_THE_VIEWS = 1;

export interface CollectionLayoutOptions {
  width?: Length;
  height?: Length;
}

/**
 * Base of the layouts that follow a collection and a view. It measures like a view, lazily after an invalidation,
 * but has nothing to show.
 */
export abstract class CollectionLayout extends ValidatingView implements LayoutHandler {
  private readonly box: CollectionLayoutOptions;
  private _collection?: ItemCollection | null;
  private _collectionView?: LayoutHost | null;
  private announcedCount?: number;

  constructor({ width, height }: CollectionLayoutOptions = {}) {
    super();
    this.box = { width, height };
  }

  abstract getItemsInView(rect: Rectangle): LayoutAttributes[];
  abstract getBoundsForItem(item: ItemKey): LayoutAttributes | null;

  get collection(): ItemCollection | null | undefined {
    return this._collection;
  }

  set collection(collection: ItemCollection | null | undefined) {
    this._collection?.off(CollectionEvent.COLLECTION_CHANGE, this.onCollectionChange, this);
    this._collection = collection;
    collection?.on(CollectionEvent.COLLECTION_CHANGE, this.onCollectionChange, this, null, false, BEFORE_THE_VIEWS);
    this.announcedCount = undefined;
    this.onCollectionChange();
  }

  get collectionView(): LayoutHost | null | undefined {
    return this._collectionView;
  }

  set collectionView(view: LayoutHost | null | undefined) {
    if (this._collectionView) this.follow(this._collectionView, 'off');
    this._collectionView = view;
    if (view) this.follow(view, 'on');
    this.announceChange();
  }

  /** Counts only while there is no collection view. */
  get width(): Length | undefined {
    return this.box.width;
  }

  set width(value: Length | undefined) {
    this.update(this.box, 'width', value);
  }

  /** Counts only while there is no collection view. */
  get height(): Length | undefined {
    return this.box.height;
  }

  set height(value: Length | undefined) {
    this.update(this.box, 'height', value);
  }

  /** The width of the window through which the layout is seen. */
  get pixelWidth(): number {
    return this.collectionView?.pixelWidth ?? (typeof this.width === 'number' ? this.width : FALLBACK_SIZE);
  }

  get pixelHeight(): number {
    return this.collectionView?.pixelHeight ?? (typeof this.height === 'number' ? this.height : FALLBACK_SIZE);
  }

  /** The number of top-level nodes. A list that doesn't know its length yet counts as empty. */
  get numItems(): number {
    return Math.max(0, this.collection?.children?.length ?? 0);
  }

  get contentWidth(): Length {
    return this.measuredWidth;
  }

  get contentHeight(): number {
    return this.measuredHeight;
  }

  getItemAtPoint(x: number, y: number): LayoutAttributes | null {
    return this.getItemsInView(new Rectangle({ x, y, width: 1, height: 1 }))[0] ?? null;
  }

  render(): void {}

  position(): void {}

  layout(): void {}

  override invalidateSize(): void {
    this.forgetPositions();
    super.invalidateSize();
  }

  override destroy(): this {
    this.collection = null;
    this.collectionView = null;
    return super.destroy();
  }

  /** Drops whatever was worked out from the collection and the settings. */
  protected forgetPositions(): void {}

  /** Tells the views that any answer may have changed. */
  protected announceChange(): void {
    this.invalidateSize();
    this.trigger(LayoutEvent.LAYOUT_CHANGE);
  }

  /** Stores a setting and announces it, even if it is the same: that is how owners say that a function's answers changed. */
  protected update<Store, Name extends keyof Store>(store: Store, name: Name, value: Store[Name]): void {
    store[name] = value;
    this.announceChange();
  }

  protected onCollectionChange(): void {
    this.forgetPositions();
    if (this.numItems === this.announcedCount) return;
    this.announcedCount = this.numItems;
    this.announceChange();
  }

  /** Starts or stops listening to a view. */
  protected follow(view: LayoutHost, subscription: 'on' | 'off'): void {
    view[subscription](PropertyChangeEvent.PROPERTY_CHANGE, this.onViewChange, this);
  }

  private onViewChange(_event: Event, { path }: PropertyChangeEvent): void {
    if (path === 'width') this.announceChange();
  }
}
