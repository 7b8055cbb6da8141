// How the time to a line chart's first drawing grows with its data.
import type { BenchContext } from './context';
import { type Figure, median } from './figure';

/**
 * Draws a line chart of 10,000 and one of 100,000 points by turns in the same page, and compares
 * the median times.
 */
export const kind = 'ratio';

const FEW_POINTS = 10_000;
const MANY_POINTS = 100_000;
const RUNS = 15;

export async function measure({ openBarePage }: BenchContext): Promise<Figure[]> {
  const page = await openBarePage();
  const time = (pointCount: number) =>
    page.evaluate<number>(`import('/bench/pages/dynamic-chart.ts').then((it) => it.timeFirstDrawing(${pointCount}))`);

  const few: number[] = [];
  const many: number[] = [];
  for (let run = 0; run < RUNS; run++) {
    few.push(await time(FEW_POINTS));
    many.push(await time(MANY_POINTS));
  }

  const baseline = { title: '10,000 points', value: median(few) };
  // Ten times the points may take twelve times as long, so 5 ms for the few allows 60 ms for the
  // many.
  return [{ title: 'First drawing of a line of 100,000 points', unit: 'ms', value: median(many), baseline, limit: 12 }];
}
