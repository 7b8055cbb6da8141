/** Which of an indicator's series a chart or a list column shows. On a phone it is also the list's page. */
export enum KirvoChartType {
  MEASURE,
  VARIATION,
  /** The percents or the percent variations, by the comparison's method. */
  PERCENT,
  /** No view selects it. */
  PERCENT_VARIATION,
}

/** The types that the user can choose, in the order in which they follow each other. */
export const CHART_TYPES = [KirvoChartType.MEASURE, KirvoChartType.VARIATION, KirvoChartType.PERCENT] as const;

/** The type that lies so many steps on, going round at both ends. */
export function cycleChartType(type: KirvoChartType, step: 1 | -1 = 1): KirvoChartType {
  return CHART_TYPES[(type + step + CHART_TYPES.length) % CHART_TYPES.length];
}
