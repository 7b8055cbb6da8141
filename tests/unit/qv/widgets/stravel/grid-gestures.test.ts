/*
 * Sends made-up tap gestures to a mounted grid and checks what they hit: a link, a figure, the gap
 * beside it or a heading. One helper turns a position relative to the columns and rows into grid
 * coordinates, so a negative height lies in the headers. The form factor is fixed to a tablet
 * before each test, and the grid has to have its data before it is tapped.
 */
import { writeCsv } from 'engine/format/csv';
import { range } from 'es-toolkit';
import { FormFactor } from 'qv/data/device/form-factor';
import { GestureTapEvent } from 'qv/gestures/gesture-tap-event';
import { StravelSizes } from 'qv/widgets/stravel/pixi/stravel-sizes';
import { StravelScrollView } from 'qv/widgets/stravel/stravel-scroll-view';
import type { StravelWidget } from 'qv/widgets/stravel/stravel-widget';
import { type Fixture, GRID_BY_DATE } from 'support/document-fixtures';
import { goToLevel, itemsOf, mountGrid } from 'support/grid';
import { loadStrings } from 'support/strings';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

const ROW = 36;

/** One region of stores that have a link each. */
const LINKED_STORES: Fixture = {
  description: {
    title: 'Stores',
    viewType: 'STRAVEL',
    fields: [
      { id: 'region', name: 'Region' },
      { id: 'store', name: 'Store' },
      { id: 'page', name: 'Page', dataType: 'URL' },
    ],
    hierarchy: ['region', 'store'],
    columns: ['page'],
  },
  csv: writeCsv(range(1, 40).map((n) => ({ region: 'North', store: `S${n}`, page: `https://example.com/${n}` }))),
};

/** Taps at a distance from the start of the columns, and from the top of the first row in view. */
function tap({ grid }: StravelWidget, x: number, y: number, count = 1): void {
  const gesture = new GestureTapEvent({ get_numberOfTapsRequired: () => count, get_numberOfTouchesRequired: () => 1 });
  vi.spyOn(gesture, 'get_x').mockReturnValue(grid.frame.keyWidth + x);
  vi.spyOn(gesture, 'get_y').mockReturnValue(StravelSizes.HEADER_HEIGHT + y);
  grid.scrollView.trigger(StravelScrollView.EVENT_TAP, gesture, count);
}

beforeEach(async () => {
  vi.spyOn(FormFactor, 'getCurrent').mockReturnValue(FormFactor.TABLET);
  await loadStrings();
});
afterEach(() => vi.restoreAllMocks());

test('a tap opens a link, but not one that has scrolled under the headers', async () => {
  // Returning null keeps a real window from opening, and the recorded calls show the addresses.
  const open = vi.spyOn(window, 'open').mockReturnValue(null);
  const widget = await mountGrid(LINKED_STORES);
  await goToLevel(widget, 1);
  // Scrolls by 207 pixels, so that rows lie under the headers. The taps at -54 and -18 fall on the
  // headers and must open nothing; only the one at 54 reaches a row in view.
  widget.grid.jumpTo(0, 5.75 * ROW);
  for (const y of [-1.5 * ROW, -ROW / 2, 1.5 * ROW]) tap(widget, 50, y);
  expect(open.mock.calls.map(([address]) => address)).toEqual(['https://example.com/7']);
});

test('a double tap on a figure shows its column as bars, and one beside it leaves no trace', async () => {
  const widget = await mountGrid(GRID_BY_DATE);
  await expect.poll(() => itemsOf(widget.grid.rows)[0]?.texts).toEqual(['110']);
  const { width } = widget.visibleColumnObjects[0];

  // Half a gap past the column there is no figure. The single tap that follows would show the bars
  // if this double tap had left a state behind.
  tap(widget, width + StravelSizes.COLUMN_GAP / 2, ROW / 2, 2);
  tap(widget, width / 2, ROW / 2);
  expect(widget.stravelNumericColumnsVisible).toBe(false);
  tap(widget, width / 2, ROW / 2, 2);
  expect([widget.stravelNumericColumnsVisible, widget.stravelNumericColumnSelected]).toEqual([true, 'Visitors']);
});

test('a double tap on the heading of a column of numbers shows it as bars', async () => {
  const widget = await mountGrid(GRID_BY_DATE);
  // The heading has to exist before a tap can find it, so its arrival is awaited.
  await expect.poll(() => itemsOf(widget.grid.columnHeaders)).toHaveLength(1);
  tap(widget, 50, -ROW / 2, 2);
  expect(widget.stravelNumericColumnsVisible).toBe(true);
});
