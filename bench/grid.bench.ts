// What a frame of the grid costs must not depend on the number of rows, nor be far above what the drawing itself costs.
import { mean, sumBy } from 'es-toolkit';
import type { BenchContext } from './context';
import { type Figure, percentile } from './figure';
import type * as GridPage from './pages/grid';
import { traceMainThread } from './trace';

export const kind = 'ratio';

const MANY_ROWS = 100_000;
const FEW_ROWS = 1000;
/** Enough to fill the pools. */
const WARM_UP_FRAMES = 100;
/** The scenes take turns, so that a busy moment of the machine hits both. */
const TURNS = 5;
const FRAMES_PER_TURN = 48;

async function openGrid({ openBarePage }: BenchContext, rowCount: number, webGL = false) {
  const page = await openBarePage({ webGL });
  const module = await page.evaluateHandle<typeof GridPage>('import("/bench/pages/grid.ts")');
  const resetActions = await module.evaluate(({ mount }, args) => mount(...args), [rowCount, webGL] as const);
  return { page, module, resetActions };
}

/** The processor time of the main thread in each frame of a fling, all tasks included, in milliseconds. */
async function frameCosts({ page, module }: Awaited<ReturnType<typeof openGrid>>) {
  await module.evaluate(async ({ fling, addBareScene }, frames) => {
    await fling('grid', frames);
    addBareScene();
    await fling('bare', frames);
  }, WARM_UP_FRAMES);
  // Without a pause, after which the scene that came first would pay for waking the page.
  const events = await traceMainThread(page, () =>
    module.evaluate(
      async ({ fling }, [turns, frames]) => {
        for (let turn = 0; turn < turns; turn++) {
          await fling('grid', frames);
          await fling('bare', frames);
        }
      },
      [TURNS, FRAMES_PER_TURN],
    ),
  );

  const marks = events.filter(({ name }) => name === 'TimeStamp');
  const tasks = events.filter(({ name }) => name === 'RunTask');
  const costsOf = (scene: GridPage.Scene) =>
    marks.flatMap((mark, index) => {
      if (mark.args?.data?.message !== scene) return [];
      const inFrame = tasks.filter(({ ts }) => ts >= mark.ts && ts < marks[index + 1].ts);
      return sumBy(inFrame, ({ tdur = 0 }) => tdur / 1000);
    });
  return { grid: costsOf('grid'), bare: costsOf('bare') };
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
  context.progress('on the 2D canvas');
  const fewCosts = await frameCosts(few);
  const costs = await frameCosts(many);
  context.progress('on WebGL');
  const webGLCosts = await frameCosts(onWebGL);
  const backActions = await many.module.evaluate((it, frames) => it.actionsScrollingBack(frames), WARM_UP_FRAMES);

  return [
    {
      title: 'Grid: a frame of a fling through 100,000 rows',
      unit: 'ms',
      value: mean(costs.grid),
      baseline: { title: '1,000 rows', value: mean(fewCosts.grid) },
      limit: 1.5,
    },
    ...besideBareScene('the 2D canvas', costs),
    ...besideBareScene('WebGL', webGLCosts),
    { title: 'Grid: engine actions of a reset, besides its rows', unit: 'count', value: many.resetActions, limit: 4 },
    { title: 'Grid: engine actions while scrolling back', unit: 'count', value: backActions, limit: 0 },
  ];
}
