import { setProperties } from 'platform/set-properties';
import { DorvanWidgetBookmark } from 'qv/data/bookmarks/dorvan-widget-bookmark';
import { RovenWidgetBookmark } from 'qv/data/bookmarks/roven-widget-bookmark';
import { StravelWidgetBookmark } from 'qv/data/bookmarks/stravel-widget-bookmark';
import type { BookmarkFields, WidgetBookmark } from 'qv/data/bookmarks/widget-bookmark';
import { Filters } from 'qv/data/filters/filters';
import { ViewType } from 'qv/data/view-type';

type StoredBookmark = BookmarkFields<WidgetBookmark>;

/** What a library item's `widgetPreferences` text parses to. */
export interface StoredPreferences {
  type?: string | null;
  bookmarks?: readonly StoredBookmark[];
  defaultBookmark?: StoredBookmark;
  bookmarkForLastLocation?: StoredBookmark;
  /** Read when present, but never written. */
  filters?: Filters;
}

const BOOKMARK_CLASSES = new Map<unknown, typeof WidgetBookmark>([
  [ViewType.ROVEN, RovenWidgetBookmark],
  [ViewType.DORVAN, DorvanWidgetBookmark],
  [ViewType.STRAVEL, StravelWidgetBookmark],
]);

/** The saved view state of one document. */
export class WidgetPreferences {
  filters = new Filters();
  /** In order of creation. The bookmark screens edit this list in place. */
  bookmarks: WidgetBookmark[] = [];
  defaultBookmark?: RovenWidgetBookmark;
  /** No view sets it, and it is never read back: a document always opens at its start. */
  bookmarkForLastLocation?: WidgetBookmark;

  constructor(
    public type: string | null | undefined,
    parsed?: StoredPreferences | null,
  ) {
    if (!parsed) return;
    if (parsed.filters) setProperties(this.filters, structuredClone(parsed.filters));
    const Bookmark = BOOKMARK_CLASSES.get(parsed.type);
    if (Bookmark)
      this.bookmarks = Object.values(parsed.bookmarks ?? []).map((stored) => new Bookmark('', null, stored));
    if (parsed.type === ViewType.ROVEN)
      this.defaultBookmark = new RovenWidgetBookmark('', null, parsed.defaultBookmark);
  }

  addBookmark(bookmark: WidgetBookmark): void {
    this.bookmarks.push(bookmark);
  }

  /** The object whose JSON text is stored. */
  toJson(): StoredPreferences {
    const { bookmarks, bookmarkForLastLocation, defaultBookmark, type } = this;
    return { bookmarks, bookmarkForLastLocation, defaultBookmark, type };
  }
}
