/*
 * Checks which part of a table lies at a vertical position, and the offset from that position back
 * to the part's start.
 */
import { TableGeometry } from 'qv/ui/tableViewClasses/table-geometry';
import { expect, test } from 'vitest';

const SOURCE = { getNumberOfSections: () => 2, getNumberOfCellsForSection: () => 3 };
const HEIGHTS = { rowHeight: 44, sectionHeaderHeight: 32, sectionFooterHeight: 0 };

// Section 0 is 32 + 3 * 44 = 164 px high, so 180 lies in header 1 with the offset 164 - 180 = -16.
// With gaps of 10, the first cell starts at 10 + 32 + 10 = 52.
test.each([
  { gap: 0, y: 0, found: ['sectionHeader', 0, -1, 0] },
  { gap: 0, y: 40, found: ['cell', 0, 0, -8] },
  { gap: 0, y: 180, found: ['sectionHeader', 1, -1, -16] },
  { gap: 0, y: 300, found: ['cell', 1, 2, -16] },
  { gap: 0, y: 330, found: ['footer', -1, -1, -2] },
  { gap: 10, y: 5, found: ['header', -1, -1, -5] },
  { gap: 10, y: 52, found: ['cell', 0, 0, 0] },
])('with gaps of $gap, $y lies in $found', ({ gap, y, found }) => {
  // The second run has a wrong fixed height of 1, so the function must take precedence.
  for (const heights of [HEIGHTS, { ...HEIGHTS, rowHeight: 1, rowHeightFunction: () => 44 }]) {
    const { type, sectionIndex, cellIndex, offset } = new TableGeometry(SOURCE, heights, gap, 0).partAt(y);
    expect([type, sectionIndex, cellIndex, offset]).toEqual(found);
  }
});
