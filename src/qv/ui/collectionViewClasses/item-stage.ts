import { holdingFrameRequests } from 'platform/frame-request';
import { ObjectPoolResult } from 'qv/core/object-pool-result';
import { CollectionEvent } from 'qv/events/collection-event';
import { LengthUnit } from 'qv/layout/length-unit';
import { type Choreography, isRemovedBy } from 'qv/ui/collectionViewClasses/choreography';
import { ItemLoader, type LoaderHost } from 'qv/ui/collectionViewClasses/item-loader';
import { ItemMover, type Placement } from 'qv/ui/collectionViewClasses/item-mover';
import type { ItemPreparer, ItemRenderer } from 'qv/ui/collectionViewClasses/item-renderer';
import type { AnyView } from 'qv/ui/collectionViewClasses/layout-content';
import type { PooledRendererProvider } from 'qv/ui/collectionViewClasses/pooled-renderer-provider';
import { LayoutAttributes } from 'qv/ui/layouts/layout-attributes';
import { CssUtil } from 'qv/utils/css-util';
import { PathUtil, pathsEqual } from 'qv/utils/path-util';

/** The collection view, as its stage sees it. */
export interface StageHost extends LoaderHost {
  readonly itemContainer: AnyView;
  readonly rendererProvider: PooledRendererProvider;
  readonly itemPreparer?: ItemPreparer | null;
  readonly fixedLayout: boolean;
  readonly headerHeight: number;
  readonly pixelWidth: number;
  readonly pixelHeight: number;
}

export interface StageEvents {
  created(renderer: ItemRenderer): void;
  /** Something has changed that a scene graph must draw. */
  changed(): void;
  /** An animation has ended. */
  rested(): void;
}

/** The renderers in a collection view's content: which are shown, for which items, and how they come and go. */
export class ItemStage {
  /** The renderers in view, with the attributes by which they were last placed. */
  private shown = new Map<ItemRenderer, LayoutAttributes>();
  /** The content's children, hidden ones included. */
  private readonly attached = new Set<ItemRenderer>();
  private readonly loader: ItemLoader;
  private readonly mover: ItemMover;

  constructor(
    private readonly host: StageHost,
    private readonly events: StageEvents,
  ) {
    this.loader = new ItemLoader(host, events.changed);
    this.mover = new ItemMover(events.rested);
  }

  get isEmpty(): boolean {
    return this.shown.size === 0;
  }

  holds(renderer: ItemRenderer): boolean {
    return this.attached.has(renderer);
  }

  /** Shows exactly these items and hides all others, at once or as the choreography says. */
  show(items: readonly LayoutAttributes[], choreography?: Choreography): void {
    const before = this.shown;
    this.shown = new Map(this.host.fixedLayout ? before : []);
    this.loader.begin();
    holdingFrameRequests(() => {
      for (const attributes of items) this.enter(attributes, before, choreography);
    });
    this.loader.end();
    for (const [renderer, attributes] of before) {
      if (!this.shown.has(renderer)) this.leave(renderer, attributes, choreography);
    }
    this.events.changed();
  }

  /** Takes the pools and the renderers in view across a change of the collection. A `show` has to follow. */
  follow(change: CollectionEvent, choreography?: Choreography): void {
    this.host.rendererProvider.applyCollectionEvent(change);
    if (change.kind === CollectionEvent.KIND_REMOVE) this.discardRemoved(change, choreography);
    for (const [renderer, attributes] of this.shown) {
      const path = PathUtil.adjustIndexPath(attributes.path, change);
      if (!path || pathsEqual(path, attributes.path)) continue;
      this.shown.set(renderer, new LayoutAttributes({ ...attributes, path }));
      renderer.path = path;
    }
  }

  /** Moves the renderers in view along with a jump of the scroll position, so that they stay put on the screen. */
  shift(dx: number, dy: number): void {
    for (const [renderer, attributes] of this.shown) {
      const { x, y, ...rest } = this.placementOf(attributes);
      this.mover.place(renderer, { ...rest, x: x + dx, y: y + dy });
    }
  }

  /** Lets go of renderers that their provider has taken back. */
  detach(renderers: Iterable<ItemRenderer> = [...this.attached]): void {
    for (const renderer of renderers) {
      if (!this.attached.delete(renderer)) continue;
      this.shown.delete(renderer);
      this.loader.release(renderer);
      this.mover.settle(renderer);
      // Unlike removal, this leaves the handlers of a page element in place.
      if (renderer.$el) renderer.$el.detach();
      else this.host.itemContainer.removeChild(renderer);
    }
  }

  destroy(): void {
    this.loader.destroy();
    for (const renderer of this.attached) this.mover.settle(renderer);
    this.shown.clear();
    this.attached.clear();
  }

  private enter(attributes: LayoutAttributes, before: typeof this.shown, choreography?: Choreography): void {
    const { host, mover, loader } = this;
    const answer = host.rendererProvider.getRenderer(attributes.path, attributes.category, attributes.kind);
    if (!answer?.object) return;
    const { object: renderer, type } = answer;
    const isCached = type === ObjectPoolResult.TYPE_CACHED;
    if (!isCached || !pathsEqual(renderer.path, attributes.path)) renderer.path = attributes.path;
    if (type === ObjectPoolResult.TYPE_NEW) this.events.created(renderer);
    host.itemPreparer?.(renderer, host);

    const wasInView = type !== ObjectPoolResult.TYPE_RECYCLED && before.has(renderer);
    const start = choreography ? !wasInView && choreography.startOf(attributes) : attributes;
    if (start && !(wasInView && isCached && host.fixedLayout)) mover.place(renderer, this.placementOf(start));
    renderer.visible = true;
    this.shown.set(renderer, attributes);

    if (!isCached || loader.lacksItem(renderer)) loader.load(renderer);
    if (!this.attached.has(renderer)) {
      host.itemContainer.addChild(renderer);
      this.attached.add(renderer);
    }

    if (choreography) {
      const fades = start && start.opacity !== attributes.opacity && !renderer.pending;
      if (fades) renderer.alpha = start.opacity;
      mover.glide(renderer, this.placementOf(attributes), fades ? attributes.opacity : undefined);
    }
    // Left to its own frame, a recycled renderer would be drawn once more with its old item in its old place.
    renderer.validate();
  }

  private leave(renderer: ItemRenderer, attributes: LayoutAttributes, choreography?: Choreography): void {
    if (!this.attached.has(renderer)) return;
    this.host.rendererProvider.releaseRenderer(attributes.path, attributes.category, attributes.kind);
    this.loader.release(renderer);
    const hide = (): void => {
      renderer.visible = false;
    };
    const end = choreography?.endOfLeaving(attributes);
    if (end) {
      // An item that the layout hasn't moved stays where it is, wherever a `shift` has put that.
      const stays = end.x === attributes.x && end.y === attributes.y;
      const place = stays ? { x: renderer.x ?? 0, y: renderer.y ?? 0 } : {};
      this.mover.glide(renderer, { ...this.placementOf(end), ...place }, undefined, hide);
    } else {
      this.mover.settle(renderer);
      hide();
      renderer.validate();
    }
  }

  /** The pools drop the renderers of removed items, and nobody else would destroy them. */
  private discardRemoved(change: CollectionEvent, choreography?: Choreography): void {
    const pooled = new Set(this.host.rendererProvider.renderers);
    for (const renderer of [...this.attached].filter((candidate) => !pooled.has(candidate))) {
      const attributes = this.shown.get(renderer);
      this.shown.delete(renderer);
      this.attached.delete(renderer);
      this.loader.release(renderer);
      const discard = (): void => {
        this.host.itemContainer.removeChild(renderer);
        renderer.destroy();
      };
      const end = attributes && isRemovedBy(change, attributes.path) && choreography?.endOfRemoved(attributes);
      if (end) this.mover.glide(renderer, this.placementOf(end), end.opacity, discard);
      else {
        this.mover.settle(renderer);
        discard();
      }
    }
  }

  private placementOf({ x, y, z, width, height }: LayoutAttributes): Placement {
    const { host } = this;
    return {
      x,
      y: y + host.headerHeight,
      z,
      width: typeof width === 'number' ? width : (CssUtil.convertLength(width, LengthUnit.PX, host.pixelWidth) ?? 0),
      height:
        typeof height === 'number' ? height : (CssUtil.convertLength(height, LengthUnit.PX, host.pixelHeight) ?? 0),
    };
  }
}
