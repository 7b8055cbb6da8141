import type { Page } from 'playwright';

/** An entry of the browser's timeline. Times are in microseconds. */
export interface TraceEvent {
  name: string;
  pid: number;
  tid: number;
  ts: number;
  dur?: number;
  /** The thread's own processor time. */
  tdur?: number;
  args?: { data?: { message?: string } };
}

const CATEGORIES = ['devtools.timeline', 'disabled-by-default-devtools.timeline'];

/** What the page's main thread does during some work. */
export async function traceMainThread(page: Page, work: () => Promise<unknown>): Promise<TraceEvent[]> {
  const browser = page.context().browser();
  await browser?.startTracing(page, { categories: CATEGORIES });
  await work();
  // Tells this page's thread from all others.
  await page.evaluate(() => console.timeStamp());
  const events: TraceEvent[] = JSON.parse(String(await browser?.stopTracing())).traceEvents;
  const mark = events.find(({ name }) => name === 'TimeStamp');
  if (!mark) throw new Error('The trace has nothing of the page.');
  return events.filter(({ pid, tid }) => pid === mark.pid && tid === mark.tid).sort((a, b) => a.ts - b.ts);
}
