/*
 * Holds a DORVAN view's place, taken either from live state or from stored JSON. The base
 * constructor fills the shared fields first, then this one copies its own from the same source,
 * `parsed` before `state`.
 */
import { pick } from 'es-toolkit';
import type { NodeReference } from 'platform/engine-protocol/data';
import { type BookmarkFields, type RovenDetails, WidgetBookmark } from 'qv/data/bookmarks/widget-bookmark';

type Fields = BookmarkFields<DorvanWidgetBookmark> | null;

/** A place in a DORVAN document: a list and its first visible row, or an item's dashboard. */
export class DorvanWidgetBookmark extends WidgetBookmark {
  declare nodeReference?: NodeReference | null;
  declare isRoven?: boolean;
  declare roven?: RovenDetails | null;
  declare rowReference?: NodeReference | null;
  declare isSummary?: boolean;
  declare isAll?: boolean;
  declare swipeID?: string | null;

  constructor(reportUUID?: WidgetBookmark['reportUUID'], state?: Fields, parsed?: Fields) {
    super(reportUUID, state, parsed);
    const fields = parsed ?? state ?? {};
    // Keeps one kind of place: with `isRoven` true a `rowReference` in the source is dropped,
    // otherwise `roven` is.
    const place = fields.isRoven ? 'roven' : 'rowReference';
    Object.assign(this, pick(fields, ['nodeReference', 'isRoven', place, 'isSummary', 'isAll', 'swipeID']));
  }
}
