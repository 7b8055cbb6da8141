// The page's half of the collection benchmark.
import { range } from 'es-toolkit';
import { setProperties } from 'platform/set-properties';
import { Tree } from 'qv/collections/tree';
import { Renderer } from 'qv/display/renderer';
import { VerticalCollectionLayout } from 'qv/ui/layouts/vertical-collection-layout';
import { PixiCollectionView } from 'qv/ui/pixi-collection-view';
import { PixiLabel } from 'qv/ui/pixi-label';
import { TableView2 } from 'qv/ui/table-view2';

export type Family = 'page' | 'scene';

const SIZE = { width: 400, height: 660 };

/**
 * Heights repeat as 36, 44, 52, so row 4 is 44 high. Both families use this function, which gives
 * them the same rows to scroll through.
 */
const heightOf = (row: number): number => 36 + (row % 3) * 8;
const rowsOf = (count: number) => range(count).map((row) => ({ label: `Row ${row}` }));
const nextFrame = () => new Promise(requestAnimationFrame);

function mountTable(count: number): TableView2 {
  const table = new TableView2({ contentTagName: 'ul', scrollStyle: 'ELASTIC', ...SIZE });
  table.rowHeightFunction = (_section, row) => heightOf(row);
  table.collection = setProperties(new Tree(), { source: { children: [{ children: rowsOf(count) }] } });
  document.body.replaceChildren(table.el);
  return table;
}

/**
 * The layout and the view refer to each other, so the view is made first, then the layout, and the
 * collection is set once both are joined.
 */
function mountScene(count: number): PixiCollectionView {
  const renderer = new Renderer(SIZE.width, SIZE.height);
  const view = new PixiCollectionView({ renderer, dataRenderer: { newInstance: () => new PixiLabel({ renderer }) } });
  const layout = setProperties(new VerticalCollectionLayout(), { collectionView: view });
  layout.rowHeightFunction = (_collection, row) => heightOf(row);
  Object.assign(view, SIZE, { transition: false, layoutHandler: layout, unwrapFunction: Object });
  view.collection = setProperties(new Tree(), { source: { children: rowsOf(count) } });
  renderer.addChild(view.displayObject);
  document.body.replaceChildren(renderer.view);
  return view;
}

/**
 * Set by mount, which has to finish before either of the scrolling functions is called.
 */
let view: TableView2 | PixiCollectionView;

/** Shows a list of unequal rows in the page's top left corner. */
export async function mount(family: Family, count: number): Promise<void> {
  view = family === 'page' ? mountTable(count) : mountScene(count);
  // Goes on for as long as the height is zero, since the middle cannot be worked out before the
  // list has one.
  while (!view.contentHeight) await nextFrame();
}

export async function scrollToMiddle(): Promise<void> {
  view.verticalScrollPosition = Math.round(view.contentHeight / 2);
  for (let frame = 0; frame < 10; frame++) await nextFrame();
}

/** Waits for the list to come to rest, and answers in how many frames it moved. */
export async function framesUntilRest(): Promise<number> {
  let moving = 0;
  // Rest means five still frames in a row after the first movement. Still frames before that do
  // not count, so the call may come before the list starts, but it never answers if nothing moves.
  // Three moving frames, two still, one moving and five still give 4.
  for (let still = 0; still < 5; ) {
    const before = view.verticalScrollPosition;
    await nextFrame();
    if (view.verticalScrollPosition !== before) [moving, still] = [moving + 1, 0];
    else if (moving > 0) still++;
  }
  return moving;
}
