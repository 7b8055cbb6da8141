// What the engine would open, but the app could not show as its author meant it.
import { SHOWN_VIEW_TYPES } from 'engine/format/description';
import { fitsSecondaryAxis } from 'engine/model/data-objects';
import type { Model } from 'engine/model/model';
import { checkFormats } from './check-formats';

/**
 * Widened to plain strings, so that `includes` accepts whatever view type a description names.
 */
const VIEW_TYPES: readonly string[] = SHOWN_VIEW_TYPES;
/**
 * Only these must have columns; for other views, `checkColumns` does not run, so their columns go
 * unchecked here.
 */
const VIEWS_WITH_COLUMNS = ['STRAVEL', 'GRAVO', 'DORVAN'];
const MOST_THRESHOLDS = 2;

/** Throws at the first thing in a description that its view would leave blank or get wrong. */
export function checkView(model: Model): void {
  const { title, viewType, board } = model.description;
  // The type is settled first, because the checks below choose their rules by it.
  if (!VIEW_TYPES.includes(viewType)) {
    throw new Error(`the app cannot show a ${viewType} document, only ${VIEW_TYPES.join(', ')}`);
  }
  if (title.trim() === '') throw new Error('"title" is empty');
  if (board && viewType !== 'KIRVO') throw new Error(`"board" is for KIRVO documents, and this one is ${viewType}`);
  checkExpiry(model);
  if (VIEWS_WITH_COLUMNS.includes(viewType)) checkColumns(model);
  if (viewType === 'KIRVO') checkBoard(model);
  checkBlocks(model);
  checkCharts(model);
  checkThresholds(model);
  checkFormats(model);
}

function checkExpiry({ description: { expirationTime, expirationUnit } }: Model): void {
  // OFF ends the check early, so a time left beside it is ignored, even one of 0 or less.
  if (expirationUnit === 'OFF') return;
  // Must come before the two tests below, which take 0 for a missing time: 0 with a unit would be
  // reported as having no "expirationTime".
  if (expirationTime !== undefined && expirationTime <= 0) {
    throw new Error('"expirationTime" must be above 0; leave it out if the document does not expire');
  }
  // From here on, time and unit go together: both or neither.
  if (expirationTime && !expirationUnit) throw new Error('"expirationTime" needs an "expirationUnit"');
  if (expirationUnit && !expirationTime) throw new Error('"expirationUnit" needs an "expirationTime"');
}

function checkColumns({ columns, description }: Model): void {
  if (columns.length === 0) throw new Error(`a ${description.viewType} document needs "columns"`);
  for (const [index, column] of columns.entries()) {
    // `indexOf` finds the first place of the same object. In a list of A, B, A, the last A has
    // index 2 but is found at 0, so it is a repeat.
    if (columns.indexOf(column) < index) throw new Error(`columns: "${column.id}" is listed twice`);
    const { type, chartType } = column.description;
    if (type === 'TEXT') throw new Error(`columns: "${column.id}" is a TEXT, which is only a block`);
    // A HAMBURGER is told by its type, a PIE_COMPARE by its chart type. Any other column gives
    // undefined and passes in every view.
    const unlisted = type === 'HAMBURGER' ? type : chartType === 'PIE_COMPARE' ? chartType : undefined;
    if (description.viewType === 'DORVAN' && unlisted) {
      throw new Error(`columns: "${column.id}" is a ${unlisted}, which the rows of a DORVAN list have no room for`);
    }
  }
}

function checkBoard({ board, levels, dashboard }: Model): void {
  if (levels.length > 1) throw new Error('hierarchy: a KIRVO document has at most one level');
  // Without a board, no item can match an indicator, so the first item of the dashboard is
  // reported.
  const other = dashboard.items.find(({ id }) => !board?.indicators.some((indicator) => indicator.id === id));
  if (other) throw new Error(`dashboard: "${other.id}" is no COMPARE_CHART, as the tiles of a board are`);
  // An indicator that names no comparison method passes.
  const absolute = board?.indicators.find(
    ({ description }) => description.comparison?.comparisonMethod === 'DIFFERENCE',
  );
  if (absolute) throw new Error(`data object "${absolute.id}": a board compares by PERCENT_DIFFERENCE or PERCENT`);
}

function checkBlocks(model: Model): void {
  const { dashboard, summaryDashboards = [], description } = model;
  if (description.viewType === 'ROVEN' && dashboard.items.length === 0) {
    throw new Error('a ROVEN document needs a "dashboard"');
  }
  // A summary dashboard may be absent from its place in the list, and then adds no blocks.
  const blocks = [dashboard, ...summaryDashboards].flatMap((layout) => layout?.items ?? []);
  const misplaced = blocks.find(({ id }) => model.dataObject(id).shape === 'partsAndTarget');
  if (misplaced) throw new Error(`dashboard: "${misplaced.id}" is a PIE_COMPARE, which is only a column`);
}

function checkCharts({ dataObjects }: Model): void {
  // Goes through all data objects of the model, whether or not a column or block shows them.
  for (const { id, shape, description } of dataObjects.values()) {
    const type = description.chartType ?? description.type;
    if (type === 'STEP_CHART') throw new Error(`data object "${id}": the app draws no STEP_CHART; take a LINE_CHART`);
    // Points lie where their values put them, and a total has nothing to rank.
    const hasCategories = shape === 'series' || shape === 'parts';
    if (description.order && !hasCategories) {
      throw new Error(`data object "${id}": "order" ranks categories, and a ${type} has none`);
    }
    const { series = [] } = description;
    // The index is the series' place in the description, by which `fitsSecondaryAxis` looks it up.
    // Series without an affinity of 1 are not asked about.
    if (series.some(({ axisAffinity }, index) => axisAffinity === 1 && !fitsSecondaryAxis(description, index))) {
      throw new Error(`data object "${id}": only series of lines or areas can have "axisAffinity": 1`);
    }
  }
}

/** Values are good, fair or bad, so a border between the first and the last would go unheeded. */
function checkThresholds({ dataObjects }: Model): void {
  for (const { id, description } of dataObjects.values()) {
    // No comparison, or one without borders, counts as 0 and passes; [0, -0.05] has 2 and passes
    // too, while [0, -0.05, -0.1] has 3 and throws.
    const { length } = description.comparison?.thresholdValues ?? [];
    if (length > MOST_THRESHOLDS) throw new Error(`data object "${id}": "thresholdValues" has more than two borders`);
  }
}
