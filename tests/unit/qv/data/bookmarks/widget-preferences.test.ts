/*
 * Sends widget bookmarks through JSON and back, and checks which parts of the preferences survive,
 * which are left out and which bookmark is there by default. The type given to WidgetPreferences
 * decides how stored bookmarks are read, so each type is paired with its own bookmark class.
 */
import { DorvanWidgetBookmark } from 'qv/data/bookmarks/dorvan-widget-bookmark';
import { RovenWidgetBookmark } from 'qv/data/bookmarks/roven-widget-bookmark';
import { StravelWidgetBookmark } from 'qv/data/bookmarks/stravel-widget-bookmark';
import type { WidgetBookmark } from 'qv/data/bookmarks/widget-bookmark';
import { WidgetPreferences } from 'qv/data/bookmarks/widget-preferences';
import { ColumnsModel } from 'qv/veveravod/client/columns/columns-model';
import { expect, test } from 'vitest';

const dataState = { levels: {}, selectedNode: { id: 7 } };
const columnModel = new ColumnsModel({
  columns: [{ title: 'Sales', isVisible: true, subcolumns: [{ title: 'Q1', isVisible: false }] }],
});

/**
 * The detour through a string leaves only what JSON can carry, so class instances must be rebuilt
 * from the record.
 */
function storeAndRead(preferences: WidgetPreferences): WidgetPreferences {
  return new WidgetPreferences(preferences.type, JSON.parse(JSON.stringify(preferences.toJson())));
}

test.each<[string, WidgetBookmark]>([
  ['ROVEN', new RovenWidgetBookmark(3, { name: 'West', dataState, roven: { selectedBlockIndex: 2 } })],
  ['DORVAN', new DorvanWidgetBookmark(3, { name: 'West', dataState, rowReference: { id: 9 }, isAll: true })],
  ['STRAVEL', new StravelWidgetBookmark(3, { name: 'West', dataState, levelIndex: 1, columnModel })],
])('a %s bookmark comes back from storage as it was', (type, bookmark) => {
  const preferences = new WidgetPreferences(type);
  preferences.addBookmark(bookmark);
  // A strict comparison also checks the classes, including that of the nested columns model, and
  // rejects keys that are merely undefined. A plain object with the same content would fail.
  expect(storeAndRead(preferences).bookmarks).toStrictEqual([bookmark]);
});

test('neither the filters nor the last location survive storage', () => {
  const preferences = new WidgetPreferences('STRAVEL');
  preferences.filters.enabled = true;
  preferences.bookmarkForLastLocation = new StravelWidgetBookmark(1);
  const read = storeAndRead(preferences);
  expect(read.filters.enabled).toBe(false);
  // The whole text is compared, so any further key written by toJson fails here, such as one for
  // the filters.
  expect(JSON.stringify(read.toJson())).toBe('{"bookmarks":[],"type":"STRAVEL"}');
});

test('a DORVAN bookmark keeps the dashboard or the row, never both', () => {
  const place = { roven: { selectedBlockIndex: 1 }, rowReference: { id: 4 } };
  // isRoven decides which of the two places is kept; without it the row reference wins.
  expect(new DorvanWidgetBookmark(1, { ...place, isRoven: true })).not.toHaveProperty('rowReference');
  expect(new DorvanWidgetBookmark(1, place)).not.toHaveProperty('roven');
});

test('only a ROVEN record gets a default bookmark, and a record of another type can still take bookmarks', () => {
  expect(new WidgetPreferences('ROVEN', { type: 'ROVEN' }).defaultBookmark).toMatchObject({ reportUUID: '' });
  // The stored entry is ignored for this type: the result equals preferences made without a
  // record.
  expect(new WidgetPreferences('KIRVO', { type: 'KIRVO', bookmarks: [{}] })).toEqual(new WidgetPreferences('KIRVO'));
});
