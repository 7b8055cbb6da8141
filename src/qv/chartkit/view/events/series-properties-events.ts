import type { TQSeriesPalette } from 'qv/chartkit/data/tq-series-palette';
import type { ChartColorRgba } from 'qv/chartkit/view/utils/chart-color-rgba';
import type { EventType } from 'qv/events/event-source';

/** The events of a series' settings. */
export const SeriesPropertiesEvents = {
  INDEX_CHANGED: 'chartSeriesPropertiesIndexChanged',
  SELECTION_CHANGED: 'chartSeriesPropertiesSelectionChanged' as EventType<[index: number]>,
  STANDARD_DEV_CHANGED: 'chartSeriesPropertiesStandardDevChanged',
  AFFINITY_CHANGED: 'chartSeriesPropertiesAffinityChanged',
  UP_IS_SETTING_CHANGED: 'chartSeriesPropertiesUpIsSettingChanged',
  APPEARANCE_CHANGED: 'chartSeriesPropertiesAppearanceChanged',
  PALETTE_CHANGED: 'chartSeriesPropertiesPaletteChanged' as EventType<
    [index: number, palette: TQSeriesPalette<ChartColorRgba>]
  >,
} as const;
