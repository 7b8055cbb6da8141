import 'css/roven.css';
import type { RovenWidgetBookmark } from 'qv/data/bookmarks/roven-widget-bookmark';
import { FormFactor } from 'qv/data/device/form-factor';
import { OrlaniDataNode } from 'qv/data/orlani-data-node';
import { ViewType } from 'qv/data/view-type';
import { resolved } from 'qv/execution/settled';
import { SpinView } from 'qv/ui/spin-view';
import type { BookmarkRow } from 'qv/veveravod/client/bookmarks/bookmarks-view-controller';
import { RovenViewV1 } from 'qv/veveravod/client/widgets/roven/roven-view';
import { RefreshType } from 'qv/veveravod/publisher/publish/refresh-type';
import { BaseWidgetViewController, type WidgetOptions } from 'qv/widgets/base-widget-view-controller';

/**
 * The screen of a dashboard document while the developer option `rovenV1` is on. It shows a spinner until it is both
 * attached and told that the document has loaded. A phone on its side shows no bar.
 */
export class RovenWidgetViewController extends BaseWidgetViewController {
  private dashboard?: RovenViewV1;
  private bookmark?: RovenWidgetBookmark | null;
  private spinner?: SpinView;
  private isAttached = false;
  private isDocumentLoaded = false;
  private isFullScreen = false;

  constructor(options: WidgetOptions) {
    super({ ...options, classes: 'roven-widget-view-controller roven-view' });
    const { parameters, refreshType } = this.document;
    if (parameters && refreshType !== RefreshType.NONE) this.navItems.push(this.parameterNavItem);
    this.navItems.push(this.infoNavItem);
    if (this.canShare) this.navItems.push(this.shareNavItem);
    this.navItems.push(this.helpNavItem);
  }

  /** Made on first use. */
  get rovenView(): RovenViewV1 {
    const { reportID, configuration, widgetMetadata, selectedFilter: node } = this;
    const classes = `page-scroller ${FormFactor.getCurrent()}`;
    this.dashboard ??= new RovenViewV1({ classes, reportID, configuration, widgetMetadata, node });
    return this.dashboard;
  }

  override onCreateView(): void {
    this._readyToReadBookmark = true;
    this.applyBookmark(this.bookmark);
  }

  override onAttachView(): void {
    this.isAttached = true;
    this.spinner ??= SpinView.show(this.$el, null, SpinView.SIZE_LARGE, null, { background: 'transparent' });
    this.showDashboard();
  }

  onConfigLoad(): void {
    this.isDocumentLoaded = true;
    this.showDashboard();
  }

  override layout(): void {
    super.layout();
    this.measure();
    if (this.measuredWidth <= 0 && this.measuredHeight <= 0) return;
    this.setFullScreen(FormFactor.getCurrent() === FormFactor.PHONE && this.measuredWidth > this.measuredHeight);
    if (this.isReady) this.rovenView.resize(this.measuredWidth, this.measuredHeight);
  }

  override onFilterChanged(): void {
    if (this.dashboard) this.dashboard.node = this.selectedFilter;
    super.onFilterChanged();
  }

  override onDestroyView(): void {
    this.dashboard?.destroy();
    this.dashboard = this.spinner = undefined;
    this.isAttached = false;
    super.onDestroyView();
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

  /** Restores the filter, the blocks' states and the place. */
  loadBookmark(bookmark?: RovenWidgetBookmark | null): void {
    if (!bookmark) return;
    const reference = bookmark.selectedFilterReference;
    const changesFilter = !!reference && reference.id !== this.selectedFilter?.reference?.id;
    if (changesFilter) {
      this.selectedFilter = OrlaniDataNode.fromObject({ reference });
      if (this.dashboard) this.dashboard.node = this.selectedFilter;
    }
    this.rovenView.loadBookmark(bookmark.roven ?? {}, changesFilter);
  }

  override cacheBookmarkProperties(): Partial<RovenWidgetBookmark> {
    const { dashboard } = this;
    if (!dashboard) console.warn('cacheBookmarkProperties is null');
    return {
      selectedFilterReference: this.selectedFilter?.reference ?? null,
      roven: dashboard && {
        blockStates: dashboard.getBlockStates(),
        selectedBlockIndex: dashboard.selectedBlockIndex,
        scrollObjectId: dashboard.getScrollObjectId(),
      },
    };
  }

  protected override get preferencesType(): string {
    return ViewType.ROVEN;
  }

  private get isReady(): boolean {
    return this.isAttached && this.isDocumentLoaded;
  }

  private showDashboard(): void {
    if (!this.isReady) return;
    this.spinner?.hide();
    this.$el.append(this.rovenView.el);
    this.layout();
  }

  /** The bar's room changes the screen's size. */
  private setFullScreen(fullScreen: boolean): void {
    const navigation = this.presentingNavigationController;
    if (!navigation || fullScreen === this.isFullScreen) return;
    this.isFullScreen = fullScreen;
    if (fullScreen) navigation.hideNavigationBar();
    else navigation.showNavigationBar();
    this.measure();
  }
}
