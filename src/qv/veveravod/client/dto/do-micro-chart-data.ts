import type { FieldRecord } from 'platform/engine-protocol/data';
import type { ChartValues } from 'qv/chartkit/data/chart-values';

/** What a micro chart shows of one engine record. */
export class DoMicroChartData {
  constructor(
    readonly fields: readonly FieldRecord[] = [],
    readonly data: ChartValues = [],
    /** Only a pie against a target has one. */
    readonly target = Number.NaN,
  ) {}
}
