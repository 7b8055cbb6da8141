/*
 * Checks which row a tap lands on: the metrics built from a device and its two header flags are
 * handed to the lookup with a height, and the result must be a header name, a row number or -1.
 */
import { rowAt, rowMetrics } from 'qv/widgets/dorvan/row-metrics';
import { expect, test } from 'vitest';

test.each([
  { device: 'phone', hasAll: true, hasSummary: true, hits: { 30: 'all', 100: 'summary', 140: 0, 230: 1 } },
  { device: 'tablet', hasAll: false, hasSummary: false, hits: { '-5': -1, 65: 0, 66: 1 } },
  { device: 'tablet', hasAll: false, hasSummary: true, hits: { 0: 'summary', 66: 0 } },
  { device: 'tablet', hasAll: true, hasSummary: false, hits: { 43: 'all', 44: 0 } },
] as const)('taps on a $device hit $hits', ({ device, hits, ...headerRows }) => {
  const metrics = rowMetrics(device, headerRows);
  // Object keys are strings, so each height is turned back into a number first.
  for (const [y, row] of Object.entries(hits)) expect(rowAt(Number(y), metrics)).toBe(row);
});
