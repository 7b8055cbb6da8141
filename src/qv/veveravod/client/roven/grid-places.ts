import type { LayoutItem } from 'platform/engine-protocol/configuration';

/** The cells that a block covers in a grid. */
export type GridPlace = Required<Pick<LayoutItem, 'row' | 'col' | 'rowSpan' | 'colSpan'>>;

/** The place that the document gives a block, under either set of names. */
export function placeOf({ row = 0, rowSpan = 1, col = 0, colSpan = 1, column, columnSpan }: LayoutItem): GridPlace {
  return { row, rowSpan, col: column ?? col, colSpan: columnSpan ?? colSpan };
}

/** One cell per block, in reading order. */
export function placeInOrder(index: number, columns: number): GridPlace {
  return { row: Math.floor(index / columns), col: index % columns, rowSpan: 1, colSpan: 1 };
}

const inWholePages = (ends: number[], perPage: number) => Math.ceil(Math.max(0, ...ends) / perPage) * perPage;

/** How many rows hold all the blocks, in whole pages. */
export function gridRowCount(places: readonly GridPlace[], rowsPerPage = 1): number {
  const bottoms = places.map(({ row, rowSpan }) => row + rowSpan);
  return inWholePages(bottoms, rowsPerPage);
}

/** How many columns hold all the blocks, in whole pages. */
export function gridColumnCount(places: readonly GridPlace[], columnsPerPage: number): number {
  const rightEdges = places.map(({ col, colSpan }) => col + colSpan);
  return inWholePages(rightEdges, columnsPerPage);
}
