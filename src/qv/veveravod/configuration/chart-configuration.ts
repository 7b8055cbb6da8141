/*
 * Holds the settings that say how one micro chart is drawn, on top of the id, type and title that
 * it inherits.
 */
import type { ChartTypeName, SeriesRecord } from 'platform/engine-protocol/configuration';
import type { TQPalette } from 'qv/chartkit/data/tq-palette';
import type { AxisConfiguration } from 'qv/veveravod/configuration/axis-configuration';
import { DataObjectConfiguration } from 'qv/veveravod/configuration/data-object-configuration';
import type { IndicatorConfiguration } from 'qv/veveravod/configuration/indicator-configuration';

export type LabelFormatter = (seriesIndex: number, valueIndex: number, value: number, abbreviated: boolean) => string;

/** How a micro chart is drawn. */
export class ChartConfiguration extends DataObjectConfiguration {
  /**
   * Starts as null, as does the formatter below. The `declare` members emit no initializer, so a
   * new configuration lacks them until they are assigned.
   */
  chartPalette: TQPalette | null = null;
  labelFormatterCallback: LabelFormatter | null = null;
  declare chartType?: ChartTypeName | 'DATA_BARS';
  declare series?: SeriesRecord[];
  declare indicators?: IndicatorConfiguration[];
  declare valueAxis?: AxisConfiguration;
}
