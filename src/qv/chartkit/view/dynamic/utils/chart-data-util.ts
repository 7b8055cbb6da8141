import type { IChartData } from 'qv/chartkit/view/dynamic/data/IChartData';

type Compared = Pick<IChartData, 'data' | 'configuration'> | null | undefined;

export const DynamicChartDataUtil = {
  /** Whether two chart data read the same sources or, unless `shallow`, sources with the same JSON. */
  compare(a: Compared, b: Compared, shallow = true): boolean {
    if (!a || !b) return !a && !b;
    const isSame = (key: 'data' | 'configuration') =>
      a[key] === b[key] || (!shallow && JSON.stringify(a[key]) === JSON.stringify(b[key]));
    return isSame('data') && isSame('configuration');
  },
};
