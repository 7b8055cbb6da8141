import type { ChartValues } from 'qv/chartkit/data/chart-values';
import type { PkField } from 'qv/pelisk/pk-field';

/** What a micro chart shows of one engine record. */
export class DoMicroChartData {
  constructor(
    readonly fields: readonly PkField[] = [],
    readonly data: ChartValues = [],
    /** Only a pie against a target has one. */
    readonly target = Number.NaN,
  ) {}
}
