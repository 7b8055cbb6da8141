// What a frame of a fling costs the main thread must not depend on the length of the list.
import { handOn } from 'support/page-gestures';
import { type BenchContext, type Figure, median } from './figure';
import type * as Fling from './pages/fling';

const MANY_ROWS = 100_000;
const FEW_ROWS = 1000;
const FLINGS = 7;
const TITLES: Record<Fling.Family, string> = { page: 'TableView2', scene: 'PixiCollectionView' };

/** The processor time of the main thread per moving frame: script, style, layout and paint. */
async function frameCost({ openPage }: BenchContext, family: Fling.Family, count: number): Promise<number> {
  const page = await openPage('/dev.html?bare');
  await page.waitForSelector('body[data-ready]');
  const list = await page.evaluateHandle<typeof Fling>('import("/bench/pages/fling.ts")');
  await list.evaluate(({ mount }, args) => mount(...args), [family, count] as const);
  const hand = await handOn(page);
  const session = await page.context().newCDPSession(page);
  await session.send('Performance.enable', { timeDomain: 'threadTicks' });
  const busyMs = async () => {
    const { metrics } = await session.send('Performance.getMetrics');
    return 1000 * (metrics.find(({ name }) => name === 'TaskDuration')?.value ?? Number.NaN);
  };

  const costs: number[] = [];
  for (let fling = 0; fling < FLINGS; fling++) {
    await list.evaluate(({ scrollToMiddle }) => scrollToMiddle());
    const start = await busyMs();
    const frames = list.evaluate(({ framesUntilRest }) => framesUntilRest());
    await hand.fling({ x: 200, y: 600 }, { y: -500 }, 4000);
    costs.push(await frames.then(async (moving) => ((await busyMs()) - start) / moving));
  }
  await page.close();
  return median(costs);
}

export async function measure(context: BenchContext): Promise<Figure[]> {
  const figures: Figure[] = [];
  for (const family of ['page', 'scene'] as const) {
    figures.push({
      title: `${TITLES[family]}: a frame of a fling through 100,000 rows`,
      unit: 'ms',
      value: await frameCost(context, family, MANY_ROWS),
      baseline: { title: '1,000 rows', value: await frameCost(context, family, FEW_ROWS) },
      limit: 1.5,
    });
  }
  return figures;
}
