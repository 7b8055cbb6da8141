// What documents leave behind when they close, and what they do while nobody touches them.
import { setTimeout as sleep } from 'node:timers/promises';
import { chunk, sumBy } from 'es-toolkit';
import type { CDPSession } from 'playwright';
import type { App } from 'support/app';
import { sceneAtRest } from 'support/page-scene';
import { SAMPLES, type SampleType } from '../samples/catalog';
import type { BenchContext, Figure } from './figure';
import { traceMainThread } from './trace';

const ROUNDS = 20;
const MOST_GROWTH = 1.1;
/** Outlasts the timers that an opening sets. */
const SETTLING_MS = 5500;
const IDLE_MS = 2000;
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

/** Counts the animation frames that scripts ask for, and the browser's own paints. */
async function idleDrawing(app: App): Promise<number> {
  let count = 0;
  for (const viewType of VIEW_TYPES) {
    await app.openSample(viewType);
    await sleep(SETTLING_MS);
    const events = await traceMainThread(app.page, () => sleep(IDLE_MS));
    count += events.filter(({ name }) => name === 'FireAnimationFrame' || name === 'Paint').length;
  }
  return count;
}

export async function measure({ site }: BenchContext): Promise<Figure[]> {
  const app = await (await site()).newTablet();
  await app.start();
  await openEverySample(app);
  const first = await holdings(app);
  for (let round = 1; round < ROUNDS; round++) await openEverySample(app);
  const last = await holdings(app);
  const idle = await idleDrawing(app);
  await app.page.close();

  const growth = (name: keyof typeof last, title: string, unit: Figure['unit']): Figure => ({
    title: `After every sample ${ROUNDS} times: ${title}`,
    unit,
    value: last[name],
    baseline: { title: 'after once', value: first[name] },
    limit: MOST_GROWTH,
  });
  return [
    growth('data', 'heap without compiled code', 'MB'),
    { ...growth('heap', 'heap with compiled code', 'MB'), limit: undefined },
    growth('nodes', 'page nodes', 'count'),
    growth('listeners', 'listeners', 'count'),
    { title: 'Frames and paints while each sample is left alone', unit: 'count', value: idle, limit: 0 },
  ];
}
