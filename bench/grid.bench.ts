// What a frame of the grid costs must not depend on the number of rows, nor be far above what the drawing itself costs.
import type { JSHandle, Page } from 'playwright';
import { type BenchContext, type Figure, percentile } from './figure';
import type * as GridPage from './pages/grid';
import { traceMainThread } from './trace';

const MANY_ROWS = 100_000;
const FEW_ROWS = 1000;
/** Enough to fill the pools. */
const WARM_UP_FRAMES = 100;
const FRAMES = 240;

/** The processor time of the main thread in each frame of a fling, all tasks included, in milliseconds. */
async function frameCosts(page: Page, grid: JSHandle<typeof GridPage>): Promise<number[]> {
  const fling = (frames: number) => grid.evaluate((module, count) => module.fling(count), frames);
  await fling(WARM_UP_FRAMES);
  const events = await traceMainThread(page, () => fling(FRAMES));

  // The last mark is the trace's own.
  const marks = events.filter(({ name }) => name === 'TimeStamp').slice(0, -1);
  const tasks = events.filter(({ name }) => name === 'RunTask');
  return marks.slice(1).map((end, index) => {
    const inFrame = tasks.filter(({ ts }) => ts >= marks[index].ts && ts < end.ts);
    return inFrame.reduce((sum, { tdur = 0 }) => sum + tdur / 1000, 0);
  });
}

async function run({ openPage }: BenchContext, rowCount: number) {
  const page = await openPage('/dev.html?bare');
  await page.setViewportSize({ width: 1024, height: 768 });
  await page.waitForSelector('body[data-ready]');
  const grid = await page.evaluateHandle<typeof GridPage>('import("/bench/pages/grid.ts")');
  const resetActions = await grid.evaluate(({ mount }, count) => mount(count), rowCount);
  const costs = await frameCosts(page, grid);
  const backActions = await grid.evaluate(
    ({ actionsScrollingBack }, frames) => actionsScrollingBack(frames),
    WARM_UP_FRAMES,
  );
  await grid.evaluate(({ mountBareScene }) => mountBareScene());
  const bareCosts = await frameCosts(page, grid);
  await page.close();
  return { resetActions, backActions, costs, bareCosts };
}

const mean = (samples: number[]) => samples.reduce((sum, sample) => sum + sample, 0) / samples.length;

export async function measure(context: BenchContext): Promise<Figure[]> {
  const few = await run(context, FEW_ROWS);
  const { costs, bareCosts, resetActions, backActions } = await run(context, MANY_ROWS);
  const frame = { title: 'Grid: a frame of a fling through 100,000 rows', unit: 'ms', value: mean(costs) } as const;
  return [
    { ...frame, baseline: { title: '1,000 rows', value: mean(few.costs) }, limit: 1.5 },
    { ...frame, baseline: { title: 'a bare scene', value: mean(bareCosts) }, limit: 2 },
    {
      title: 'Grid: the 95th percentile of those frames',
      unit: 'ms',
      value: percentile(costs, 0.95),
      baseline: { title: 'a bare scene', value: percentile(bareCosts, 0.95) },
    },
    { title: 'Grid: engine actions of a reset, besides its rows', unit: 'count', value: resetActions, limit: 4 },
    { title: 'Grid: engine actions while scrolling back', unit: 'count', value: backActions, limit: 0 },
  ];
}
