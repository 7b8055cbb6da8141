// A grid document of a million rows, for the engine alone and for the whole app.
import { modelOf } from 'engine/format/pack';
import type { RawColumns } from 'engine/table/table';
import { range } from 'es-toolkit';
import { Chance } from '../samples/business/chance';

export const ROWS = 1_000_000;
export const LEAVES = 10_000;
export const LEVELS = ['region', 'store', 'product'];
export const MEASURES = ['sales', 'cost', 'units', 'returns'];

export const model = modelOf({
  title: 'Benchmark',
  viewType: 'STRAVEL',
  fields: [...LEVELS.map((id) => ({ id, name: id })), ...MEASURES.map((id) => ({ id, name: id, dataType: 'NUMBER' }))],
  hierarchy: LEVELS,
  columns: MEASURES,
});

/** 20 regions of 20 stores of 25 products. After one row for each leaf, rows come in no order. */
export function generate(rowCount: number): RawColumns {
  const chance = new Chance(1);
  const leaves = range(rowCount).map((row) => (row < LEAVES ? row : Math.floor(chance.between(0, LEAVES))));
  const names = (prefix: string, leavesEach: number) => {
    const members = range(LEAVES / leavesEach).map((member) => `${prefix} ${member}`);
    return leaves.map((leaf) => members[Math.floor(leaf / leavesEach)]);
  };
  const columns: RawColumns = new Map([
    ['region', names('Region', 500)],
    ['store', names('Store', 25)],
    ['product', names('Product', 1)],
  ]);
  for (const id of MEASURES)
    columns.set(
      id,
      leaves.map(() => Math.round(chance.between(0, 100_000)) / 100),
    );
  return columns;
}
