/*
 * Numbers the cells of all pages in one sequence, row by row, and places blocks through a shared
 * set of taken cells.
 */
import type { BlockDescription } from 'engine/format/description';
import type { LayoutItem, RovenRecord } from 'platform/engine-protocol/configuration';

const PAGE_COLUMNS = 3;
const PAGE_ROWS = 2;

/** Gives each block the first place, in reading order, where it fits without crossing the edge of a page. */
export function layOutDashboard(blocks: readonly BlockDescription[]): RovenRecord {
  const taken = new Set<number>();
  let firstFree = 0;
  const items = blocks.map((block): LayoutItem => {
    const { id, rowSpan = 1, colSpan = 1 } = typeof block === 'string' ? { id: block } : block;
    // Gaps that a larger block skipped stay free, so a later, smaller one can still fill them.
    while (taken.has(firstFree)) firstFree++;
    for (let cell = firstFree; ; cell++) {
      const row = Math.floor(cell / PAGE_COLUMNS);
      const col = cell % PAGE_COLUMNS;
      // The search ends only for spans of at most 3 columns and 2 rows.
      if (col + colSpan > PAGE_COLUMNS || (row % PAGE_ROWS) + rowSpan > PAGE_ROWS) continue;
      const cells = coveredCells(cell, rowSpan, colSpan);
      if (cells.some((covered) => taken.has(covered))) continue;
      for (const covered of cells) taken.add(covered);
      // The row counts on across pages: cell 7 gives row 2, column 1, page 2.
      return { id, row, col, rowSpan, colSpan, page: Math.floor(row / PAGE_ROWS) + 1 };
    }
  });
  return { items };
}

function coveredCells(corner: number, rowSpan: number, colSpan: number): number[] {
  // Corner 1 with spans of 2 and 2 covers 1, 2, 4 and 5.
  return Array.from(
    { length: rowSpan * colSpan },
    (_, index) => corner + Math.floor(index / colSpan) * PAGE_COLUMNS + (index % colSpan),
  );
}
