// The document engine beside Arquero, on the same decoded table. It runs in Node, whose V8 is the worker's too.
import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import { type ColumnTable, fromArrow, op, table as tableOf } from 'arquero';
import { Engine } from 'engine/engine';
import { encodeTable } from 'engine/format/arrow-writer';
import { type Contents, packTable, TABLE_FILE, unpackDocument } from 'engine/format/pack';
import { Report } from 'engine/report';
import { NumberColumn } from 'engine/table/column';
import { noop, range } from 'es-toolkit';
import { unzipSync } from 'fflate';
import { Chance } from '../samples/business/chance';
import { type Figure, median } from './figure';
import { generate, LEAVES, LEVELS, MEASURES, model, ROWS } from './large-table';

/**
 * Generates one large table and gives it to the engine as a packed file and to Arquero as plain
 * columns. Opening is measured first, with its memory; then come the races for sums, filters and
 * pages, whose two sides alternate. Before the sums are timed, both must agree on the totals, so
 * that the races compare equal work. Some figures have a limit, and the others merely inform.
 */
export const kind = 'clock';

const FEW_ROWS = 10_000;
const RUNS = 7;
const PAGES_PER_RUN = 200;
const PAGE_SIZE = 10;
/** About half of the leaves sell more than this. */
const MEDIAN_LEAF_SALES = 50_000;
const MEGABYTE = 2 ** 20;

/**
 * The work has to be synchronous: of a promise, this would time no more than its creation.
 */
function milliseconds(work: () => unknown): number {
  const start = performance.now();
  work();
  return performance.now() - start;
}

/** Alternates the two, so that a busy moment of the machine hits both. */
function race(title: string, ours: () => unknown, rival: string, theirs: () => unknown, limit?: number): Figure {
  const runs = range(RUNS).map(() => [milliseconds(ours), milliseconds(theirs)]);
  // The sides are reduced to their medians separately, ours at index 0 and the rival at index 1.
  const [value, baseline] = [0, 1].map((side) => median(runs.map((run) => run[side])));
  return { title, unit: 'ms', value, baseline: { title: rival, value: baseline }, limit };
}

/**
 * Each sum is named after its measure, so the result of a rollup has the same column names as its
 * input and can be rolled up again with the same expressions.
 */
const SUMS = Object.fromEntries(MEASURES.map((id) => [id, op.sum(id)]));

/** Arquero at its best: the rows are grouped once, and each level is summed from the one below. */
function sumLevels(leaves: ColumnTable): ColumnTable[] {
  const stores = leaves.groupby('region', 'store').rollup(SUMS);
  const regions = stores.groupby('region').rollup(SUMS);
  // The root comes first, as a table with a single row, which is where the check of the totals
  // looks for it.
  return [regions.rollup(SUMS), regions, stores, leaves];
}

const sumLeaves = (rows: ColumnTable) => rows.groupby(LEVELS).rollup(SUMS);

/** Asking for the root's columns computes every level's. */
const rootSales = (report: Report) => report.node({ dataObjects: MEASURES }).data?.sales.fields[0].values[0];

/**
 * Reading the root's sales afterwards makes the new sums part of what is timed, not just the
 * setting of the filter.
 */
function filterSales(report: Report, least: number) {
  const filters = [{ fieldId: 'sales', type: 'GREATER_THAN' as const, values: [least] }];
  report.filter({ enabled: true, levels: { product: { enabled: true, operator: 'AND', filters } } });
  return rootSales(report);
}

function filterWithArquero(leaves: ColumnTable): ColumnTable[] {
  // The limit is written into the text of the expression, since Arquero parses it and cannot see
  // variables of the surrounding scope.
  return sumLevels(leaves.filter(`row => row.sales > ${MEDIAN_LEAF_SALES}`));
}

function checkAgreement(ours: unknown, [total]: ColumnTable[]): void {
  const theirs = total.get('sales', 0);
  // The difference is relative: a total of 50,000,000 may be off by less than 0.05. The comparison
  // is negated so that NaN, as from a missing answer, throws as well.
  if (!(Math.abs(Number(ours) / theirs - 1) < 1e-9)) throw new Error(`The engine has ${ours}, Arquero ${theirs}`);
}

function sums(contents: Contents, rows: ColumnTable): Figure[] {
  const report = new Report(contents);
  const leaves = sumLeaves(rows);
  checkAgreement(rootSales(report), sumLevels(leaves));
  // Every call filters the same report, while the first race below builds a new one for each run.
  const filter = () => filterSales(report, MEDIAN_LEAF_SALES);
  checkAgreement(filter(), filterWithArquero(leaves));
  // A limit below 1 demands a lead: when Arquero takes 200 ms for the hierarchy, 1/20 leaves the
  // engine 10 ms. The last race has no limit, because there Arquero is spared the grouping of the
  // rows.
  return [
    race(
      'hierarchy with sums at every level',
      () => rootSales(new Report(contents)),
      'Arquero',
      () => sumLevels(sumLeaves(rows)),
      1 / 20,
    ),
    race('a filter and the new sums', filter, 'Arquero', () => filterWithArquero(sumLeaves(rows)), 1 / 8),
    race('the same, with Arquero keeping its leaf sums', filter, 'Arquero', () => filterWithArquero(leaves)),
  ];
}

function paging(contents: Contents, few: Contents, rows: ColumnTable): Figure[] {
  const chance = new Chance(2);
  // Turns the reading of one page into a run of 200 at random places. A start is at most LEAVES -
  // PAGE_SIZE, which leaves room for a whole page. All sides draw from the same chance, so they
  // read different pages.
  const pages = (page: (location: number) => unknown) => () => {
    for (let left = PAGES_PER_RUN; left > 0; left--) page(Math.floor(chance.between(0, LEAVES - PAGE_SIZE)));
  };
  const pagesOf = (report: Report) =>
    pages((location) => report.descendants({ range: { location, length: PAGE_SIZE }, dataObjects: MEASURES }));
  const ours = pagesOf(new Report(contents));
  const leaves = sumLeaves(rows);
  const slices = pages((offset) => leaves.slice(offset, offset + PAGE_SIZE).objects());
  const title = `${PAGES_PER_RUN} pages of ${PAGE_SIZE} nodes with their columns`;
  return [
    race(title, ours, `with ${FEW_ROWS.toLocaleString('en')} rows`, pagesOf(new Report(few)), 2),
    race('the same', ours, 'slices of Arquero’s leaf sums', slices),
  ];
}

async function heldMegabytes(): Promise<number> {
  setFlagsFromString('--expose-gc');
  // The flag comes too late for the running context, but a context created after it has the `gc`
  // function.
  const collect: () => void = runInNewContext('gc');
  // Array buffers are released a moment after the collection that finds them.
  for (const _ of range(3)) await new Promise((resolve) => setTimeout(() => resolve(collect()), 50));
  // The heap's figure leaves out the contents of array buffers, where typed arrays keep their
  // numbers.
  const { heapUsed, arrayBuffers } = process.memoryUsage();
  return (heapUsed + arrayBuffers) / MEGABYTE;
}

/** The time that `open` takes, and the memory that its answer holds on to once `use` has been made of it. */
async function costOf<Opened>(open: () => Opened | Promise<Opened>, use: (opened: Opened) => unknown) {
  const before = await heldMegabytes();
  const start = performance.now();
  // The clock stops before `use`, whose work therefore counts towards the memory but not the time.
  // Returning `opened` keeps it reachable during the second collection.
  const opened = await open();
  const time = performance.now() - start;
  await use(opened);
  const memory = (await heldMegabytes()) - before;
  return { time, memory, opened };
}

async function opening(file: Uint8Array<ArrayBuffer>, tableBytes: number): Promise<Figure[]> {
  // The file is answered from memory and writes are dropped, so no disk is part of the time.
  const engine = new Engine({ read: async () => file, write: async () => {} });
  const ours = await costOf(
    async () => {
      const id = await engine.execute('openReport', ['']);
      await engine.execute('children', [id, { dataObjects: MEASURES }]);
      return id;
    },
    (id) => engine.execute('extrema', [id]),
  );
  // The engine's report is still open here, but it is already in this measurement's starting level
  // and does not count against Arquero. The tables are returned together so that all of them are
  // held when memory is read.
  const theirs = await costOf(() => {
    const rows = fromArrow(unzipSync(file)[TABLE_FILE]);
    return [rows, ...sumLevels(sumLeaves(rows))];
  }, noop);
  await engine.execute('closeReport', [ours.opened]);

  const memory = { title: 'memory of an open report', unit: 'MB', value: ours.memory } as const;
  return [
    { ...memory, baseline: { title: 'the table', value: tableBytes / MEGABYTE }, limit: 2.5 },
    { ...memory, baseline: { title: 'Arquero’s table and sums', value: theirs.memory } },
    {
      title: 'from file bytes to the first answer',
      unit: 'ms',
      value: ours.time,
      baseline: { title: 'Arquero', value: theirs.time },
    },
  ];
}

export async function measure(): Promise<Figure[]> {
  const table = generate(ROWS);
  const file = packTable(model, table);
  // Runs before the contents and rows for the other races are created. The length of the encoded
  // table is the yardstick for memory: with a table of 20 MB, an open report may hold 50 MB.
  const opened = await opening(file, encodeTable(model.fields.stored, table).length);

  const contents = await unpackDocument(file);
  const few = await unpackDocument(packTable(model, generate(FEW_ROWS)));
  const { stored } = model.fields;
  const rows = tableOf(
    Object.fromEntries(
      stored.map((field) => {
        // Number columns hand over their array as it is; other columns are read row by row into a
        // new one.
        const column = table.columnOf(field);
        return [field.id, column instanceof NumberColumn ? column.numbers : range(ROWS).map((row) => column.at(row))];
      }),
    ),
  );
  const figures = [...sums(contents, rows), ...paging(contents, few, rows), ...opened];
  return figures.map((figure) => ({ ...figure, title: `Engine: ${figure.title}` }));
}
