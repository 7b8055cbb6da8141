// What documents leave behind when they close.
//
// The heap also holds the machine code that the browser goes on making of whatever runs often, which is no leak and
// levels off. So the whole heap is judged in a browser that only interprets, and the usual one without that code.
import { setTimeout as sleep } from 'node:timers/promises';
import { chunk, sumBy } from 'es-toolkit';
import type { CDPSession } from 'playwright';
import type { App } from 'support/app';
import { sceneAtRest } from 'support/page-scene';
import { SAMPLES, type SampleType } from '../samples/catalog';
import type { BenchContext } from './context';
import { type Figure, SETTLING_MS } from './figure';

export const kind = 'count';

const ROUNDS = 20;
const MOST_GROWTH = 1.1;
/** Nor may it drop the bytecode of idle functions, which would hide as much growth. */
const INTERPRETER_ONLY = '--js-flags=--no-sparkplug --no-maglev --no-opt --no-flush-bytecode';
const MEGABYTE = 2 ** 20;
const VIEW_TYPES = Object.keys(SAMPLES) as SampleType[];

interface HeapSnapshot {
  snapshot: { meta: { node_fields: string[]; node_types: [string[]] } };
  /** The fields of one object after another. */
  nodes: number[];
}

/** Each document closes the one before it. Back would return to those, so it remembers them, as in real use. */
async function openEverySample(app: App): Promise<void> {
  for (const viewType of VIEW_TYPES) {
    await app.openSample(viewType);
    await sceneAtRest(app.page);
  }
}

/** The heap without the code that the browser goes on compiling as functions get hot, and without its own objects. */
async function dataBytes(session: CDPSession): Promise<number> {
  const parts: string[] = [];
  session.on('HeapProfiler.addHeapSnapshotChunk', (part) => parts.push(part.chunk));
  await session.send('HeapProfiler.takeHeapSnapshot');
  const { snapshot, nodes }: HeapSnapshot = JSON.parse(parts.join(''));
  const { node_fields: fields, node_types: types } = snapshot.meta;
  const [type, size] = [fields.indexOf('type'), fields.indexOf('self_size')];
  const data = chunk(nodes, fields.length).filter((node) => !['code', 'native'].includes(types[0][node[type]]));
  return sumBy(data, (node) => node[size]);
}

/** What the page still holds after a garbage collection. Nodes count whether or not they are in the page. */
async function holdings({ page }: App) {
  await sleep(SETTLING_MS);
  const session = await page.context().newCDPSession(page);
  // The first collection frees the script's wrappers, and only the second the nodes behind them.
  await session.send('HeapProfiler.collectGarbage');
  await session.send('HeapProfiler.collectGarbage');
  const { usedSize } = await session.send('Runtime.getHeapUsage');
  const { nodes, jsEventListeners } = await session.send('Memory.getDOMCounters');
  const data = await dataBytes(session);
  await session.detach();
  return { heap: usedSize / MEGABYTE, data: data / MEGABYTE, nodes, listeners: jsEventListeners };
}

/** What is held after the first round, half of them, and the last. */
async function endure(app: App, onRound?: (round: number) => void) {
  await app.start();
  const held = [];
  for (let round = 1; round <= ROUNDS; round++) {
    await openEverySample(app);
    if ([1, ROUNDS / 2, ROUNDS].includes(round)) held.push(await holdings(app));
    onRound?.(round);
  }
  const [first, half, last] = held;
  return { first, half, last };
}

export async function measure({ newTablet, progress }: BenchContext): Promise<Figure[]> {
  const [usual, interpreted] = await Promise.all([
    endure(await newTablet(), (round) => round % 2 === 0 && progress(`round ${round} of ${ROUNDS}`)),
    endure(await newTablet(INTERPRETER_ONLY)),
  ]);
  const growth = (title: string, { first, last }: typeof usual, name: keyof typeof usual.last): Figure => ({
    title: `After every sample ${ROUNDS} times: ${title}`,
    unit: name === 'heap' || name === 'data' ? 'MB' : 'count',
    value: last[name],
    baseline: { title: 'after once', value: first[name] },
    limit: MOST_GROWTH,
  });
  const withCode = { ...growth('whole heap, compilers on', usual, 'heap'), limit: undefined };
  return [
    growth('whole heap, compilers off', interpreted, 'heap'),
    growth('heap without code, compilers on', usual, 'data'),
    withCode,
    { ...withCode, baseline: { title: `after ${ROUNDS / 2} times`, value: usual.half.heap }, limit: MOST_GROWTH },
    growth('page nodes', usual, 'nodes'),
    growth('listeners', usual, 'listeners'),
  ];
}
