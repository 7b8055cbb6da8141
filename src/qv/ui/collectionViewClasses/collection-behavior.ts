import type { MixinBase } from 'qv/core/mixin-base';
import type { Renderer } from 'qv/display/renderer';
import { CollectionEvent } from 'qv/events/collection-event';
import type { Event } from 'qv/events/event';
import type { EventSource, EventType } from 'qv/events/event-source';
import { LayoutEvent } from 'qv/events/layout-event';
import { PropertyChangeEvent } from 'qv/events/property-change-event';
import { RendererProviderEvent } from 'qv/events/renderer-provider-event';
import type { Position } from 'qv/geom/point';
import { Rectangle } from 'qv/geom/rectangle';
import { Choreography } from 'qv/ui/collectionViewClasses/choreography';
import { CollectionRendererProvider } from 'qv/ui/collectionViewClasses/collection-renderer-provider';
import { animateView } from 'qv/ui/collectionViewClasses/item-mover';
import type {
  ApplyFunction,
  ItemPreparer,
  ItemRenderer,
  MappingFunction,
  RendererFactories,
  RendererFactory,
  UnwrapFunction,
} from 'qv/ui/collectionViewClasses/item-renderer';
import { ItemStage } from 'qv/ui/collectionViewClasses/item-stage';
import type { AnyView } from 'qv/ui/collectionViewClasses/layout-content';
import type { LayoutView } from 'qv/ui/collectionViewClasses/layout-view';
import type { PixiLayoutView } from 'qv/ui/collectionViewClasses/pixi-layout-view';
import type { PooledRendererProvider } from 'qv/ui/collectionViewClasses/pooled-renderer-provider';
import { beforeChange, ReorderDrag } from 'qv/ui/collectionViewClasses/reorder-drag';
import type { LayoutAttributes } from 'qv/ui/layouts/layout-attributes';
import type { ItemCollection, LayoutHandler } from 'qv/ui/layouts/layout-handler';
import { type Changes, hasChanged } from 'qv/ui/viewClasses/validating-view';
import { memberOf } from 'qv/utils/member-of';
import type { Optional } from 'qv/utils/optional';
import type { IndexPath } from 'qv/utils/path-util';

const RESET_FADE_MS = 150;
const PRELOADED_SCREENS = 10;

/** What `ScrollView` (page elements) and `PixiScrollView` (scene graph) have in common. */
interface Scrollable extends Pick<EventSource, 'on' | 'off' | 'trigger'> {
  __animating: boolean;
  get horizontalScrollPosition(): number;
  set horizontalScrollPosition(position: number);
  get verticalScrollPosition(): number;
  set verticalScrollPosition(position: number);
  get pixelWidth(): number;
  get pixelHeight(): number;
  get contentHeight(): unknown;
  invalidateProperty(name?: string): void;
  invalidateSize(): void;
  invalidateLayout(): void;
  render(changes: Changes): void;
  layout(): void;
  destroy(): this;
}

export interface CollectionOptions {
  layoutHandler?: LayoutHandler;
  dataRenderer?: RendererFactory;
  supplementaryViewRenderers?: RendererFactories;
  rendererProvider?: PooledRendererProvider;
  renderer?: Renderer | null;
}

const resetEvent = (): CollectionEvent => new CollectionEvent(CollectionEvent.KIND_RESET);

/**
 * Makes a virtualised collection view of a scroll view, be it one of page elements or of the scene graph. A layout says
 * where the items stand, a provider pools their renderers, and every *pass* gives renderers to the items in view and
 * hides the rest. A pass costs as much as the items in view, however long the collection is.
 */
export function withCollection<Base extends MixinBase<Scrollable>>(base: Base) {
  abstract class Collection extends base {
    static readonly EVENT_ITEM_CREATED: EventType<[renderer: ItemRenderer]> = 'itemCreated';
    static readonly EVENT_REORDER_START: EventType = 'reorderStart';
    static readonly EVENT_REORDER_STOP: EventType<[paths: readonly IndexPath[], dropPath: IndexPath]> = 'reorderStop';

    /** The scene-graph renderer, which is asked to draw after every pass and after late data. */
    declare renderer?: Renderer | null;
    /** Whether changes of the collection and of the layout are animated. */
    transition = true;
    /** Hands renderers the nodes themselves instead of their `data`. */
    rawNodes = false;
    /** Whether reading an item may throw an `ItemPendingError`, whose promise is then waited for. */
    tryCatchEnabled = true;
    /** Suspends the passes. */
    blockRender = false;
    /** Whether `layout` runs no pass while the view itself is being animated. */
    degradeAnimation = false;
    /** For items that never move: their renderers are placed once and never hidden. */
    fixedLayout = false;
    /** Spreads the filling of renderers over animation frames. */
    threaded = false;
    /** Maps an item before it becomes the renderer's `data` or is unwrapped. */
    mappingFunction?: MappingFunction | null;

    /** The scrolled content, which holds the renderers, the header and the footer. */
    abstract readonly itemContainer: LayoutView | PixiLayoutView;

    private readonly given: {
      collection?: Optional<ItemCollection>;
      dataRenderer?: RendererFactory;
      unwrap?: Optional<UnwrapFunction>;
      apply?: Optional<ApplyFunction>;
      prepare?: Optional<ItemPreparer>;
    } = {};
    private supplementaryFactories: RendererFactories = {};
    private provider: PooledRendererProvider = new CollectionRendererProvider();
    private watching = true;
    private readonly stage: ItemStage = new ItemStage(this, {
      created: (renderer) => this.trigger(Collection.EVENT_ITEM_CREATED, renderer),
      changed: () => this.renderer?.invalidate(),
      rested: () => this.requestPass(),
    });
    /** The layout that was replaced since the last `layout`. */
    private previousLayout?: Optional<LayoutHandler>;
    /** The viewport of the last pass. */
    private shownViewport = new Rectangle();
    /** The view's size at the last `layout`. */
    private laidOut = { width: 0, height: 0 };
    private passState: 'idle' | 'running' | 'stale' = 'idle';
    private fadingOut = false;
    private drag?: ReorderDrag;
    private disposed = false;

    /** A point of the page, relative to the view. */
    abstract fromPage(point: Position): Position;

    /** Assigning a collection, even the present one, resets the view. */
    get collection(): Optional<ItemCollection> {
      return this.given.collection;
    }

    set collection(collection: Optional<ItemCollection>) {
      this.given.collection?.off(CollectionEvent.COLLECTION_CHANGE, this.onCollectionChange, this);
      this.given.collection = collection;
      if (this.layoutHandler) this.layoutHandler.collection = collection;
      this.watch = this.watching;
      this.handleChange(resetEvent());
    }

    /** Whether the collection's changes are followed. */
    get watch(): boolean {
      return this.watching;
    }

    set watch(watch: boolean) {
      this.watching = watch;
      this.collection?.off(CollectionEvent.COLLECTION_CHANGE, this.onCollectionChange, this);
      if (watch) this.collection?.on(CollectionEvent.COLLECTION_CHANGE, this.onCollectionChange, this);
    }

    /** Several views may share a layout, so the view does not destroy it. */
    get layoutHandler(): Optional<LayoutHandler> {
      return this.itemContainer.layoutHandler;
    }

    set layoutHandler(layout: Optional<LayoutHandler>) {
      this.layoutHandler?.off?.(LayoutEvent.LAYOUT_CHANGE, this.onLayoutChange, this);
      this.previousLayout ??= this.layoutHandler;
      if (layout && this.collection) layout.collection = this.collection;
      this.itemContainer.layoutHandler = layout;
      layout?.on?.(LayoutEvent.LAYOUT_CHANGE, this.onLayoutChange, this);
      this.onLayoutChange();
      this.invalidateSize();
      this.invalidateLayout();
    }

    get rendererProvider(): PooledRendererProvider {
      return this.provider;
    }

    set rendererProvider(provider: PooledRendererProvider) {
      if (provider !== this.provider) this.stage.detach();
      for (const type of [RendererProviderEvent.TYPE_RECALL, RendererProviderEvent.TYPE_RECALL_ALL]) {
        this.provider.off(type, this.onRecall, this);
        provider.on(type, this.onRecall, this);
      }
      this.provider = provider;
      if (this.dataRenderer) provider.cellRenderer = this.dataRenderer;
      provider.supplementaryViewRenderers = this.supplementaryViewRenderers;
    }

    /** Makes the items' own renderers, the cells. */
    get dataRenderer(): RendererFactory | undefined {
      return this.given.dataRenderer;
    }

    set dataRenderer(factory: RendererFactory | undefined) {
      this.given.dataRenderer = factory;
      if (factory) this.provider.cellRenderer = factory;
    }

    get supplementaryViewRenderers(): RendererFactories {
      return this.supplementaryFactories;
    }

    set supplementaryViewRenderers(factories: RendererFactories) {
      this.supplementaryFactories = this.provider.supplementaryViewRenderers = factories;
    }

    /** Answers properties to set on the renderer in place of its `data`. */
    get unwrapFunction(): Optional<UnwrapFunction> {
      return this.given.unwrap;
    }

    set unwrapFunction(unwrap: Optional<UnwrapFunction>) {
      this.given.unwrap = unwrap;
      this.invalidateRenderers();
    }

    /** Fills a renderer itself, in place of mapping and unwrapping. */
    get applyFunction(): Optional<ApplyFunction> {
      return this.given.apply;
    }

    set applyFunction(apply: Optional<ApplyFunction>) {
      this.given.apply = apply;
      this.invalidateRenderers();
    }

    /** Called for every renderer in view on every pass. */
    get itemPreparer(): Optional<ItemPreparer> {
      return this.given.prepare;
    }

    set itemPreparer(prepare: Optional<ItemPreparer>) {
      this.given.prepare = prepare;
      this.invalidateLayout();
    }

    /** A view that scrolls with the items, above them. */
    get header(): Optional<AnyView> {
      return this.itemContainer.header;
    }

    set header(header: Optional<AnyView>) {
      this.replaceTrim('header', header);
    }

    /** A view that scrolls with the items, below them. */
    get footer(): Optional<AnyView> {
      return this.itemContainer.footer;
    }

    set footer(footer: Optional<AnyView>) {
      this.replaceTrim('footer', footer);
    }

    get headerHeight(): number {
      return this.header?.pixelHeight ?? 0;
    }

    /** The part of the content that is in view. */
    get viewport(): Rectangle {
      return new Rectangle({
        x: this.horizontalScrollPosition || 0,
        y: this.verticalScrollPosition || 0,
        width: this.pixelWidth || 0,
        height: this.pixelHeight || 0,
      });
    }

    get isReordering(): boolean {
      return this.drag !== undefined;
    }

    apply(applyFunction: ApplyFunction): void {
      this.applyFunction = applyFunction;
    }

    hasLayout(): boolean {
      return !!this.layoutHandler && !!this.collection;
    }

    /** Fills the renderers in view again at once, and the pooled ones when they come back into view. */
    invalidateRenderers(): void {
      this.provider.applyCollectionEvent(resetEvent());
      this.onViewPortMoved();
    }

    /** The item's renderer, if it has been shown and its renderer hasn't been recycled since. */
    getRenderer(item: Pick<LayoutAttributes, 'path'> & Partial<LayoutAttributes>): ItemRenderer | null {
      const renderer = this.provider.peekRenderer(item.path, item.category, item.kind);
      if (renderer && this.stage.holds(renderer)) return renderer;
      console.warn('Attempting to use renderer which was not yet created.');
      return null;
    }

    /** Makes and fills the renderers of the next few screens. */
    preload(): void {
      const { viewport } = this;
      viewport.height *= PRELOADED_SCREENS;
      this.pass({ viewport });
      this.requestPass();
    }

    /** Runs a pass. Given a change that is yet to be made, it shows the items as they will stand after that change. */
    onViewPortMoved(change?: CollectionEvent | null): void {
      // The next `layout` lets the items glide to their places in the new layout. A pass now would make them jump.
      if (!(this.transition && this.previousLayout && !this.stage.isEmpty)) this.pass({ preview: change });
    }

    /** Lets the items follow the pointer until it is released. Moving them in the collection is up to a listener. */
    startReorder(paths: readonly IndexPath[], offsetX = 0, offsetY = 0): void {
      this.drag?.end();
      this.drag = new ReorderDrag(this, paths, { x: offsetX, y: offsetY });
      this.onReorderingChange(paths);
      this.trigger(Collection.EVENT_REORDER_START);
    }

    /** Raises "reorderStop", unless the pointer was never over an item. */
    stopReorder(): void {
      const drag = this.endDrag();
      if (drag?.dropPath) this.trigger(Collection.EVENT_REORDER_STOP, drag.paths, drag.dropPath);
      this.rearrange();
    }

    /** Ends a drag and puts the items back. */
    cancelReorder(): void {
      this.endDrag();
      this.rearrange();
    }

    /** Fills one renderer with an item that is at hand. */
    _applyDataInternal(renderer: ItemRenderer, path: IndexPath, node: unknown): void {
      const { applyFunction, mappingFunction, unwrapFunction } = this;
      const item = this.rawNodes ? node : memberOf(node, 'data');
      if (applyFunction) {
        applyFunction(renderer, path, item);
        return;
      }
      const value = mappingFunction ? mappingFunction(item, path) : item;
      Object.assign(renderer, unwrapFunction ? unwrapFunction(value, path) : { data: value });
    }

    override render(changes: Changes): void {
      super.render(changes);
      if (hasChanged(changes, 'verticalScrollPosition', 'horizontalScrollPosition')) this.onViewPortMoved();
    }

    override layout(): void {
      if (this.disposed) return;
      super.layout();
      const hadSize = this.laidOut.width > 0 && this.laidOut.height > 0;
      // The scroll view's paging and limits depend on the content's size, which depends on the view's.
      if (this.fitContent()) super.layout();
      this.keepScrollWithinContent();
      if (!(this.__animating && this.degradeAnimation)) {
        if (hadSize) this.rearrange();
        else this.pass();
      }
      this.previousLayout = undefined;
      this.header?.layout();
      this.footer?.layout();
      this.placeFooter();
    }

    /** The provider and its renderers go with the view; the collection, the layout, the header and the footer don't. */
    override destroy(): this {
      if (this.disposed) return this;
      this.disposed = true;
      this.endDrag();
      this.watch = false;
      this.layoutHandler?.off?.(LayoutEvent.LAYOUT_CHANGE, this.onLayoutChange, this);
      for (const trim of [this.header, this.footer]) trim?.off(PropertyChangeEvent.PROPERTY_CHANGE, null, this);
      this.stage.destroy();
      this.provider.destroy();
      this.itemContainer.destroy();
      return super.destroy();
    }

    /** For the constructor, once the content exists. */
    protected applyOptions(options: CollectionOptions): void {
      if (options.renderer) this.renderer = options.renderer;
      this.rendererProvider = options.rendererProvider ?? this.provider;
      if (options.supplementaryViewRenderers) this.supplementaryViewRenderers = options.supplementaryViewRenderers;
      if (options.dataRenderer) this.dataRenderer = options.dataRenderer;
      if (options.layoutHandler) this.layoutHandler = options.layoutHandler;
      this.invalidateProperty();
    }

    /** Called with the dragged paths when a drag starts, and with an empty list when it ends or is cancelled. */
    protected onReorderingChange(_paths: readonly IndexPath[]): void {}

    private endDrag(): ReorderDrag | undefined {
      const { drag } = this;
      if (!drag) return undefined;
      drag.end();
      this.drag = undefined;
      this.onReorderingChange([]);
      return drag;
    }

    private requestPass(): void {
      if (!this.disposed) this.invalidateProperty('verticalScrollPosition');
    }

    private pass(
      options: { viewport?: Rectangle; preview?: Optional<CollectionEvent>; moves?: Choreography } = {},
    ): void {
      const layout = this.layoutHandler;
      if (!layout || this.blockRender || this.disposed) return;
      // Filling a renderer may ask for another pass. It follows right after the running one, but only once: a renderer
      // that asks each time it is filled would otherwise keep the passes going for ever.
      if (this.passState !== 'idle') {
        this.passState = 'stale';
        return;
      }
      const run = (): boolean => {
        this.passState = 'running';
        this.shownViewport = options.viewport ?? this.viewport;
        this.stage.show(this.itemsIn(layout, this.shownViewport, options.preview), options.moves);
        return this.passState !== 'running';
      };
      try {
        if (run()) run();
      } finally {
        this.passState = 'idle';
      }
    }

    private itemsIn(
      layout: LayoutHandler,
      viewport: Rectangle,
      preview: Optional<CollectionEvent>,
    ): LayoutAttributes[] {
      if (!this.collection) return [];
      const area = viewport.offsets(0, -this.headerHeight);
      if (this.drag) return this.drag.arrange(layout, area);
      const slots = layout.getItemsInView(area) ?? [];
      return preview ? beforeChange(slots, preview) : slots;
    }

    /** A pass that is animated, if `transition` is on and there is something to see. */
    private rearrange(change?: CollectionEvent): void {
      const { layoutHandler, previousLayout, viewport, shownViewport } = this;
      const isAnimated = this.transition && layoutHandler && !this.stage.isEmpty && !this.drag;
      const moves = isAnimated ? new Choreography(layoutHandler, change, previousLayout) : undefined;
      if (moves && previousLayout) this.stage.shift(viewport.x - shownViewport.x, viewport.y - shownViewport.y);
      this.previousLayout = undefined;
      if (change) this.stage.follow(change, moves);
      this.pass({ moves });
    }

    private onCollectionChange(_event: Event, change?: CollectionEvent): void {
      if (!this.collection?.isInPathOperation) this.handleChange(change ?? resetEvent());
    }

    private handleChange(change: CollectionEvent): void {
      CollectionEvent.promote(change);
      if (change.kind === CollectionEvent.KIND_UPDATE) {
        this.provider.applyCollectionEvent(change);
        this.onViewPortMoved();
        return;
      }
      // After the change, the paths that are being dragged may name other items.
      this.endDrag();
      if (change.kind === CollectionEvent.KIND_RESET || change.kind === CollectionEvent.KIND_MULTI) this.handleReset();
      // A keyed collection announces the items of a reset one by one, without positions.
      else if (change.kind === CollectionEvent.KIND_INSERT && change.paths.length === 0) this.requestPass();
      else this.rearrange(change);
    }

    private handleReset(): void {
      if (!this.transition) this.invalidateRenderers();
      else if (!this.stage.isEmpty) this.fadeThroughReset();
      else {
        // There is nothing to fade out yet. The pass waits for the next frame, since a second reset often follows at
        // once and would fade what the first has just shown.
        this.provider.applyCollectionEvent(resetEvent());
        this.requestPass();
      }
    }

    private fadeThroughReset(): void {
      if (this.fadingOut) return;
      this.fadingOut = true;
      animateView(this.itemContainer, { duration: RESET_FADE_MS }, 0).done(() => {
        this.fadingOut = false;
        if (this.disposed) return;
        this.invalidateRenderers();
        animateView(this.itemContainer, { duration: RESET_FADE_MS }, 1);
      });
    }

    private onLayoutChange(): void {
      this.placeFooter();
      this.requestPass();
    }

    private onRecall(_event: Event, recall?: RendererProviderEvent): void {
      if (recall?.type !== RendererProviderEvent.TYPE_RECALL) this.stage.detach();
      else
        this.stage.detach(
          recall.paths.flatMap((path) => this.provider.peekRenderer(path, recall.category, recall.kind) ?? []),
        );
    }

    private replaceTrim(name: 'header' | 'footer', view: Optional<AnyView>): void {
      const { itemContainer } = this;
      const previous = itemContainer[name];
      if (view === previous) return;
      previous?.off(PropertyChangeEvent.PROPERTY_CHANGE, null, this);
      if (previous) itemContainer.removeChild(previous);
      if (view) itemContainer.addChild(view);
      view?.on(
        PropertyChangeEvent.PROPERTY_CHANGE,
        (_event, { path }) => path === 'height' && this.onTrimChange(),
        this,
      );
      itemContainer[name] = view;
      this.onTrimChange();
      this.invalidateLayout();
    }

    private onTrimChange(): void {
      this.itemContainer.invalidateSize();
      this.invalidateSize();
      this.onViewPortMoved();
      this.placeFooter();
    }

    private placeFooter(): void {
      if (this.footer) this.footer.y = this.headerHeight + (this.layoutHandler?.contentHeight ?? 0);
    }

    /** Answers whether the content's size has changed. */
    private fitContent(): boolean {
      const { itemContainer, pixelWidth: width, pixelHeight: height } = this;
      if (width !== this.laidOut.width || height !== this.laidOut.height) {
        this.laidOut = { width, height };
        this.layoutHandler?.invalidateSize?.();
        itemContainer.viewportWidth = width;
      }
      const { measuredWidth, measuredHeight } = itemContainer;
      const changed = itemContainer.width !== measuredWidth || itemContainer.height !== measuredHeight;
      itemContainer.width = measuredWidth;
      itemContainer.height = measuredHeight;
      itemContainer.validate();
      return changed;
    }

    /** Corrects only positions past the end of the content: while a list is pulled, it is rightly out of range. */
    private keepScrollWithinContent(): void {
      const { measuredWidth, measuredHeight } = this.itemContainer;
      const { x, y, width, height } = this.viewport;
      if (y > measuredHeight) this.verticalScrollPosition = Math.max(0, measuredHeight - height);
      if (x > measuredWidth) this.horizontalScrollPosition = Math.max(0, measuredWidth - width);
    }
  }
  return Collection;
}
