// What a frame of a fling costs the main thread must not depend on the length of the list.
import { handOn } from 'support/page-gestures';
import type { BenchContext } from './context';
import { type Figure, median } from './figure';
import type * as Fling from './pages/fling';

/**
 * Opens two pages for a list family, one with 100,000 rows and one with 1,000, and flings them by
 * turns. A fling reads the main thread's busy time before and after, and divides the difference by
 * the number of frames that moved. The medians of both sides make one figure per family, whose
 * ratio the limit judges.
 */
export const kind = 'ratio';

const MANY_ROWS = 100_000;
const FEW_ROWS = 1000;
const FLINGS = 5;
const TITLES: Record<Fling.Family, string> = { page: 'TableView2', scene: 'PixiCollectionView' };

/** Shows a list. Each fling answers the main thread's processor time per moving frame: script, style, layout and paint. */
async function openList({ openBarePage }: BenchContext, family: Fling.Family, count: number) {
  const page = await openBarePage();
  const list = await page.evaluateHandle<typeof Fling>('import("/bench/pages/fling.ts")');
  await list.evaluate(({ mount }, args) => mount(...args), [family, count] as const);
  const hand = await handOn(page);
  const session = await page.context().newCDPSession(page);
  await session.send('Performance.enable', { timeDomain: 'threadTicks' });
  const busyMs = async () => {
    const { metrics } = await session.send('Performance.getMetrics');
    // The metric is a running total in seconds, so one reading means nothing without an earlier
    // one. If it is missing, NaN spoils the figure instead of passing for a cheap frame.
    return 1000 * (metrics.find(({ name }) => name === 'TaskDuration')?.value ?? Number.NaN);
  };

  return async function fling(): Promise<number> {
    await list.evaluate(({ scrollToMiddle }) => scrollToMiddle());
    const start = await busyMs();
    // Not awaited yet, because the page has to be counting before the hand moves.
    const frames = list.evaluate(({ framesUntilRest }) => framesUntilRest());
    await hand.fling({ x: 200, y: 600 }, { y: -500 }, 4000);
    const moving = await frames;
    // With 120 ms of work over 60 moving frames, the answer is 2 ms.
    return ((await busyMs()) - start) / moving;
  };
}

export async function measure(context: BenchContext): Promise<Figure[]> {
  const figures: Figure[] = [];
  for (const family of ['page', 'scene'] as const) {
    context.progress(TITLES[family]);
    const lists = await Promise.all([MANY_ROWS, FEW_ROWS].map((count) => openList(context, family, count)));
    const [many, few]: number[][] = [[], []];
    for (let turn = 0; turn < FLINGS; turn++) {
      // One list rests while the other is flung, so a slow spell of the machine touches both.
      many.push(await lists[0]());
      few.push(await lists[1]());
    }
    figures.push({
      title: `${TITLES[family]}: a frame of a fling through 100,000 rows`,
      unit: 'ms',
      value: median(many),
      baseline: { title: '1,000 rows', value: median(few) },
      limit: 1.5,
    });
  }
  return figures;
}
