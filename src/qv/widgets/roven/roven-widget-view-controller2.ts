/*
 * The dashboard is drawn by a renderer from the shared provider, whose canvas joins this screen's
 * element on attachment. The view lives from attachment to destruction, while the selected filter
 * belongs to the screen and outlasts it. Each layout settles the bar first, then passes the
 * measured size to the renderer and the view.
 */
import { setProperties } from 'platform/set-properties';
import type { RovenWidgetBookmark } from 'qv/data/bookmarks/roven-widget-bookmark';
import { isPhone } from 'qv/data/device/form-factor';
import { Orientation } from 'qv/layout/orientation';
import { RendererProvider } from 'qv/utils/renderer-provider';
import { dashboardBackground, dashboardScrolling } from 'qv/veveravod/client/roven/look';
import { RovenView } from 'qv/veveravod/client/roven-view';
import type { WidgetOptions } from 'qv/widgets/base-widget-view-controller';
import { DashboardScreen } from 'qv/widgets/roven/dashboard-screen';

/** The screen of a dashboard document: the blocks of the selected filter. A phone on its side shows no bar. */
export class RovenWidgetViewController2 extends DashboardScreen {
  private rovenView?: RovenView;

  constructor(options: WidgetOptions) {
    super(options, Boolean(options.document.parameters));
  }

  override onAttachView(): void {
    const renderer = RendererProvider.sharedInstance().getRenderer();
    renderer.backgroundColor = dashboardBackground();
    this.rovenView = setProperties(new RovenView({ renderer }), {
      reportID: this.reportID,
      documentConfiguration: this.configuration,
      widgetMetadata: this.widgetMetadata,
      ...dashboardScrolling(),
    });
    // A filter selected before attachment found no view to go to, so it is handed over here.
    this.rovenView.node = this.selectedFilter;
    renderer.addChild(this.rovenView.displayObject);
    this.$el.append(renderer.view);
    this.layout();
  }

  override layout(): void {
    super.layout();
    this.setFullScreen(isPhone() && Orientation.getCurrent() === Orientation.LANDSCAPE);
    // `setFullScreen` measures only when the bar changes; this call covers the other layouts, such
    // as a plain resize.
    this.measure();
    const { rovenView, measuredWidth: width, measuredHeight: height } = this;
    // One side of zero is enough to stop, so 400 by 0 leaves the last size in place.
    if (!rovenView || width <= 0 || height <= 0) return;
    rovenView.renderer?.resize(width, height);
    Object.assign(rovenView, { width, height }).layout();
  }

  override onDestroyView(): void {
    // The renderer itself is not destroyed here, so the old view has to be taken off it.
    this.rovenView?.destroy().displayObject.removeFromParent();
    this.rovenView = undefined;
    super.onDestroyView();
  }

  /** Only the filter is restored. */
  loadBookmark(bookmark?: RovenWidgetBookmark | null): void {
    if (bookmark) this.restoreFilter(bookmark);
  }

  override cacheBookmarkProperties(): Partial<RovenWidgetBookmark> {
    if (!this.rovenView) console.warn('cacheBookmarkProperties is null');
    // The filter is read from the screen, so it is kept even without a view.
    return { selectedFilterReference: this.selectedFilter?.reference ?? null };
  }

  protected showSelectedFilter(): void {
    if (this.rovenView) this.rovenView.node = this.selectedFilter;
  }
}
