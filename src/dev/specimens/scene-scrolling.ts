/*
 * Draws two Pixi scroll views, each in its own canvas: a long list of rows and a row of pages.
 * `scrollViewIn` builds the view with an empty content, then `show` sets the content size and
 * places tiles in it at computed positions. Each tile handles its own taps.
 */
import { section, tokenColor } from 'dev/specimen';
import { setProperties } from 'platform/set-properties';
import { Alignment } from 'qv/layout/alignment';
import { PixiLabel } from 'qv/ui/pixi-label';
import { PixiScrollView } from 'qv/ui/pixi-scroll-view';
import { PixiView } from 'qv/ui/pixi-view';

const ROW_HEIGHT = 44;
const ROWS = 60;
const PAGES = 4;
const PAGER_HEIGHT = 140;

/** A scroll view in a canvas of its own, over an empty content. */
function scrollViewIn(holder: HTMLElement, title: string, height: number): [PixiScrollView, PixiView] {
  const card = section(holder, title);
  const view = new PixiScrollView();
  view.standalone = true;
  view.width = '100%';
  view.height = height;
  view.$el?.appendTo(card);
  view.enableHorizontalScrollBar = view.enableVerticalScrollBar = true;
  if (document.body.matches('.qv-theme-dark')) view.scrollViewIndicatorStyle = PixiScrollView.IndicatorStyleWhite;
  // With automatic sizing off, the callers must set the content's size themselves, as `show` does
  // for both views.
  view.autoSizeContent = false;
  // The content takes the scroll view's renderer, and `addTile` passes the same one on to each
  // label.
  const content = new PixiView({ renderer: view.renderer });
  view.content = content;
  return [view, content];
}

/** A tile that changes colour when it is tapped. */
function addTile(content: PixiView, index: number, settings: Partial<PixiLabel>): void {
  const plain = tokenColor(index % 2 ? '--color-surface' : '--color-background');
  const tile = setProperties(new PixiLabel({ renderer: content.renderer }), settings);
  tile.vAlign = Alignment.MIDDLE;
  tile.fontStyle.color = tokenColor('--color-text');
  tile.backgroundColor = plain;
  const toggle = () => {
    tile.backgroundColor = tile.backgroundColor === plain ? tokenColor('--color-accent-soft') : plain;
  };
  // Pixi sends `click` for a mouse and `tap` for touch, so both are needed for the tile to answer
  // either.
  tile.displayObject.on('click', toggle).on('tap', toggle);
  content.addChild(tile);
}

export function show(holder: HTMLElement): void {
  const [list, rows] = scrollViewIn(holder, 'Drag, fling, tap; wheel and keys while hovering', 260);
  rows.width = '100%';
  // 60 rows of 44 make 2640, far more than the 260 of the view, so there is something to scroll.
  list.contentHeight = ROWS * ROW_HEIGHT;
  for (let row = 0; row < ROWS; row++) {
    addTile(rows, row, { label: `Row ${row + 1}`, y: row * ROW_HEIGHT, width: '100%', height: ROW_HEIGHT, indent: 16 });
  }

  const [pager, pages] = scrollViewIn(holder, 'Paging', PAGER_HEIGHT);
  // Read after the view is in its card, because the pages are placed in pixels: at a width of 300
  // the third page starts at 600 and the content is 1200 wide.
  const width = pager.pixelWidth;
  pager.horizontalPagingEnabled = true;
  pager.contentWidth = PAGES * width;
  pager.contentHeight = PAGER_HEIGHT;
  for (let page = 0; page < PAGES; page++) {
    const box = { x: page * width, width, height: PAGER_HEIGHT };
    addTile(pages, page, { label: `Page ${page + 1}`, hAlign: Alignment.CENTER, ...box });
  }
}
