// A grid of three million flights: texts with busy and quiet members, days in order, and whole numbers.
import { modelOf } from 'engine/format/pack';
import type { Table } from 'engine/table/table';
import { TableBuilder } from 'engine/table/table-builder';
import { Chance } from '../samples/business/chance';

/**
 * Describes the flights' document and fills its table, row by row, with values that follow simple
 * formulas. Airports and delays are skewed random draws, dates rise with the row number, and the
 * distance follows from the two airports. Every pass appends one value to each of five columns,
 * which keeps them equally long.
 */
export const FLIGHTS = 3_000_000;
const AIRPORTS = 230;
const DAYS = 180;
/**
 * In seconds, as are the dates of the rows, while `Date.UTC` answers milliseconds.
 */
const FIRST_DAY = Date.UTC(2025, 0, 1) / 1000;
const SECONDS_PER_DAY = 86_400;
/** The higher, the busier the first airports. */
const SKEW = 2.5;

export const COLUMNS = ['flights', 'delay', 'longestDelay', 'distance', 'daily'];

export const model = modelOf({
  title: 'Flights',
  viewType: 'STRAVEL',
  fields: [
    { id: 'origin', name: 'From' },
    { id: 'destination', name: 'To' },
    { id: 'date', name: 'Date', dataType: 'DATE' },
    { id: 'delay', name: 'Delay', dataType: 'NUMBER', aggregation: 'average' },
    { id: 'distance', name: 'Distance', dataType: 'NUMBER' },
    { id: 'flights', name: 'Flights', of: 'distance', aggregation: 'count' },
    { id: 'longestDelay', name: 'Longest Delay', of: 'delay', aggregation: 'maximum' },
  ],
  hierarchy: ['origin', 'destination'],
  dataObjects: [{ id: 'daily', type: 'CHART', chartType: 'LINE_CHART', dimensions: ['date'], measures: ['distance'] }],
  columns: COLUMNS,
});

export function generateFlights(): Table {
  const chance = new Chance(3);
  // The power pulls draws towards zero: 0.5 becomes about 0.177 and gives airport 40, where an
  // even spread would give 115.
  const airport = () => Math.floor(AIRPORTS * chance.next() ** SKEW);
  const table = new TableBuilder(model.fields.stored);
  for (let flight = 0; flight < FLIGHTS; flight++) {
    const origin = airport();
    const destination = airport();
    table.column('origin').append(`Airport ${origin}`);
    table.column('destination').append(`Airport ${destination}`);
    // Spreads the rows evenly over the days: flights 0 to 16,666 are on the first day, and 16,667
    // begins the second.
    table.column('date').append(FIRST_DAY + Math.floor((flight * DAYS) / FLIGHTS) * SECONDS_PER_DAY);
    // Long delays are rare: a draw of 0.5 is 11 early, and 0.9 is 299 late.
    table.column('delay').append(Math.round(600 * chance.next() ** 6) - 20);
    // The same pair always has the same distance, from 100 to 2699, but the way back may differ: 1
    // to 0 is 219, and 0 to 1 is 829.
    table.column('distance').append(100 + ((origin * 7919 + destination * 104_729) % 2600));
  }
  return table.build();
}
