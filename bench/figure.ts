import type { Page } from 'playwright';
import type { Site } from './site';

/** One measured quantity, beside what it is compared with in the same run. */
export interface Figure {
  title: string;
  unit: 'ms' | 'KB' | 'MB' | 'count';
  value: number;
  baseline?: { title: string; value: number };
  /** The most that is acceptable: of value / baseline, or of the value itself when there is no baseline. */
  limit?: number;
}

export interface BenchContext {
  /** A new browser page at a path of the development server, where `/src/...` and `/bench/...` can be imported. */
  openPage(path: string): Promise<Page>;
  /** The built app with its server. The first call makes the build. */
  site(): Promise<Site>;
}

/** What every `*.bench.ts` file exports. */
export interface Benchmark {
  measure(context: BenchContext): Promise<Figure[]>;
}

/** The nearest-rank percentile of some samples, for a `fraction` between 0 and 1. */
export function percentile(samples: readonly number[], fraction: number): number {
  const sorted = samples.toSorted((a, b) => a - b);
  return sorted[Math.max(0, Math.ceil(fraction * sorted.length) - 1)];
}

export const median = (samples: readonly number[]): number => percentile(samples, 0.5);
