import { clamp } from 'es-toolkit';
import type { CollectionView } from 'qv/ui/collection-view';

const NEIGHBOUR_PEEK = 16;

/** Scrolls a list to each row that the keyboard reaches, and far enough for its neighbour to be made. */
export function revealFocusedRows(list: CollectionView): void {
  const reveal = (control: Element) => {
    const row = (control.closest('.table-cell') ?? control).getBoundingClientRect();
    const view = list.el.getBoundingClientRect();
    const above = Math.min(0, row.top - NEIGHBOUR_PEEK - view.top);
    const below = Math.max(0, row.bottom + NEIGHBOUR_PEEK - view.bottom);
    const end = Math.max(0, list.contentHeight - view.height);
    list.verticalScrollPosition = clamp(list.verticalScrollPosition + above + below, 0, end);
  };
  list.$el.on('focusin', ({ target }) => {
    // The browser's own scrolling to the focus comes first.
    if (target.matches(':focus-visible')) requestAnimationFrame(() => target.isConnected && reveal(target));
  });
}
