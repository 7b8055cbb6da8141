/*
 * Computes item positions for the column, row, flow, grid, expanded and table layouts without
 * rendering any items. A layout gets its settings and a tree of items, and is then asked for its
 * content size, the items within an area, or the bounds of one item. Items are identified by their
 * path in the tree: one index in a flat list, section and row in a table.
 */
import { range } from 'es-toolkit';
import { setProperties } from 'platform/set-properties';
import { ArrayList } from 'qv/collections/array-list';
import { Tree } from 'qv/collections/tree';
import { PropertyChangeEvent } from 'qv/events/property-change-event';
import { Rectangle } from 'qv/geom/rectangle';
import { ColumnLayout } from 'qv/ui/layouts/column-layout';
import { ExpandedLayout } from 'qv/ui/layouts/expanded-layout';
import { FlowLayout } from 'qv/ui/layouts/flow-layout';
import { GridCollectionLayout } from 'qv/ui/layouts/grid-collection-layout';
import { HorizontalLayout } from 'qv/ui/layouts/horizontal-layout';
import type { Area, LayoutHandler } from 'qv/ui/layouts/layout-handler';
import { PagedFlowLayout } from 'qv/ui/layouts/paged-flow-layout';
import { PlainTableViewLayout } from 'qv/ui/layouts/plain-table-view-layout';
import { VerticalCollectionLayout } from 'qv/ui/layouts/vertical-collection-layout';
import { View2 } from 'qv/ui/view2';
import { describe, expect, test, vi } from 'vitest';

const treeOf = (children: unknown[]) => setProperties(new Tree(), { source: { children } });
const items = (count: number) => treeOf(range(count));
/**
 * Builds a two-level tree: sections(3, 2) has rows 0 to 2 under section 0 and rows 0 and 1 under
 * section 1.
 */
const sections = (...counts: number[]) => treeOf(counts.map((count) => ({ children: range(count) })));
const viewOf = (width: number, height: number) => new View2({ width, height });
const inView = (layout: LayoutHandler, area: Partial<Area>) => layout.getItemsInView(new Rectangle(area));
const indices = (layout: LayoutHandler, area: Partial<Area>) => inView(layout, area).map(({ path }) => path[0]);

describe('a column', () => {
  test('of equal rows', () => {
    const layout = setProperties(new VerticalCollectionLayout(), { verticalGap: 10, collection: items(20) });
    // Rows are 100 high by default: 20 × 100 plus 19 gaps of 10. The row after the last has no gap
    // to add.
    expect(layout.contentHeight).toBe(2190);
    // Rows start every 110 pixels, so row 2 covers 220 to 320. Row 5 starts at 550, exactly where
    // the area ends, and is left out.
    expect(indices(layout, { y: 250, height: 300 })).toEqual([2, 3, 4]);
    expect(indices(layout, { y: 2000, height: 900 })).toEqual([18, 19]);
    expect(layout.getBoundsForItem('3')).toMatchObject({ path: [3], y: 330, width: '100%', height: 100 });
    // 105 lies in the gap below row 0 and counts as that row. A point past the last row gives
    // null.
    expect([layout.getItemAtPoint(0, 105)?.path, layout.getItemAtPoint(0, 9000)]).toEqual([[0], null]);
    layout.collection = items(0);
    expect([layout.contentHeight, indices(layout, { height: 300 })]).toEqual([0, []]);
  });

  test('of unequal rows is searched, not walked from the top', () => {
    const rowHeightFunction = vi.fn((_collection: unknown, index: number) => (index % 2 ? 150 : 50));
    const layout = setProperties(new VerticalCollectionLayout(), { rowHeightFunction, collection: items(20_000) });
    expect(layout.contentHeight).toBe(2_000_000);
    // Reading the content height has already called the function. Those calls are cleared so that
    // the limit below covers just the two lookups.
    rowHeightFunction.mockClear();
    // Each pair of rows takes 200 pixels, so row 15,000 starts at 1,500,000. Row 14,999 ends
    // exactly there and is still listed; row 15,002 starts at 1,500,200, within the last 10
    // pixels.
    expect(indices(layout, { y: 1_500_000, height: 210 })).toEqual([14_999, 15_000, 15_001, 15_002]);
    expect(layout.getBoundsForItem(15_001)).toMatchObject({ y: 1_500_050, height: 150 });
    // Walking from the top would take some 15,000 calls for the first lookup alone.
    expect(rowHeightFunction.mock.calls.length).toBeLessThan(120);
  });

  test('follows a list of heights and the number of items', () => {
    const [rowHeights, collection, onChange] = [new ArrayList([10, 20]), items(2), vi.fn()];
    // The listener is attached after the set-up, so the changes caused by the first assignments
    // are not counted.
    const layout = setProperties(new VerticalCollectionLayout(), { rowHeights, collection }).on(
      'layoutChange',
      onChange,
    );
    // Replacing a node leaves the number of items alone, and positions depend on nothing else
    // here, so no layout change is reported.
    collection.setNodeAtPath([0], { data: 'same count' });
    expect(onChange).not.toHaveBeenCalled();
    rowHeights.setItemAt(0, 50);
    expect(layout.getBoundsForItem(1).y).toBe(50);
    collection.removeNodeAtPath([1]);
    expect([layout.contentHeight, onChange.mock.calls.length]).toEqual([50, 2]);
  });
});

describe('a row', () => {
  test('of equal or unequal items', () => {
    const layout = setProperties(new HorizontalLayout(), { horizontalGap: 10, collection: items(10) });
    // Items start every 110 pixels: item 1 covers 110 to 210, which includes 150, and item 3
    // starts at 330, before the area's end at 350.
    expect([layout.contentWidth, indices(layout, { x: 150, width: 200 })]).toEqual([1090, [1, 2, 3]]);
    Object.assign(layout, { horizontalGap: 20, itemSizeFunction: () => 80, collection: items(120) });
    // The cache holds the position of every 50th item: 0, 50 and 100, at 100 pixels each. Item 60
    // is thus ten items on from 5000.
    expect(layout.itemPositionCache).toEqual([0, 5000, 10_000]);
    expect(layout.getBoundsForItem(60)).toMatchObject({ x: 6000, width: 80, height: '100%' });
  });

  test('of grid columns is worked out once per horizontal position', () => {
    const layout = setProperties(new ColumnLayout(), { collection: items(10) });
    const first = inView(layout, { width: 300 });
    // A different y returns the very same array, so callers share it. A new item width has to
    // discard it, after which 300 pixels hold two columns.
    expect(inView(layout, { y: 50, width: 300 })).toBe(first);
    layout.itemWidth = 150;
    expect(inView(layout, { width: 300 })).toHaveLength(2);
  });
});

describe('a flow', () => {
  test('shares the width that is left over', () => {
    const layout = setProperties(new FlowLayout({ width: 320 }), { collection: items(7) });
    // Two tiles of 100 fit into 320, and the remaining 120 become three gaps of 40, so the second
    // column starts at 40 + 100 + 40 = 180. Four rows of 110 plus the top gap of 10 make 450.
    expect([layout.contentHeight, layout.getBoundsForItem(3)]).toMatchObject([450, { x: 180, y: 120 }]);
    expect(layout.getFinalLayoutAttributesForDisappearingCell('3')).toMatchObject({ x: 180, width: 0, opacity: 0 });
  });

  test('keeps a row until its last pixel has left', () => {
    const layout = setProperties(new FlowLayout({ width: 320 }), { collection: items(7) });
    // Row 0 covers 10 to 110, so it still counts at 105 and is gone at 110. The list may reach too
    // far: items 4 and 5 start at 230, below this area's end at 205.
    expect(indices(layout, { y: 105, width: 320, height: 100 })).toEqual([0, 1, 2, 3, 4, 5]);
    expect(indices(layout, { y: 110, width: 320, height: 400 })).toEqual([2, 3, 4, 5, 6]);
  });

  test('sizes its tiles by the screen when asked to', () => {
    const settings = { collectionView: viewOf(768, 1000), numColsPerPage: 2, numRowsPerPage: 3, collection: items(9) };
    // Three gaps of 10 leave (768 - 30) / 2 = 369 for the width, and four leave (1000 - 40) / 3 =
    // 320 for the height. Item 5 is in column 1 of row 2: x is 10 + 369 + 10 and y is 10 + 2 ×
    // 330.
    expect(setProperties(new FlowLayout(), settings).getBoundsForItem(5)).toMatchObject({
      x: 389,
      y: 670,
      width: 369,
      height: 320,
    });
  });

  test('of pages, whose number follows the items and the view', () => {
    const [collectionView, collection, counts] = [viewOf(400, 290), items(12), [] as unknown[]];
    const layout = setProperties(new PagedFlowLayout(), { itemHeight: 90, collectionView, collection });
    layout.on(PropertyChangeEvent.PROPERTY_CHANGE, (_event, { value }) => counts.push(value));
    // A page holds three columns and two rows. The 100 pixels left over make four gaps of 25, so
    // item 7, in the second column of page 1, is at 400 + 25 + 100 + 25 = 550.
    expect([layout.contentWidth, layout.getBoundsForItem(7)]).toMatchObject([800, { x: 550, y: 30 }]);
    expect(indices(layout, { x: 400, width: 400, height: 290 })).toEqual([6, 7, 8, 9, 10, 11]);
    // The area touches the last column of page 0 and the first of page 1. Items 7 and 10, at 550,
    // are listed beyond its end at 500.
    expect(indices(layout, { x: 300, width: 200, height: 290 })).toEqual([2, 5, 6, 7, 9, 10]);
    collection.addNodeAtPath([12], { data: 12 });
    layout.validate();
    collectionView.height = 50;
    layout.validate();
    // Twelve items fill 2 pages of six, and the thirteenth opens a third. At a height of 50 one
    // row remains, though a tile is taller than that, and 13 items in threes need 5 pages.
    expect(counts).toEqual([2, 3, 5]);
  });

  test.each([FlowLayout, PagedFlowLayout])('refuses sizes per item', (Layout) => {
    expect(() => inView(setProperties(new Layout(), { itemSizeFunction: () => 1 }), {})).toThrow('Not supported');
  });
});

test('a grid lists each spanning item once, and a taken cell keeps its first item', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const grid = setProperties(new GridCollectionLayout(), {
    columnWidth: 300,
    rowHeight: 200,
    horizontalGap: 10,
    verticalGap: 10,
  });
  // The arguments after the path are column, row, column span and row span. This item takes
  // columns 1 and 2 of row 0; half a gap is cut from each side, which gives x 305 and width 2 ×
  // 300 - 10.
  grid.addItem([0], 1, 0, 2);
  grid.addItem([1], 0, 0, 1, 2);
  // The upper of its two cells, column 2 of row 0, belongs to item 0 already. The overlap is only
  // warned about, and item 2 gets the lower cell.
  grid.addItem([2], 2, 0, 1, 2);
  expect(warn.mock.calls).toEqual([['overlap other cells']]);
  expect(grid.getBoundsForItem('0')).toMatchObject({ x: 305, y: 5, width: 590, height: 190 });
  // Item 1 fills two cells of this area but appears once, and the order is that of the cells, not
  // of the paths.
  expect(indices(grid, { width: 600, height: 400 })).toEqual([1, 0]);
  expect([grid.getItemAtPoint(650, 50)?.path, grid.getItemAt(650, 250)?.id, grid.getItemAt(350, 250)]).toEqual([
    [0],
    2,
    null,
  ]);
  grid.columns = -1;
  grid.purgeItems();
  expect([grid.columns, grid.numItems(), indices(grid, { width: 600, height: 400 })]).toEqual([0, 0, []]);
});

test('an expanded item covers whatever is asked for, and the others stay where they were', () => {
  const primaryLayout = setProperties(new VerticalCollectionLayout(), { collection: items(5) });
  const layout = setProperties(new ExpandedLayout(), { selectedIndex: 2, primaryLayout });
  const area = { x: 400, y: 0, width: 400, height: 300 };
  // The requested area itself becomes the bounds of item 2, so it is the sole item listed. Item 3
  // keeps its place from the primary layout.
  expect(inView(layout, area)).toMatchObject([{ ...area, path: [2], z: 1000 }]);
  expect(layout.getBoundsForItem('3')?.y).toBe(300);
});

describe('a table', () => {
  const placed = (layout: LayoutHandler, y: number) =>
    inView(layout, { y, height: 300 }).map((item) => `${item.path}@${item.y}`);

  // Headers are 32 high and rows 44. At 50 the header sticks at 50 to 82 and hides row 0,0, which
  // ends at 76. At 150 the next header, at 164, pushes the stuck one up to 164 - 32 = 132.
  test.each([
    { top: 0, shown: ['0@0', '0,0@32', '0,1@76', '0,2@120', '1@164', '1,0@196', '1,1@240'] },
    { top: 50, shown: ['0@50', '0,1@76', '0,2@120', '1@164', '1,0@196', '1,1@240'] },
    { top: 150, shown: ['0@132', '0,2@120', '1@164', '1,0@196', '1,1@240'] },
    { top: 170, shown: ['1@170', '1,0@196', '1,1@240'] },
  ])('at $top has its header stuck or pushed up', ({ top, shown }) => {
    const layout = setProperties(new PlainTableViewLayout(), { collection: sections(3, 2) });
    expect([layout.contentHeight, placed(layout, top)]).toEqual([284, shown]);
  });

  test('without headers, with unequal rows and an empty section', () => {
    const collection = sections(2, 0, 2);
    const rowHeightFunction = (section: number) => 10 + section * 10;
    const layout = setProperties(new PlainTableViewLayout(), { sectionHeaderHeight: 0, rowHeightFunction, collection });
    // Rows are 10 high in section 0 and 30 in section 2, and the empty section takes no space. Row
    // 0,0 ends at 10, where the area begins, and is left out.
    expect(placed(layout, 10)).toEqual(['0,1@10', '2,0@20', '2,1@50']);
    // A point below the content gives the last row here, unlike in a column, where it gives null.
    expect([25, 900].map((y) => layout.getItemAtPoint(0, y).path)).toEqual([
      [2, 0],
      [2, 1],
    ]);
    collection.removeNodeAtPath([2]);
    expect(placed(layout, 0)).toEqual(['0,0@0', '0,1@10']);
  });
});
