// Journeys work out the figures that they expect from the samples' rows, without the engine.
import { sumBy } from 'es-toolkit';

const money = (maximumFractionDigits: number) => (amount: number) =>
  amount.toLocaleString('en-US', { style: 'currency', currency: 'USD', maximumFractionDigits });

/** As the samples write money: "-$1,234". */
export const dollars = money(0);
export const dollarsAndCents = money(2);

/** The sum of a column over the rows that have all the given values. */
export function sumWhere<Row extends object>(
  rows: readonly Row[],
  column: keyof Row,
  where: Partial<Row> = {},
): number {
  const matching = rows.filter((row) => Object.entries(where).every(([key, value]) => row[key as keyof Row] === value));
  return sumBy(matching, (row) => Number(row[column]));
}
