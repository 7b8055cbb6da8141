import type { ValueRange } from 'platform/engine-protocol/data';
import type { MicroChartGenerator } from 'qv/chartkit/view/layers/plot/micro-chart-generator';
import { measureOf, microChartLabel } from 'qv/chartkit/view/layers/plot/micro-chart-label';
import type { ById, WidgetMetadata } from 'qv/veveravod/configuration/widget-metadata';

/** The generator of each column that is drawn as a micro chart, by data object id. */
export type MicroChartConfigurations = ById<MicroChartGenerator>;

/** The range of each column on one level, by data object id. */
export type LevelStats = ById<Partial<ValueRange> | null>;

const VERTICAL_PADDING = 5;

/** Fits the generators to the grid's rows, and has them write their labels in the unit of their fields. */
export function fitToRows(generators: MicroChartConfigurations, { dataObjects, fieldFormats }: WidgetMetadata): void {
  for (const [id, generator] of Object.entries(generators)) {
    if (!generator) continue;
    generator.paddingTop = generator.paddingBottom = VERTICAL_PADDING;
    generator.comparison = dataObjects[id]?.comparison;
    generator.labelFormatterCallback = (series, index, value, abbreviated) => {
      const field = measureOf(generator.fields, series);
      const ofMeasure = fieldFormats[field?.measureIds?.[index] ?? ''];
      return microChartLabel(value, ofMeasure ?? (field && { ...field, formatString: field.format }), abbreviated);
    };
  }
}

/** Puts all rows of a column on one scale, which includes zero. */
export function scaleToLevel(generators: MicroChartConfigurations, stats: LevelStats = {}): void {
  for (const [id, range] of Object.entries(stats)) {
    const generator = generators[id];
    if (!generator) continue;
    generator.minimum = Math.min(range?.min ?? 0, 0);
    generator.maximum = Math.max(range?.max ?? 0, 0);
  }
}
