import { pick } from 'es-toolkit';
import type { ReportId } from 'platform/engine-protocol/actions';
import type { ViewState } from 'platform/engine-protocol/state';
import { UidUtil } from 'qv/utils/uid-util';

/** A bookmark's fields, or some of them: what a view hands over, and what stored JSON parses to. */
export type BookmarkFields<Bookmark> = Partial<Bookmark>;

/** What the user has chosen in each block of a dashboard, by the block's id. It is plain data. */
export type BlockStates = Record<string, object | null | undefined>;

/** Where a dashboard stood. */
export interface RovenDetails {
  blockStates?: BlockStates | null;
  selectedBlockIndex?: number | null;
  scrollObjectId?: string | null;
}

/** A named snapshot of a document's view. Each view's subclass adds what it needs to find its place again. */
export class WidgetBookmark {
  /** The engine's report id at the time, which means nothing in a later session. */
  declare reportUUID?: ReportId | string | null;
  declare uid?: string;
  declare name?: string;
  declare details?: string;
  declare orientation?: string;
  declare dataState?: ViewState;

  /** Makes a new bookmark from a report id and a state, or rebuilds the one that `parsed` stores. */
  constructor(
    reportUUID?: ReportId | string | null,
    state?: BookmarkFields<WidgetBookmark> | null,
    parsed?: BookmarkFields<WidgetBookmark> | null,
  ) {
    if (parsed) {
      Object.assign(this, pick(parsed, ['reportUUID', 'uid', 'name', 'details', 'orientation', 'dataState']));
    } else {
      Object.assign(this, { reportUUID, uid: UidUtil.generateUID() });
      if (state) Object.assign(this, pick(state, ['name', 'orientation', 'dataState']));
    }
  }
}
