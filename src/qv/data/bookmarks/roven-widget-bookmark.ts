/*
 * Adds a dashboard's filter choice and position to the shared bookmark fields, from stored JSON if
 * given, else from live state.
 */
import { pick } from 'es-toolkit';
import type { NodeReference } from 'platform/engine-protocol/data';
import { type BookmarkFields, type RovenDetails, WidgetBookmark } from 'qv/data/bookmarks/widget-bookmark';

type Fields = BookmarkFields<RovenWidgetBookmark> | null;

/** A place in a ROVEN dashboard. */
export class RovenWidgetBookmark extends WidgetBookmark {
  declare selectedFilterReference?: NodeReference | null;
  declare roven?: RovenDetails | null;

  constructor(reportUUID?: WidgetBookmark['reportUUID'], state?: Fields, parsed?: Fields) {
    super(reportUUID, state, parsed);
    // With neither source, `{}` leaves both unset, while the base still assigns a new uid.
    Object.assign(this, pick(parsed ?? state ?? {}, ['selectedFilterReference', 'roven']));
  }
}
