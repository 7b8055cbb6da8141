import { isEqual } from 'es-toolkit';
import type { StoredPreferences } from 'qv/data/bookmarks/widget-preferences';
import { parseJsonBody } from 'qv/utils/json-body';

function bookmarksIn(text: string) {
  const { bookmarks = [] } = parseJsonBody<StoredPreferences>(text) ?? {};
  return new Map(Object.values(bookmarks).map((bookmark) => [bookmark.uid ?? JSON.stringify(bookmark), bookmark]));
}

/**
 * A view's preferences, with what has happened to the stored bookmarks meanwhile. The view began with those of `base`,
 * and only the bookmarks that it has changed since are its own word. All three are JSON texts.
 */
export function mergePreferences(stored: string, base: string, preferences: string): string {
  const [theirs, before, own] = [stored, base, preferences].map(bookmarksIn);
  const bookmarks = [...own].flatMap(([uid, bookmark]) =>
    isEqual(bookmark, before.get(uid)) ? (theirs.get(uid) ?? []) : bookmark,
  );
  for (const [uid, bookmark] of theirs) {
    if (!before.has(uid) && !own.has(uid)) bookmarks.push(bookmark);
  }
  return JSON.stringify({ ...parseJsonBody<StoredPreferences>(preferences), bookmarks });
}
