import type { WidgetPreferences } from 'qv/data/bookmarks/widget-preferences';
import type { BookmarkRow } from 'qv/veveravod/client/bookmarks/bookmarks-view-controller';
import { BaseWidgetViewController } from 'qv/widgets/base-widget-view-controller';

/** A document's view that goes to the bookmark chosen in its list, and has its preferences stored. */
export abstract class BookmarkingWidgetViewController extends BaseWidgetViewController {
  override bookmarkSelected({ data }: BookmarkRow): void {
    this.widgetPopover?.dismiss();
    this.applyBookmark(data);
  }

  /** The engine answers in order, so a bookmark that is being created is among the preferences by then. */
  override getWidgetPreferencesAsync(
    success: (preferences: WidgetPreferences) => void,
    failure?: (error: unknown) => void,
  ): void {
    this.readDataState(() => success(this.widgetPreferences), failure);
  }
}
