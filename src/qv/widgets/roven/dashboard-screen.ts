import 'css/roven.css';
import type { RovenWidgetBookmark } from 'qv/data/bookmarks/roven-widget-bookmark';
import { OrlaniDataNode } from 'qv/data/orlani-data-node';
import { ViewType } from 'qv/data/view-type';
import { resolved } from 'qv/execution/settled';
import type { BookmarkRow } from 'qv/veveravod/client/bookmarks/bookmarks-view-controller';
import { BaseWidgetViewController, type WidgetOptions } from 'qv/widgets/base-widget-view-controller';

/** What the screens of both dashboard generations share: the bar's items, bookmarks, and hiding the bar. */
export abstract class DashboardScreen extends BaseWidgetViewController {
  private bookmark?: RovenWidgetBookmark | null;
  private _fullScreen = false;

  constructor(options: WidgetOptions, hasParameters?: boolean) {
    super({ ...options, classes: 'roven-widget-view-controller roven-view' });
    this.addCommonItems(hasParameters);
  }

  /** Restores what the view itself remembers; the engine's state is left as it is. */
  abstract loadBookmark(bookmark?: RovenWidgetBookmark | null): void;

  override onCreateView(): void {
    this._readyToReadBookmark = true;
    this.applyBookmark(this.bookmark);
  }

  override onFilterChanged(): void {
    this.showSelectedFilter();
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

  protected override get preferencesType(): string {
    return ViewType.ROVEN;
  }

  /** Gives the selected filter to the dashboard, if there is one yet. */
  protected abstract showSelectedFilter(): void;

  /** Selects the bookmark's filter, and says whether that is another than before. */
  protected restoreFilter({ selectedFilterReference: reference }: RovenWidgetBookmark): boolean {
    if (!reference || reference.id === this.selectedFilter?.reference?.id) return false;
    this.selectedFilter = OrlaniDataNode.fromObject({ reference });
    this.showSelectedFilter();
    return true;
  }

  /** Hides or shows the bar, whose room changes the screen's size. */
  protected setFullScreen(fullScreen: boolean): void {
    const navigation = this.presentingNavigationController;
    if (!navigation || fullScreen === this._fullScreen) return;
    this._fullScreen = fullScreen;
    if (fullScreen) navigation.hideNavigationBar();
    else navigation.showNavigationBar();
    this.measure();
  }
}
