import 'css/roven.css';
import type { RovenWidgetBookmark } from 'qv/data/bookmarks/roven-widget-bookmark';
import { FormFactor } from 'qv/data/device/form-factor';
import { OrlaniDataNode } from 'qv/data/orlani-data-node';
import { ViewType } from 'qv/data/view-type';
import { resolved } from 'qv/execution/settled';
import { Orientation } from 'qv/layout/orientation';
import { RendererProvider } from 'qv/utils/renderer-provider';
import { forSkin } from 'qv/veveravod/client/blocks/skin';
import type { BookmarkRow } from 'qv/veveravod/client/bookmarks/bookmarks-view-controller';
import { RovenView } from 'qv/veveravod/client/roven-view';
import { BaseWidgetViewController, type WidgetOptions } from 'qv/widgets/base-widget-view-controller';

const LOOKS = {
  LIGHT: { background: 0xf8f8f8, scrollViewIndicatorStyle: RovenView.IndicatorStyleBlack },
  DARK: { background: 0x1a1a1a, scrollViewIndicatorStyle: RovenView.IndicatorStyleWhite },
};

const SCROLL_STEP = 20;

/** The screen of a dashboard document: the blocks of the selected filter. A phone on its side shows no bar. */
export class RovenWidgetViewController2 extends BaseWidgetViewController {
  private rovenView?: RovenView;
  private bookmark?: RovenWidgetBookmark | null;
  private _fullScreen = false;

  constructor(options: WidgetOptions) {
    super({ ...options, classes: 'roven-widget-view-controller roven-view' });
    if (this.document.parameters) this.navItems.push(this.parameterNavItem);
    this.navItems.push(this.infoNavItem);
    if (this.canShare) this.navItems.push(this.shareNavItem);
    this.navItems.push(this.helpNavItem);
  }

  override onCreateView(): void {
    this._readyToReadBookmark = true;
    this.applyBookmark(this.bookmark);
  }

  override onAttachView(): void {
    const { background, scrollViewIndicatorStyle } = forSkin(LOOKS);
    const renderer = RendererProvider.sharedInstance().getRenderer();
    renderer.backgroundColor = background;
    this.rovenView = Object.assign(new RovenView({ renderer }), {
      reportID: this.reportID,
      documentConfiguration: this.configuration,
      widgetMetadata: this.widgetMetadata,
      verticalScrollStep: SCROLL_STEP,
      scrollViewIndicatorStyle,
    });
    this.rovenView.node = this.selectedFilter;
    renderer.addChild(this.rovenView.displayObject);
    this.$el.append(renderer.view);
    this.layout();
  }

  override layout(): void {
    super.layout();
    this.setFullScreen(
      FormFactor.getCurrent() === FormFactor.PHONE && Orientation.getCurrent() === Orientation.LANDSCAPE,
    );
    this.measure();
    const { rovenView, measuredWidth: width, measuredHeight: height } = this;
    if (!rovenView || width <= 0 || height <= 0) return;
    rovenView.renderer?.resize(width, height);
    Object.assign(rovenView, { width, height }).layout();
  }

  override onDestroyView(): void {
    this.rovenView?.destroy().displayObject.removeFromParent();
    this.rovenView = undefined;
    super.onDestroyView();
  }

  override onFilterChanged(): void {
    if (this.rovenView) this.rovenView.node = this.selectedFilter;
    super.onFilterChanged();
  }

  /** Before the view exists, the bookmark is only remembered. */
  override applyBookmark(bookmark?: RovenWidgetBookmark | null): JQuery.Promise<unknown> {
    this.bookmark = bookmark;
    if (!bookmark || !this._readyToReadBookmark) return resolved(undefined);
    return super.applyBookmark(bookmark).done(() => this.loadBookmark(bookmark));
  }

  override bookmarkSelected({ data }: BookmarkRow): void {
    this.widgetPopover?.dismiss();
    this.loadBookmark(data);
  }

  /** Only the filter is restored. */
  loadBookmark(bookmark?: RovenWidgetBookmark | null): void {
    const reference = bookmark?.selectedFilterReference;
    if (!reference || reference.id === this.selectedFilter?.reference?.id) return;
    this.selectedFilter = OrlaniDataNode.fromObject({ reference });
    if (this.rovenView) this.rovenView.node = this.selectedFilter;
  }

  override cacheBookmarkProperties(): Partial<RovenWidgetBookmark> {
    if (!this.rovenView) console.warn('cacheBookmarkProperties is null');
    return { selectedFilterReference: this.selectedFilter?.reference ?? null };
  }

  protected override get preferencesType(): string {
    return ViewType.ROVEN;
  }

  private setFullScreen(fullScreen: boolean): void {
    const navigation = this.presentingNavigationController;
    if (!navigation || fullScreen === this._fullScreen) return;
    this._fullScreen = fullScreen;
    if (fullScreen) navigation.hideNavigationBar();
    else navigation.showNavigationBar();
  }
}
