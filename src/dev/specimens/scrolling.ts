/*
 * Shows DOM scroll views: two lists linked in the vertical direction, and a pager that snaps. Both
 * kinds go through `scrollView`, which wraps ready-made children in a content of a given size, so
 * the callers work out that size from their rows or pages.
 */
import { section } from 'dev/specimen';
import { $ } from 'platform/page';
import { ScrollView } from 'qv/ui/scroll-view';
import { View2 } from 'qv/ui/view2';

const HEIGHT = 220;
const ROW_HEIGHT = 44;
const ROWS = 60;
const PAGES = ['Revenue', 'Margin', 'Orders', 'Returns'];

function scrollView(parent: HTMLElement, $children: JQuery[], width: number | string, height: number): ScrollView {
  const content = new View2({ width, height });
  // Wrapping serves both uses: rows of full width fall one below the other, while pages stay side
  // by side because the content is as wide as all of them together.
  content.$el.css({ display: 'flex', flexWrap: 'wrap' }).append($children);
  const view = new ScrollView({ scrollStyle: 'ELASTIC', height: HEIGHT, autoSizeContent: false, content });
  view.$el.css('flex', 1).appendTo(parent);
  return view;
}

function list(parent: HTMLElement, label: (row: number) => string): ScrollView {
  const style = {
    width: '100%',
    height: ROW_HEIGHT,
    lineHeight: `${ROW_HEIGHT}px`,
    borderBottom: '1px solid var(--color-divider)',
  };
  const $rows = Array.from({ length: ROWS }, (_, row) => $('<div>').text(label(row)).css(style));
  for (const $row of $rows) $row.on('tap', () => void $row.css('color', 'var(--color-accent-text)'));
  return scrollView(parent, $rows, '100%', ROWS * ROW_HEIGHT);
}

function pager(parent: HTMLElement): void {
  // Measured once, so the parent must be laid out by now. At a width of 360, the four pages need a
  // content of 1440.
  const width = $(parent).width() ?? 0;
  const style = { display: 'grid', placeItems: 'center', width, fontSize: 'var(--font-size-heading)' };
  const $pages = PAGES.map((title, page) =>
    $('<div>')
      .text(title)
      .css({ ...style, background: `var(${page % 2 ? '--color-fill' : '--color-accent-soft'})` }),
  );
  scrollView(parent, $pages, width * PAGES.length, HEIGHT).snappingEnabled = true;
}

/** Two linked lists whose rows answer taps, and a pager. */
export function show(holder: HTMLElement): void {
  const lists = section(holder, 'Linked lists');
  const pages = section(holder, 'Pager');
  $(lists).css({ display: 'flex', gap: 'var(--space-4)' });
  const names = list(lists, (row) => `Store ${row + 1}`);
  // Both lists have the same number and height of rows, so linked offsets keep each store beside
  // its figure. The figures are computed and repeatable: row 0 gives 3 * 7919 = 23757, which
  // leaves 3811.
  names.link(
    list(lists, (row) => (((row + 3) * 7919) % 9973).toLocaleString()),
    ScrollView.DIRECTION_VERTICAL,
  );
  pager(pages);
}
