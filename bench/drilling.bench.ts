// What the engine is asked when a grid drills down to its leaves, with and without a column of pies.
import { type Contents, modelOf } from 'engine/format/pack';
import { Report } from 'engine/report';
import { TableBuilder } from 'engine/table/table-builder';
import { range } from 'es-toolkit';
import { Chance } from '../samples/business/chance';
import { type Figure, median } from './figure';

/**
 * Times one step of the engine: showing the product level of a report whose regions and stores
 * have been worked out already. One generated table serves two models that differ in a single
 * column, the pie of customers. Each run drills with the pie and then without it, in a new report,
 * and the medians of the two are compared.
 */
export const kind = 'clock';

const RUNS = 15;
const LEAVES = 42_000;
const ROWS_PER_LEAF = 5;
/** Far more than any leaf has rows. */
const CUSTOMERS = 2000;
const SCREENFUL = 20;
const COLUMNS = ['sales', 'toPlan'];

const modelWith = (columns: string[]) =>
  modelOf({
    title: 'Drilling',
    viewType: 'STRAVEL',
    fields: [
      ...['region', 'store', 'product', 'customer'].map((id) => ({ id, name: id })),
      ...['sales', 'plan'].map((id) => ({ id, name: id, dataType: 'NUMBER' })),
    ],
    hierarchy: ['region', 'store', 'product'],
    dataObjects: [
      { id: 'toPlan', type: 'COMPARISON', measures: ['sales', 'plan'] },
      { id: 'customers', type: 'CHART', chartType: 'PIE_CHART', dimensions: ['customer'], measures: ['sales'] },
    ],
    columns,
  });

/**
 * Both models declare the same fields, so a table built from the stored fields of this one fits
 * the other too.
 */
const plain = modelWith(COLUMNS);
const withPie = modelWith([...COLUMNS, 'customers']);

function generate() {
  const chance = new Chance(3);
  const below = (limit: number) => Math.floor(chance.between(0, limit));
  const table = new TableBuilder(plain.fields.stored);
  for (let row = 0; row < LEAVES * ROWS_PER_LEAF; row++) {
    // Every leaf gets exactly five rows, 42,000 apart. As 840 is a multiple of 20, a store never
    // falls into two regions: leaf 861 is in Store 21 and Region 1, and so are all other leaves of
    // that store. That makes 42 stores per region and 50 products per store.
    const leaf = row % LEAVES;
    table.column('region').append(`Region ${leaf % 20}`);
    table.column('store').append(`Store ${leaf % 840}`);
    table.column('product').append(`Product ${leaf}`);
    table.column('customer').append(`Customer ${below(CUSTOMERS)}`);
    for (const id of ['sales', 'plan']) table.column(id).append(below(1000));
  }
  return table.build();
}

/** The milliseconds from the stores, whose ranges are known, to the first products. */
function drill(contents: Contents): number {
  // What happens before the clock starts is preparation: the product level is hidden and the
  // extrema are asked for without it.
  const report = new Report(contents);
  report.hideLevels(['product']);
  report.extrema();
  const start = performance.now();
  report.hideLevels([]);
  report.extrema();
  const columns = contents.model.columns.map(({ id }) => id);
  report.descendants({ range: { location: 0, length: SCREENFUL }, dataObjects: columns });
  return performance.now() - start;
}

export async function measure(): Promise<Figure[]> {
  const table = generate();
  const runs = range(RUNS).map(() => [withPie, plain].map((model) => drill({ model, table })));
  // Index 0 is the side with the pie and index 1 the one without, in the order of the models
  // above.
  const [value, baseline] = [0, 1].map((side) => median(runs.map((run) => run[side])));
  const title = 'Engine: drilling to 42,000 leaves with a pie of 2,000 members';
  return [{ title, unit: 'ms', value, baseline: { title: 'without the pie', value: baseline }, limit: 2 }];
}
