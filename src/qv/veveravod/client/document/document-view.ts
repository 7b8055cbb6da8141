import type { ReportId } from 'platform/engine-protocol/actions';
import type { NodeRecord } from 'platform/engine-protocol/data';
import type { DocumentRecord } from 'platform/engine-protocol/document';
import type { AppServiceResource } from 'qv/client/appService/app-service-resource';
import type { WidgetBookmark } from 'qv/data/bookmarks/widget-bookmark';
import type { StoredPreferences, WidgetPreferences } from 'qv/data/bookmarks/widget-preferences';
import type { ViewType } from 'qv/data/view-type';
import type { LibraryItem } from 'qv/library/library-item';
import type { NavigationController } from 'qv/ui/navigation-controller';
import type { ViewController } from 'qv/ui/view-controller';

/** What the document screen hands to a view. Each view gets only those of the optional members that it needs. */
export interface DocumentViewOptions {
  reportID: ReportId;
  document: DocumentRecord;
  title: string;
  appServiceResource: AppServiceResource | null;
  /** The top-level nodes. */
  filters?: NodeRecord[];
  selectedFilter?: NodeRecord;
  viewType?: ViewType;
  libraryItem?: LibraryItem;
  /** The root navigation. */
  parentNavigationController?: NavigationController;
}

/** The events that the document screen listens for on a view. */
export const DocumentViewEvent = {
  REFRESH: 'refresh',
  SAVE_WIDGET_PREFERENCES: 'SAVE_WIDGET_PREFERENCES',
} as const;

/** The id of the bar's item that asks for a refresh, and spins during one. */
export const REFRESH_ITEM_ID = 'Refresh ZPX';

/** A document's view, as the document screen drives it. */
export interface DocumentView extends ViewController {
  libraryItem?: LibraryItem | null;
  readonly widgetPreferences?: WidgetPreferences | null;
  buildWidgetPreferences(parsed?: StoredPreferences): unknown;
  applyBookmark(bookmark?: WidgetBookmark): JQuery.Promise<unknown>;
  /** A view whose preferences are not stored calls neither callback. */
  getWidgetPreferencesAsync(
    success: (preferences?: WidgetPreferences | null) => void,
    failure: (error: unknown) => void,
  ): void;
  getNavItem(id: string): { enabled?: boolean; spinnerEnabled?: boolean } | null | undefined;
  /** Called a while after the view was built. Only the classic dashboard has it. */
  onConfigLoad?(): void;
}

export type DocumentViewClass = new (options: DocumentViewOptions) => DocumentView;
