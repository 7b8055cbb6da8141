/*
 * Demonstrates the collection layouts on two kinds of view. The first card draws 5,000 labels on a
 * canvas and swaps the layout from buttons; the second shows DOM tiles in pages and switches to an
 * expanded layout on a tap. In both, the view keeps its collection and only `layoutHandler` is
 * replaced. Layouts refer back to their view, so each is created for one view and tied to it
 * before use.
 */
import 'css/button.css';
import { section, tokenColor } from 'dev/specimen';
import { range } from 'es-toolkit';
import { $ } from 'platform/page';
import { setProperties } from 'platform/set-properties';
import { Tree } from 'qv/collections/tree';
import { Alignment } from 'qv/layout/alignment';
import { CollectionView } from 'qv/ui/collection-view';
import type { CollectionLayout } from 'qv/ui/layouts/collection-layout';
import { ExpandedLayout } from 'qv/ui/layouts/expanded-layout';
import { FlowLayout } from 'qv/ui/layouts/flow-layout';
import { GridCollectionLayout } from 'qv/ui/layouts/grid-collection-layout';
import { HorizontalLayout } from 'qv/ui/layouts/horizontal-layout';
import type { LayoutHandler, LayoutHost } from 'qv/ui/layouts/layout-handler';
import { PagedFlowLayout } from 'qv/ui/layouts/paged-flow-layout';
import { VerticalCollectionLayout } from 'qv/ui/layouts/vertical-collection-layout';
import { PixiCollectionView } from 'qv/ui/pixi-collection-view';
import { PixiLabel } from 'qv/ui/pixi-label';
import { PixiView } from 'qv/ui/pixi-view';
import { View2 } from 'qv/ui/view2';
import type { IndexPath } from 'qv/utils/path-util';

const HEIGHT = 260;
const GAP = 8;

/**
 * The end of `range` is excluded, hence the plus one: `numbers(3)` holds 1, 2 and 3.
 */
function numbers(count: number): Tree<number> {
  const tree = new Tree<number>();
  tree.source = { children: range(1, count + 1) };
  return tree;
}

/**
 * Returns the same layout it was given. `Object.assign` works from left to right, so the view is
 * in place before the settings are applied, and a setter among them can rely on it.
 */
function following<Layout extends CollectionLayout>(
  view: LayoutHost,
  layout: Layout,
  settings: Partial<Layout>,
): Layout {
  return Object.assign(layout, { collectionView: view }, settings);
}

/**
 * Item 0 spans two columns of the top row, item 1 fills the third column over both rows, and items
 * 2 and 3 take the two cells left at the bottom. That makes 2 + 2 + 1 + 1 = 6 cells, exactly 3 by
 * 2. Only these four items are given a place. The cell size is taken from the view when this runs,
 * so the view needs its size by then.
 */
function spanningGrid(view: LayoutHost): GridCollectionLayout {
  const grid = new GridCollectionLayout();
  grid.addItem([0], 0, 0, 2);
  grid.addItem([1], 2, 0, 1, 2);
  grid.addItem([2], 0, 1);
  grid.addItem([3], 1, 1);
  const cell = { columnWidth: view.pixelWidth / 3, rowHeight: view.pixelHeight / 2 };
  return Object.assign(grid, cell, { columns: 3, rows: 2, horizontalGap: GAP, verticalGap: GAP });
}

const LAYOUTS: Record<string, (view: LayoutHost) => LayoutHandler> = {
  Column: (view) =>
    following(view, new VerticalCollectionLayout(), {
      verticalGap: GAP,
      // Heights cycle through 36, 56 and 76, so the column has to cope with rows of unequal
      // height.
      rowHeightFunction: (_, index) => 36 + (index % 3) * 20,
    }),
  Row: (view) => following(view, new HorizontalLayout(), { itemWidth: 120, horizontalGap: GAP }),
  Flow: (view) => following(view, new FlowLayout(), { numColsPerPage: 2, numRowsPerPage: 3 }),
  Grid: spanningGrid,
};

function showScene(card: HTMLElement): void {
  const canvas = new PixiView();
  canvas.standalone = true;
  // Takes 16 pixels off each side of the card's inner width. The card must already be in the page,
  // as `clientWidth` is 0 for a detached element.
  Object.assign(canvas, { width: card.clientWidth - 2 * 16, height: HEIGHT });
  const { renderer } = canvas;
  // Makes one label for the collection view. A canvas cannot resolve CSS variables, so the colours
  // are read as numbers, and a label keeps those that applied when it was made.
  const newInstance = () => {
    const label = setProperties(new PixiLabel({ renderer }), { hAlign: Alignment.CENTER, vAlign: Alignment.MIDDLE });
    label.backgroundColor = tokenColor('--color-accent-soft');
    label.fontStyle.color = tokenColor('--color-text');
    return label;
  };
  const view = setProperties(new PixiCollectionView({ renderer, dataRenderer: { newInstance } }), {
    width: '100%',
    height: '100%',
  });
  canvas.addChild(view);
  // Turns an item into the properties of its label: 7 becomes `{ label: '7' }`. This and the
  // layout are set before the collection, so both are ready when the items arrive.
  view.unwrapFunction = (value) => ({ label: String(value) });
  view.layoutHandler = LAYOUTS.Column(view);
  view.collection = numbers(5000);

  // Each tap builds a new layout, so the grid works out its cells from the view's size at that
  // time.
  const buttons = Object.entries(LAYOUTS).map(([name, create]) =>
    $('<button type="button" class="qv-button">')
      .text(name)
      .on('tap', () => Object.assign(view, { layoutHandler: create(view) })),
  );
  $(card).append(buttons, canvas.$el ?? []);
}

function showBoard(card: HTMLElement): void {
  const board = new CollectionView({ scrollStyle: 'ELASTIC', pagingEnabled: true, width: '100%', height: HEIGHT });
  const pages = following(board, new PagedFlowLayout(), { itemWidth: 140, itemHeight: 64 });
  // Switches between the one `pages` instance and a new expanded layout. The comparison is by
  // identity, so `pages` must be reused and not created again. From the path `[7]` the selected
  // index is 7; without a path the expanded layout opens with no index.
  const toggle = ([selectedIndex]: IndexPath = []) => {
    const isExpanded = board.layoutHandler !== pages;
    board.layoutHandler = isExpanded
      ? pages
      : following(board, new ExpandedLayout(), { selectedIndex, primaryLayout: pages });
  };
  board.dataRenderer = {
    newInstance() {
      // The handler reads `tile.path` when the tap comes, not when the tile is made, so a path
      // assigned or changed later is the one that counts.
      const tile: View2 & { path?: IndexPath } = new View2({
        className: 'dev-tile',
        events: { tap: () => toggle(tile.path) },
      });
      return tile;
    },
  };
  board.applyFunction = (tile: View2, _path, value: number) => tile.$el.text(value);
  board.layoutHandler = pages;
  board.collection = numbers(40);
  card.append(board.el);
}

export function show(holder: HTMLElement): void {
  showScene(section(holder, 'The scene graph: 5,000 items'));
  showBoard(section(holder, 'Pages of tiles: tap one to expand it'));
}
