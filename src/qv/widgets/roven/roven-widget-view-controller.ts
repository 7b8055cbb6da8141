/*
 * The dashboard appears once two signals have come, the attachment and the loaded document: each
 * sets its flag and calls `showDashboard`, so they may come in either order. The `rovenView`
 * getter makes the dashboard, so code that must not create one reads the `dashboard` field
 * instead. When a bookmark is cached, the filter comes from the screen and the rest from the
 * dashboard.
 */
import type { RovenWidgetBookmark } from 'qv/data/bookmarks/roven-widget-bookmark';
import { FormFactor, isPhone } from 'qv/data/device/form-factor';
import { SpinView } from 'qv/ui/spin-view';
import { RovenViewV1 } from 'qv/veveravod/client/widgets/roven/roven-view';
import { DashboardScreen } from 'qv/widgets/roven/dashboard-screen';

/**
 * The screen of a dashboard document while the developer option `rovenV1` is on. It shows a spinner until it is both
 * attached and told that the document has loaded. A phone on its side shows no bar.
 */
export class RovenWidgetViewController extends DashboardScreen {
  private dashboard?: RovenViewV1;
  private spinner?: SpinView;
  private isAttached = false;
  private isDocumentLoaded = false;

  /** Made on first use. */
  get rovenView(): RovenViewV1 {
    const { reportID, configuration, widgetMetadata, selectedFilter: node } = this;
    const classes = `page-scroller ${FormFactor.getCurrent()}`;
    // Later reads return the same view, so a filter selected afterwards is handed over by
    // `showSelectedFilter`.
    this.dashboard ??= new RovenViewV1({ classes, reportID, configuration, widgetMetadata, node });
    return this.dashboard;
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
    // On a phone, 800 by 360 hides the bar and 360 by 800 shows it. A change measures again, so
    // the resize below gets the new size.
    this.setFullScreen(isPhone() && this.measuredWidth > this.measuredHeight);
    // Unchecked, the getter would make the dashboard too early.
    if (this.isReady) this.rovenView.resize(this.measuredWidth, this.measuredHeight);
  }

  override onDestroyView(): void {
    this.dashboard?.destroy();
    this.dashboard = this.spinner = undefined;
    // `isDocumentLoaded` stays set, so a new attachment shows a fresh dashboard at once.
    this.isAttached = false;
    super.onDestroyView();
  }

  /** Restores the filter, the blocks' states and the place. */
  loadBookmark(bookmark?: RovenWidgetBookmark | null): void {
    if (!bookmark) return;
    // The filter goes first: a dashboard made by the next line then starts with it.
    const changesFilter = this.restoreFilter(bookmark);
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

  protected showSelectedFilter(): void {
    if (this.dashboard) this.dashboard.node = this.selectedFilter;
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
}
