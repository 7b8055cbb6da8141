// What the engine would open, but the app could not show as its author meant it.
import type { Model } from 'engine/model/model';
import { checkFormats } from './check-formats';

const VIEW_TYPES = ['ROVEN', 'STRAVEL', 'GRAVO', 'KIRVO', 'DORVAN'];
const VIEWS_WITH_COLUMNS = ['STRAVEL', 'GRAVO', 'DORVAN'];

/** Throws at the first thing in a description that its view would leave blank or get wrong. */
export function checkView(model: Model): void {
  const { title, viewType } = model.description;
  if (!VIEW_TYPES.includes(viewType)) {
    throw new Error(`the app cannot show a ${viewType} document, only ${VIEW_TYPES.join(', ')}`);
  }
  if (title.trim() === '') throw new Error('"title" is empty');
  if (VIEWS_WITH_COLUMNS.includes(viewType)) checkColumns(model);
  if (viewType === 'KIRVO') checkBoard(model);
  checkBlocks(model);
  checkFormats(model);
}

function checkColumns({ columns, description }: Model): void {
  if (columns.length === 0) throw new Error(`a ${description.viewType} document needs "columns"`);
  for (const [index, column] of columns.entries()) {
    if (columns.indexOf(column) < index) throw new Error(`columns: "${column.id}" is listed twice`);
    const { type, chartType } = column.description;
    if (type === 'TEXT') throw new Error(`columns: "${column.id}" is a TEXT, which is only a block`);
    const unlisted = type === 'HAMBURGER' ? type : chartType === 'PIE_COMPARE' ? chartType : undefined;
    if (description.viewType === 'DORVAN' && unlisted) {
      throw new Error(`columns: "${column.id}" is a ${unlisted}, which the rows of a DORVAN list have no room for`);
    }
  }
}

function checkBoard({ board, levels }: Model): void {
  if (levels.length > 1) throw new Error('hierarchy: a KIRVO document has at most one level');
  const absolute = board?.indicators.find(
    ({ description }) => description.comparison?.comparisonMethod === 'DIFFERENCE',
  );
  if (absolute) throw new Error(`data object "${absolute.id}": a board compares by PERCENT_DIFFERENCE or PERCENT`);
}

function checkBlocks(model: Model): void {
  const { viewType, dashboard } = model.description;
  const blocks = model.dashboard.items.map(({ id }) => model.dataObject(id));
  if (viewType === 'ROVEN' && blocks.length === 0) throw new Error('a ROVEN document needs a "dashboard"');
  const misplaced = dashboard && blocks.find(({ shape }) => shape === 'partsAndTarget');
  if (misplaced) throw new Error(`dashboard: "${misplaced.id}" is a PIE_COMPARE, which is only a column`);
}
