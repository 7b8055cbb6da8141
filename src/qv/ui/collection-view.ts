import 'css/collection-view.css';
import type { Position } from 'qv/geom/point';
import { type CollectionOptions, withCollection } from 'qv/ui/collectionViewClasses/collection-behavior';
import { LayoutView } from 'qv/ui/collectionViewClasses/layout-view';
import type { PixiLayoutView } from 'qv/ui/collectionViewClasses/pixi-layout-view';
import { ScrollView, type ScrollViewOptions } from 'qv/ui/scroll-view';

export type RenderType = 'DOM' | 'PIXI' | 'RENDER_TYPE_PIXI_UNWRAPPED';

export interface CollectionViewOptions extends ScrollViewOptions, CollectionOptions {
  /** For scene-graph content, also import `qv/ui/collectionViewClasses/pixi-layout-view`. */
  renderType?: RenderType;
  contentTagName?: string;
  contentClassName?: string;
}

function createContent({ renderType = 'DOM', contentTagName, contentClassName }: CollectionViewOptions) {
  if (renderType === 'DOM') {
    const content = new LayoutView({ tagName: contentTagName, className: contentClassName });
    content.$el.addClass('collectionViewContent');
    return content;
  }
  if (LayoutView.createSceneContent) return LayoutView.createSceneContent();
  throw new Error('Import "qv/ui/collectionViewClasses/pixi-layout-view" before asking for scene-graph content.');
}

/** The virtualised collection view of the page. Its items are page elements, or scene-graph views in its companion. */
export class CollectionView extends withCollection(ScrollView) {
  static readonly RENDER_TYPE_DOM = 'DOM';
  static readonly RENDER_TYPE_PIXI = 'PIXI';
  static readonly RENDER_TYPE_PIXI_UNWRAPPED = 'RENDER_TYPE_PIXI_UNWRAPPED';

  readonly renderType: RenderType;
  readonly itemContainer: LayoutView | PixiLayoutView;

  /** The page can resize or attach the element without the owner knowing. */
  private readonly resizeObserver = new ResizeObserver(([{ contentRect }]) => {
    if (contentRect.width > 0 && contentRect.height > 0) this.invalidateLayout();
  });

  constructor(options: CollectionViewOptions = {}) {
    super(options);
    this.renderType = options.renderType ?? CollectionView.RENDER_TYPE_DOM;
    this.itemContainer = createContent(options);
    this.content = this.itemContainer;
    this.$el.attr('data-part-id', 'collection-view');
    this.applyOptions(options);
    if (this.renderType !== CollectionView.RENDER_TYPE_DOM) return;
    this.resizeObserver.observe(this.el);
    // A row under a pointer that is scrolling must not look pressed.
    this.on(ScrollView.EVENT_SCROLL_START, () => this.$el.addClass('state-scrolling'));
    for (const stop of [ScrollView.EVENT_SCROLL_STOP, ScrollView.EVENT_SMOOTH_SCROLL_STOP]) {
      this.on(stop, () => this.$el.removeClass('state-scrolling'));
    }
    // The scroller has moved the content already; waiting for the next render would show a gap at the edge.
    this.on(ScrollView.EVENT_SCROLL, () => {
      if (this.scrollStyle === ScrollView.SCROLL_STYLE_ELASTIC) this.onViewPortMoved();
    });
  }

  fromPage({ x, y }: Position): Position {
    const { left, top } = this.el.getBoundingClientRect();
    return { x: x - scrollX - left, y: y - scrollY - top };
  }

  override destroy(): this {
    this.resizeObserver.disconnect();
    return super.destroy();
  }
}
