import type { BenchContext } from './context';

/** Outlasts the timers that opening a document sets. */
export const SETTLING_MS = 5500;

/** One measured quantity, beside what it is compared with in the same run. */
export interface Figure {
  title: string;
  unit: 'ms' | 'KB' | 'MB' | 'count';
  value: number;
  baseline?: { title: string; value: number };
  /** The most that is acceptable: of value / baseline, or of the value itself when there is no baseline. */
  limit?: number;
}

/** What every `*.bench.ts` file exports. */
export interface Benchmark {
  /**
   * What else may run meanwhile. A "count" reads no clock, so all of them run at once. A "ratio" lets its two sides take
   * turns, and runs beside the counts. What goes by the "clock" on the wall has the machine to itself.
   */
  kind: 'count' | 'ratio' | 'clock';
  measure(context: BenchContext): Promise<Figure[]>;
}

/** The nearest-rank percentile of some samples, for a `fraction` between 0 and 1. */
export function percentile(samples: readonly number[], fraction: number): number {
  const sorted = samples.toSorted((a, b) => a - b);
  return sorted[Math.max(0, Math.ceil(fraction * sorted.length) - 1)];
}

export const median = (samples: readonly number[]): number => percentile(samples, 0.5);
