// What keeps any file, whoever made it, from stalling a device. docs/document-format.md states these limits.
import type { Field } from 'engine/model/fields';
import type { Model } from 'engine/model/model';
import { isText, type Table } from 'engine/table/table';

// At each of the first four, a document opens in 4 to 7 seconds on a busy machine.

/** While a table is opened, it takes up to three times as much memory. */
export const MAX_TABLE_MEGABYTES = 256;
export const MAX_ROWS = 20_000_000;
/** Record batches and dictionaries. Their headers take time even when they are empty. */
export const MAX_BATCHES = 100_000;
/** Lists, records and their entries in document.json. Parsing these is slow, and as brackets they compress to nothing. */
export const MAX_DESCRIPTION_VALUES = 1_000_000;
/** The different texts of all columns together. */
export const MAX_MEMBERS = 2_000_000;
/** Rows times fields and data objects, since each of these may take a pass over the rows. */
const MAX_ROWS_PASSED = 500_000_000;
/** As long as a spreadsheet's cells, and so as the notes that come from them. */
const MAX_TEXT_LENGTH = 32_767;
/** The members of all levels, each counted once below each parent. */
export const MAX_NODES = 500_000;
/** The most values in a chart or list of a block. */
const MAX_BLOCK_VALUES = 50_000;
/** The most values in a chart of a column, which has many rows on screen. */
const MAX_COLUMN_VALUES = 10_000;
const MAX_VALUES_TOGETHER = 500_000;
/** The most values of an indicator: members times periods. */
const MAX_BOARD_VALUES = 500_000;
/** The most members of a level, in the views that show one member at a time. */
const MAX_FILTER_MEMBERS = 50_000;
const FILTERED_VIEWS = ['ROVEN', 'KIRVO'];

/** Fails when there are more than `most` of something. */
export function checkCount(things: string, count: number, most: number): void {
  if (count <= most) return;
  const written = (number: number) => number.toLocaleString('en');
  throw new Error(`${written(count)} ${things} are too many for a device; the most is ${written(most)}`);
}

/** Checks the texts, and how many values each chart and indicator can have at one node. */
export function checkSizes({ fields, levels, dataObjects, columns, board, description }: Model, table: Table): void {
  const membersOf = (field: Field) => table.dimensionOf(field).members;
  const passes = fields.all.length + dataObjects.size;
  checkCount('rows times fields and data objects', table.rowCount * passes, MAX_ROWS_PASSED);
  for (const field of fields.stored.filter(({ definition }) => isText(definition.dataType))) {
    const longest = membersOf(field).reduce<number>((most, member) => Math.max(most, String(member).length), 0);
    checkCount(`characters in a text of "${field.id}"`, longest, MAX_TEXT_LENGTH);
  }
  if (FILTERED_VIEWS.includes(description.viewType)) {
    for (const level of levels)
      checkCount(`members of "${level.id}" to filter by`, membersOf(level).length, MAX_FILTER_MEMBERS);
  }
  let together = 0;
  for (const { id, dimensions, measures } of dataObjects.values()) {
    if (dimensions.length === 0) continue;
    const count = dimensions.reduce((product, field) => product * membersOf(field).length, measures.length);
    const isColumn = columns.some((column) => column.id === id);
    checkCount(`values in "${id}"`, count, isColumn ? MAX_COLUMN_VALUES : MAX_BLOCK_VALUES);
    together += count;
  }
  checkCount('values in all charts and lists together', together, MAX_VALUES_TOGETHER);
  if (board) {
    const count = membersOf(board.members).length * membersOf(board.periods).length;
    checkCount('values on a board', count, MAX_BOARD_VALUES);
  }
}
