// What a frame of the grid costs must not depend on the number of rows, nor be far above what the drawing itself costs.
import { mean } from 'es-toolkit';
import type { BenchContext } from './context';
import { type Figure, percentile } from './figure';
import type * as GridPage from './pages/grid';
import { traceMainThread } from './trace';

export const kind = 'ratio';

const MANY_ROWS = 100_000;
const FEW_ROWS = 1000;
/** Enough to fill the pools. */
const WARM_UP_FRAMES = 100;
/** The scenes take turns, so that a busy moment of the machine hits them all. */
const TURNS = 5;
const FRAMES_PER_TURN = 48;

/** A page with a grid and its bare scene, both warmed up. */
async function openGrid({ openBarePage }: BenchContext, rowCount: number, webGL = false) {
  const page = await openBarePage({ webGL });
  const module = await page.evaluateHandle<typeof GridPage>('import("/bench/pages/grid.ts")');
  const fling = (scene: GridPage.Scene, frames: number) =>
    module.evaluate(({ fling }, args) => fling(...args), [scene, frames] as const);
  const resetActions = await module.evaluate(({ mount }, args) => mount(...args), [rowCount, webGL] as const);
  await fling('grid', WARM_UP_FRAMES);
  await module.evaluate(({ addBareScene }) => addBareScene());

  const costs: Record<GridPage.Scene, number[]> = { grid: [], bare: [] };
  /** Notes the processor time of the main thread in each frame of a fling, all tasks included, in milliseconds. */
  async function takeTurn(scene: GridPage.Scene): Promise<void> {
    if (scene === 'bare' && costs.bare.length === 0) await fling(scene, WARM_UP_FRAMES);
    const events = await traceMainThread(page, () => fling(scene, FRAMES_PER_TURN));
    const marks = events.filter(({ name, args }) => name === 'TimeStamp' && args?.data?.message === 'frame');
    const tasks = events.filter(({ name }) => name === 'RunTask');
    for (const [index, end] of marks.slice(1).entries()) {
      const inFrame = tasks.filter(({ ts }) => ts >= marks[index].ts && ts < end.ts);
      costs[scene].push(inFrame.reduce((sum, { tdur = 0 }) => sum + tdur / 1000, 0));
    }
  }
  return { module, resetActions, costs, takeTurn };
}

function besideBareScene(renderer: string, { grid, bare }: Record<GridPage.Scene, number[]>): Figure[] {
  const figure = (title: string, of: (costs: number[]) => number): Figure => ({
    title: `Grid on ${renderer}: ${title}`,
    unit: 'ms',
    value: of(grid),
    baseline: { title: 'a bare scene', value: of(bare) },
  });
  return [
    { ...figure('a frame of a fling through 100,000 rows', mean), limit: 2 },
    figure('the 95th percentile of those frames', (costs) => percentile(costs, 0.95)),
  ];
}

export async function measure(context: BenchContext): Promise<Figure[]> {
  const [few, many, onWebGL] = await Promise.all([
    openGrid(context, FEW_ROWS),
    openGrid(context, MANY_ROWS),
    openGrid(context, MANY_ROWS, true),
  ]);
  for (let turn = 1; turn <= TURNS; turn++) {
    context.progress(`turn ${turn} of ${TURNS}`);
    await few.takeTurn('grid');
    for (const { takeTurn } of [many, onWebGL]) {
      await takeTurn('grid');
      await takeTurn('bare');
    }
  }
  const backActions = await many.module.evaluate((it, frames) => it.actionsScrollingBack(frames), WARM_UP_FRAMES);

  return [
    {
      title: 'Grid: a frame of a fling through 100,000 rows',
      unit: 'ms',
      value: mean(many.costs.grid),
      baseline: { title: '1,000 rows', value: mean(few.costs.grid) },
      limit: 1.5,
    },
    ...besideBareScene('the 2D canvas', many.costs),
    ...besideBareScene('WebGL', onWebGL.costs),
    { title: 'Grid: engine actions of a reset, besides its rows', unit: 'count', value: many.resetActions, limit: 4 },
    { title: 'Grid: engine actions while scrolling back', unit: 'count', value: backActions, limit: 0 },
  ];
}
