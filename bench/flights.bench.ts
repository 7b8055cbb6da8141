// A large document in Chromium, beside the same work in bare code. Node inflates several times more slowly.
import { packTable, TABLE_FILE } from 'engine/format/pack';
import { range } from 'es-toolkit';
import { deflateSync, unzipSync } from 'fflate';
import type { BenchContext } from './context';
import { type Figure, median } from './figure';
import { FLIGHTS, generateFlights, model } from './flights';
import type * as FlightsPage from './pages/flights';

/**
 * Packs the generated flights in Node and lets a page in Chromium do the timing. The page can
 * fetch the whole document or just its table, deflated, for the bare code to compare with. Each
 * run returns the times of its stages, from which the figures are put together.
 */
export const kind = 'clock';

const RUNS = 9;

export async function measure({ openBarePage, progress }: BenchContext): Promise<Figure[]> {
  progress('packing');
  const file = packTable(model, generateFlights());
  const table = unzipSync(file)[TABLE_FILE];
  const page = await openBarePage();
  // Both routes answer from this process, and have to be in place before the page's first run.
  await page.route('/flights.zpx', (route) => route.fulfill({ body: Buffer.from(file) }));
  await page.route('/flights.deflate', (route) => route.fulfill({ body: Buffer.from(deflateSync(table)) }));
  const module = await page.evaluateHandle<typeof FlightsPage>('import("/bench/pages/flights.ts")');

  progress('opening');
  const runs: FlightsPage.Times[] = [];
  for (const _ of range(RUNS)) runs.push(await module.evaluate((it) => it.measure()));
  // Stages are added up within a run before the median is taken. Runs of 10 + 90, 50 + 20 and 20 +
  // 30 give 70, whereas the medians of the stages would add up to 50.
  const time = (of: (run: FlightsPage.Times) => number) => median(runs.map(of));

  const figures: Figure[] = [
    {
      title: 'from the file to the first 20 rows',
      unit: 'ms',
      value: time(({ opening, firstRows }) => opening + firstRows),
      baseline: { title: 'bare inflation and passes', value: time(({ inflation, passes }) => inflation + passes) },
      limit: 1.5,
    },
    {
      title: 'the first 20 rows, once open',
      unit: 'ms',
      value: time(({ firstRows }) => firstRows),
      baseline: { title: 'bare passes', value: time(({ passes }) => passes) },
      limit: 2,
    },
    { title: 'bytes of the inflated table for each row', unit: 'count', value: table.length / FLIGHTS, limit: 8 },
  ];
  return figures.map((figure) => ({ ...figure, title: `Flights: ${figure.title}` }));
}
