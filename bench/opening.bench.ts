// From the tap on a document to its first complete drawing. The zoom and the splash play meanwhile, and do not count.
import { setTimeout as sleep } from 'node:timers/promises';
import { packTable } from 'engine/format/pack';
import type { Container, DisplayObject } from 'pixi.js-legacy';
import { type App, sampleTitle } from 'support/app';
import { addAccount, openByLink } from 'support/journey';
import { sceneAtRest } from 'support/page-scene';
import { SAMPLES } from '../samples/catalog';
import type { BenchContext } from './context';
import { type Figure, median } from './figure';
import { generate, model, ROWS } from './large-table';
import { type TraceEvent, traceMainThread } from './trace';

export const kind = 'clock';

const RUNS = 3;
/** How long the watch goes on after the zoom, for whatever comes late. */
const AFTERMATH_MS = 2000;
const LONGEST_ENGINE_TASK_MS = 100;
const LARGE = { uid: 'large', portal: 'sales', title: 'Benchmark', viewType: 'STRAVEL' };

interface Opening {
  milliseconds: number;
  longestTask: number;
  longestEngineTask: number;
}

/**
 * Runs in the page, and measures the new document's text at the start of each frame. The drawing is complete in the
 * first frame that has as much as the last; a chart may still be growing then.
 */
function watchDrawing() {
  const textIn = (object: DisplayObject): number => {
    if (!object.visible) return 0;
    const own = 'text' in object ? String(object.text).length : 0;
    return ((object as Container).children ?? []).reduce((length, child) => length + textIn(child), own);
  };
  const leaving = document.querySelector('.document-view-controller');
  const frames: { time: number; text: number }[] = [];
  let tappedAt = 0;
  const look = () => {
    const screen = [...document.querySelectorAll('.document-view-controller')].find((it) => it !== leaving);
    const stages = [...(screen?.querySelectorAll('canvas') ?? [])].flatMap((it) => it.sceneRenderer?.stage ?? []);
    const inPage = screen?.textContent?.length ?? 0;
    frames.push({ time: performance.now(), text: stages.reduce((length, stage) => length + textIn(stage), inPage) });
    request = requestAnimationFrame(look);
  };
  let request = requestAnimationFrame(look);
  const listening = new AbortController();
  addEventListener('pointerup', (event) => (tappedAt = event.timeStamp), { capture: true, signal: listening.signal });

  return {
    stop(): number {
      cancelAnimationFrame(request);
      listening.abort();
      const { text } = frames[frames.length - 1];
      const complete = frames.findIndex((frame) => frame.time > tappedAt && frame.text >= text);
      // What a frame begins with is on the screen by the next.
      return frames[complete + 1].time - tappedAt;
    },
  };
}

const longest = (tasks: TraceEvent[]) => Math.max(...tasks.map(({ tdur = 0 }) => tdur / 1000));

async function open(app: App, title: string): Promise<Opening> {
  const { page } = app;
  await app.showTab('Gallery');
  const watch = await page.evaluateHandle(watchDrawing);
  const events = await traceMainThread(page, async () => {
    await app.openDocument(title);
    await sleep(AFTERMATH_MS);
    await sceneAtRest(page);
  });
  const tasks = events.filter(({ name }) => name === 'RunTask');
  // An answer's task also runs whatever was waiting for it.
  const answers = events.filter(({ name }) => name === 'HandlePostMessage');
  if (answers.length === 0) throw new Error(`The trace of ${title} has no answer of the engine.`);
  const engineTasks = tasks.filter(({ ts, dur = 0 }) => answers.some((it) => it.ts >= ts && it.ts <= ts + dur));
  return {
    milliseconds: await watch.evaluate(({ stop }) => stop()),
    longestTask: longest(tasks),
    longestEngineTask: longest(engineTasks),
  };
}

export async function measure(context: BenchContext): Promise<Figure[]> {
  const server = await context.server();
  server.publish({ ...LARGE, bytes: packTable(model, generate(ROWS)) });
  const app = await context.newTablet();
  await app.start();
  await addAccount(app, server);
  await openByLink(app, server, LARGE.uid);

  const documents = [
    ...Object.keys(SAMPLES).map((viewType) => ({ name: `the ${viewType} sample`, title: sampleTitle(viewType) })),
    { name: `${ROWS.toLocaleString('en')} rows`, title: LARGE.title },
  ].map((document) => ({ ...document, openings: [] as Opening[] }));
  for (let run = 1; run <= RUNS; run++) {
    context.progress(`run ${run} of ${RUNS}`);
    for (const { title, openings } of documents) openings.push(await open(app, title));
  }

  const worst = (name: keyof Opening) => Math.max(...documents.flatMap((it) => it.openings.map((run) => run[name])));
  const figures = [
    ...documents.map(({ name, openings }) => ({
      title: `tap to complete drawing, ${name}`,
      value: median(openings.map(({ milliseconds }) => milliseconds)),
    })),
    { title: 'longest main-thread task', value: worst('longestTask') },
    { title: 'longest for an answer of the engine', value: worst('longestEngineTask'), limit: LONGEST_ENGINE_TASK_MS },
  ];
  return figures.map((figure) => ({ ...figure, title: `Opening: ${figure.title}`, unit: 'ms' }));
}
