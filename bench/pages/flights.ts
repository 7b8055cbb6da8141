// The page's half of the flights benchmark: the engine, and the same work in bare code.
import { Engine } from 'engine/engine';
import { unpackDocument } from 'engine/format/pack';
import type { NodeListReply } from 'platform/engine-protocol/actions';
import { COLUMNS } from '../flights';

const ROWS = 20;

async function download(path: string): Promise<Uint8Array<ArrayBuffer>> {
  return new Uint8Array(await (await fetch(path)).arrayBuffer());
}

/**
 * Fetching and unpacking happen once, while the module loads, so none of it counts in the times.
 * The bare passes read the columns unpacked here, while each engine unpacks the same bytes again
 * for itself.
 */
const file = await download('/flights.zpx');
const deflatedTable = await download('/flights.deflate');
const { model, table } = await unpackDocument(file);
const columnOf = (id: string) => table.columnOf(model.fields.get(id));
const [origins, destinations, days] = ['origin', 'destination', 'date'].map((id) => columnOf(id).dimension);
const [delays, distances] = ['delay', 'distance'].map((id) => columnOf(id).numbers);

/** The milliseconds that each took. */
export interface Times {
  opening: number;
  firstRows: number;
  inflation: number;
  passes: number;
}

/**
 * Each clock reading ends one stage and begins the next, so nothing may be put between them that
 * should not count. The comparison comes after the last reading.
 */
export async function measure(): Promise<Times> {
  const engine = new Engine({ read: async () => file, write: async () => {} });
  const start = performance.now();
  const report = await engine.execute('openReport', ['']);
  const opened = performance.now();
  // A grid first shows its upper level.
  await engine.execute('set_hidden_levels', [report, { hiddenLevels: ['destination'] }]);
  // The time to the first rows covers three actions, one after the other: hiding the lower level,
  // the extrema and the first 20 rows.
  await engine.execute('extrema', [report]);
  const query = { range: { location: 0, length: ROWS }, dataObjects: COLUMNS };
  const { nodes } = (await engine.execute('descendants', [report, query])) as NodeListReply;
  const answered = performance.now();
  await inflate();
  const inflated = performance.now();
  const total = makePasses();
  const passed = performance.now();

  // Ties the two halves together: the times are worth comparing only if the engine's first
  // distance equals the bare code's total.
  const ours = nodes[0].data?.distance.fields[0].values[0];
  if (nodes.length !== ROWS || ours !== total) throw new Error(`The engine has ${ours}, the bare code ${total}`);
  return {
    opening: opened - start,
    firstRows: answered - opened,
    inflation: inflated - answered,
    passes: passed - inflated,
  };
}

async function inflate(): Promise<ArrayBuffer> {
  const { readable, writable } = new DecompressionStream('deflate-raw');
  const writer = writable.getWriter();
  // The write is not awaited before reading begins, because it may be held back until someone
  // takes the output. Both promises are awaited together, so a failure of either one rejects.
  const written = writer.write(deflatedTable).then(() => writer.close());
  const [content] = await Promise.all([new Response(readable).arrayBuffer(), written]);
  return content;
}

/** The hierarchy, each column and the lines of its upper level, in one plain loop each. Answers the first distance. */
function makePasses(): number {
  // Each pair of origin and destination has one cell in a flat array. With 3 destinations the
  // width is 4, so origin code 2 and destination code 1 share cell 2 * 4 + 1 = 9. The extra place
  // makes room for a code as high as the member count.
  const rowCount = origins.codes.length;
  const width = destinations.members.length + 1;
  const cellCount = (origins.members.length + 1) * width;
  const cells = new Uint32Array(rowCount);
  const counts = new Uint32Array(cellCount);
  const delaySums = new Float64Array(cellCount);
  // Starting from zero would hide the longest delay of a cell whose delays are all negative.
  const longestDelays = new Float64Array(cellCount).fill(Number.NEGATIVE_INFINITY);
  const distanceSums = new Float64Array(cellCount);
  const lineLength = days.members.length + 1;
  const lines = new Float64Array((origins.members.length + 1) * lineLength);

  for (let row = 0; row < rowCount; row++) cells[row] = origins.codes[row] * width + destinations.codes[row];
  for (let row = 0; row < rowCount; row++) counts[cells[row]]++;
  for (let row = 0; row < rowCount; row++) delaySums[cells[row]] += delays[row];
  for (let row = 0; row < rowCount; row++) {
    if (delays[row] > longestDelays[cells[row]]) longestDelays[cells[row]] = delays[row];
  }
  for (let row = 0; row < rowCount; row++) distanceSums[cells[row]] += distances[row];
  for (let row = 0; row < rowCount; row++) {
    lines[origins.codes[row] * lineLength + days.codes[row]] += distances[row];
  }
  // Adds up the cells of origin code 1, which are 4 to 7 when the width is 4. The engine's first
  // row has to match this.
  return distanceSums.subarray(width, 2 * width).reduce((total, distance) => total + distance);
}
