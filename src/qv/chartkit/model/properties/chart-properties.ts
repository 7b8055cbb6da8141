import type { TQChartType } from 'qv/chartkit/data/tq-chart-type';
import { ChartRenderingType } from 'qv/chartkit/model/chart-rendering-type';
import { LabelProperties } from 'qv/chartkit/model/properties/label-properties';
import { Selectors } from 'qv/chartkit/model/properties/selectors';
import type { SeriesProperties } from 'qv/chartkit/model/properties/series-properties';
import { StyledProperties } from 'qv/chartkit/model/properties/styled-properties';
import { ChartPropertiesEvents } from 'qv/chartkit/view/events/chart-properties-events';
import { LabelPropertiesEvents } from 'qv/chartkit/view/events/label-properties-events';
import { SeriesPropertiesEvents } from 'qv/chartkit/view/events/series-properties-events';
import { ChartPalette, DEFAULT_PALETTE_ID } from 'qv/chartkit/view/utils/chart-palette';
import type { Optional } from 'qv/utils/optional';

/** After this many series the colours start again. */
const PALETTE_CYCLE = 10;

/**
 * The settings of a chart as a whole, and the hub for the events of its series: it raises again what the model has to
 * hear, and keeps only one series selected.
 */
export class ChartProperties extends StyledProperties {
  chartType: TQChartType | null;
  title: string | null = null;

  private renderingType: ChartRenderingType = ChartRenderingType.STATIC;
  private ownPalettes = ChartPalette.getDefaultForId(DEFAULT_PALETTE_ID);
  private series: SeriesProperties[] | null = null;
  private replacedSeries: SeriesProperties[] | null = null;

  constructor(options: { chartType?: TQChartType; selector?: string } = {}) {
    super(options);
    this.chartType = options.chartType ?? null;
  }

  get chartRenderingType(): ChartRenderingType {
    return this.renderingType;
  }

  set chartRenderingType(value: Optional<ChartRenderingType>) {
    if (value == null) return;
    this.renderingType = value;
    this.trigger(ChartPropertiesEvents.RENDERING_TECHNIQUE_CHANGED);
  }

  get palettes(): ChartPalette {
    return this.ownPalettes;
  }

  /** A series for which the new palette is too short keeps its colours. */
  set palettes(palettes: Optional<ChartPalette>) {
    if (!palettes) return;
    if (palettes !== this.ownPalettes) {
      this.ownPalettes = palettes;
      for (const series of this.series ?? []) this.paint(series);
    }
    this.trigger(ChartPropertiesEvents.PALETTE_CHANGED);
  }

  get seriesProperties(): SeriesProperties[] | null {
    return this.series;
  }

  /** Numbers the series, and gives each its colours, the style manager and, if it has none, a shared label. */
  set seriesProperties(list: Optional<SeriesProperties[]>) {
    if (!list) return;
    for (const series of this.series ?? []) this.release(series);
    [this.replacedSeries, this.series] = [this.series, list];
    const label = this.createLabel(Selectors.X_LABEL);
    for (const [index, series] of list.entries()) {
      this.adopt(series, index);
      series.labelProperties ??= label;
    }
  }

  /** The series of the data set before, until the new one has been drawn. */
  get oldSeriesProperties(): SeriesProperties[] | null {
    return this.replacedSeries;
  }

  clearCachedData(): void {
    this.replacedSeries = null;
  }

  /** Takes in a series that the caller has inserted into `seriesProperties`. The others keep their colours. */
  addSeriesProperties(series: SeriesProperties, index: number): void {
    this.adopt(series, index);
    this.renumber();
  }

  /** Lets go of a series that the caller has taken out of `seriesProperties`. */
  removeSeriesProperties(series: SeriesProperties): void {
    this.release(series);
    this.renumber();
  }

  onSeriesSelectionChanged(index: number): void {
    for (const series of this.series ?? []) {
      if (series.index !== index) series.setSelected(false);
    }
    this.trigger(SeriesPropertiesEvents.SELECTION_CHANGED, index);
  }

  onSeriesPaletteChanged(): void {
    this.trigger(ChartPropertiesEvents.PALETTE_CHANGED);
  }

  onSeriesUpIdSettingChanged(): void {
    this.trigger(SeriesPropertiesEvents.UP_IS_SETTING_CHANGED);
  }

  /** Of interest only to a chart with value axes. */
  onSeriesAffinityChanged(): void {}

  protected createLabel(selector: string): LabelProperties {
    const label = new LabelProperties({ selector });
    label.styleManager = this.styleManager;
    return label;
  }

  protected override onStyleManagerSet(): void {
    for (const series of this.series ?? []) series.styleManager = this.styleManager;
  }

  private paint(series: SeriesProperties): void {
    series.palette = this.ownPalettes.seriesPalettes[series.index % PALETTE_CYCLE];
  }

  private adopt(series: SeriesProperties, index: number): void {
    series.index = index;
    series.styleManager = this.styleManager;
    // Before listening: the first colours are no change.
    this.paint(series);
    series.on(SeriesPropertiesEvents.SELECTION_CHANGED, (_, selected) => this.onSeriesSelectionChanged(selected), this);
    series.on(SeriesPropertiesEvents.AFFINITY_CHANGED, this.onSeriesAffinityChanged, this);
    series.on(SeriesPropertiesEvents.UP_IS_SETTING_CHANGED, this.onSeriesUpIdSettingChanged, this);
    series.on(SeriesPropertiesEvents.PALETTE_CHANGED, this.onSeriesPaletteChanged, this);
    this.relay(series, SeriesPropertiesEvents.STANDARD_DEV_CHANGED, LabelPropertiesEvents.APPEARANCE_UPDATED);
  }

  private release(series: SeriesProperties): void {
    this.stopListening(series, ...Object.values(SeriesPropertiesEvents), LabelPropertiesEvents.APPEARANCE_UPDATED);
  }

  private renumber(): void {
    for (const [index, series] of this.series?.entries() ?? []) series.index = index;
  }
}
