// A grid document of a million rows, for the engine alone and for the whole app.
import { modelOf } from 'engine/format/pack';
import type { Table } from 'engine/table/table';
import { TableBuilder } from 'engine/table/table-builder';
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
export function generate(rowCount: number): Table {
  const chance = new Chance(1);
  const table = new TableBuilder(model.fields.stored);
  for (let row = 0; row < rowCount; row++) {
    const leaf = row < LEAVES ? row : Math.floor(chance.between(0, LEAVES));
    table.column('region').append(`Region ${Math.floor(leaf / 500)}`);
    table.column('store').append(`Store ${Math.floor(leaf / 25)}`);
    table.column('product').append(`Product ${leaf}`);
    for (const id of MEASURES) table.column(id).append(Math.round(chance.between(0, 100_000)) / 100);
  }
  return table.build();
}
