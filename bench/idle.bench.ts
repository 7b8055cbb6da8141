// What documents do while nobody touches them.
import { setTimeout as sleep } from 'node:timers/promises';
import { SAMPLES, type SampleType } from '../samples/catalog';
import type { BenchContext } from './context';
import { type Figure, SETTLING_MS } from './figure';
import { traceMainThread } from './trace';

export const kind = 'count';

const IDLE_MS = 2000;

/** Counts the animation frames that scripts ask for, and the browser's own paints. */
export async function measure({ newTablet }: BenchContext): Promise<Figure[]> {
  const app = await newTablet();
  await app.start();
  let count = 0;
  for (const viewType of Object.keys(SAMPLES) as SampleType[]) {
    await app.openSample(viewType);
    await sleep(SETTLING_MS);
    const events = await traceMainThread(app.page, () => sleep(IDLE_MS));
    count += events.filter(({ name }) => name === 'FireAnimationFrame' || name === 'Paint').length;
  }
  return [{ title: 'Frames and paints while each sample is left alone', unit: 'count', value: count, limit: 0 }];
}
