import { SECONDARY_AXIS_AFFINITY } from 'qv/chartkit/data/axis-affinity';
import type { ChartValues, SeriesValues } from 'qv/chartkit/data/chart-values';
import type { TQChartType } from 'qv/chartkit/data/tq-chart-type';
import { TQMathUtil } from 'qv/chartkit/include/utils/tq-math-util';
import { ChartRenderingType } from 'qv/chartkit/model/chart-rendering-type';
import { CartesianChartProperties } from 'qv/chartkit/model/properties/cartesian-chart-properties';
import type { ChartProperties } from 'qv/chartkit/model/properties/chart-properties';
import { createChartProperties } from 'qv/chartkit/model/properties/create-chart-properties';
import { SERIES_SELECTORS } from 'qv/chartkit/model/properties/selectors';
import { SeriesProperties } from 'qv/chartkit/model/properties/series-properties';
import type { TQAxisContext } from 'qv/chartkit/src/axes/tq-axis-context';
import { TQContext } from 'qv/chartkit/src/charts/tq-context';
import { AxisPropertiesEvents } from 'qv/chartkit/view/events/axis-properties-events';
import { ChartEventSource } from 'qv/chartkit/view/events/chart-event-source';
import { ChartModelEvents } from 'qv/chartkit/view/events/chart-model-events';
import { ChartPropertiesEvents } from 'qv/chartkit/view/events/chart-properties-events';
import { LabelPropertiesEvents } from 'qv/chartkit/view/events/label-properties-events';
import { SeriesPropertiesEvents } from 'qv/chartkit/view/events/series-properties-events';
import type { Optional } from 'qv/utils/optional';

/**
 * The model of one chart: its type, its data, its settings and the plot context that lays the data out. Data reaches
 * the context after a short quiet time, so that a burst of changes costs one layout. A chart that animates queues its
 * later data sets instead, for its plot layer to take.
 */
export class ChartModel extends ChartEventSource {
  /** The quiet time before a commit, in milliseconds. */
  static readonly RECOMMIT_DATA_DELAY_TIME = 20;

  private type: TQChartType | null = null;
  private context: TQContext | null = null;
  private properties: ChartProperties | null = null;
  private values: ChartValues | null = null;
  private queue: ChartValues[] = [];
  private commitTimer?: number;

  constructor({ chartType }: { chartType?: TQChartType } = {}) {
    super();
    this.chartType = chartType;
  }

  get chartType(): TQChartType | null {
    return this.type;
  }

  /** Starts afresh with a new context, new settings and no data, even for the type that the model already has. */
  set chartType(type: Optional<TQChartType>) {
    if (type == null) return;
    this.dropChart();
    this.type = type;
    this.context = new TQContext();
    this.context.chartType = type;
    this.relay(this.context, ChartModelEvents.SELECTION_CHANGED);

    this.properties = createChartProperties(type);
    if (!this.properties) {
      console.warn('ChartModel: _initChartProperties: The chart type is not supported.');
      return;
    }
    this.follow(this.properties);
    this.trigger(ChartModelEvents.UPDATED);
  }

  get chartContext(): TQContext | null {
    return this.context;
  }

  get chartProperties(): ChartProperties | null {
    return this.properties;
  }

  /** The chart properties, if they are those of a chart with axes. */
  get cartesianProperties(): CartesianChartProperties | null {
    return this.properties instanceof CartesianChartProperties ? this.properties : null;
  }

  get categoryAxisContext(): TQAxisContext | null {
    return this.context?.categoryAxisContext ?? null;
  }

  get valueAxisContext(): TQAxisContext | null {
    return this.context?.valueAxisContext ?? null;
  }

  get selectedSeriesIndex(): number | null {
    return this.context?.selectedSeriesIndex ?? null;
  }

  get selectedValueIndex(): number | null {
    return this.context?.selectedValueIndex ?? null;
  }

  set selectedValueIndex(index: Optional<number>) {
    if (index != null && this.context) this.context.selectedValueIndex = index;
  }

  /** The data set that the context holds, or gets at the next commit. */
  get data(): ChartValues | null {
    return this.values;
  }

  /** The series properties are made anew for each data set: settings on the old ones have to be made again. */
  set data(data: Optional<ChartValues>) {
    if (!data) return;
    if (!this.properties) {
      console.warn(
        'ChartModel: onDataChanged(): The chart properties has not been created. (The type of the chart was not set yet?)',
      );
    } else if (this.values && this.properties.chartRenderingType !== ChartRenderingType.STATIC) {
      this.queue.push(data);
      this.trigger(ChartModelEvents.DATA_UPDATED);
    } else {
      this.values = data;
      // Sets still waiting from an animated time are older than this one.
      this.queue = [];
      this.renewSeries();
      this.requestCommit();
    }
  }

  /** The data sets that wait for an animated plot layer, oldest first. */
  get dataQueue(): readonly ChartValues[] {
    return this.queue;
  }

  /** Commits the oldest queued data set at once. */
  commitQueuedData(): void {
    if (this.queue.length === 0) return;
    this.commit();
    this.renewSeries();
  }

  /** Inserts a series, by default at the end. An index outside the series is ignored. */
  addSeries(values: Optional<SeriesValues>, index = this.values?.length ?? 0): void {
    if (!values || !this.values || !this.properties || index < 0 || index > this.values.length) return;
    const series = this.createSeries();
    this.properties.seriesProperties ??= [];
    this.properties.seriesProperties.splice(index, 0, series);
    this.properties.addSeriesProperties(series, index);
    this.values = this.values.toSpliced(index, 0, values);
    this.requestCommit();
  }

  /** Removes a series, by default the last. An index outside the series is ignored. */
  removeSeries(index = (this.values?.length ?? 0) - 1): void {
    if (!this.values?.[index]) return;
    for (const series of this.properties?.seriesProperties?.splice(index, 1) ?? []) {
      this.properties?.removeSeriesProperties(series);
    }
    this.values = this.values.toSpliced(index, 1);
    this.requestCommit();
  }

  onDataRendered(): void {
    this.properties?.clearCachedData();
  }

  onRenderingTechniqueChanged(): void {
    this.trigger(ChartModelEvents.UPDATED);
  }

  onAdornmentChanged(): void {
    this.trigger(ChartModelEvents.ADORNMENT_UPDATED);
  }

  onAxisAppearanceChanged(): void {
    this.trigger(ChartModelEvents.AXIS_UPDATED);
  }

  onLabelAppearnceChanged(): void {
    this.trigger(ChartModelEvents.LABEL_UPDATED);
  }

  onChartPaletteChanged(): void {
    this.trigger(ChartModelEvents.DATA_UPDATED);
  }

  onUpIsSettingChanged(): void {
    this.trigger(ChartModelEvents.DATA_UPDATED);
  }

  onAxisDataChanged(): void {
    this.requestCommit();
  }

  onSeriesStdChanged(): void {
    this.requestCommit();
  }

  onChartBaselineChanged(): void {
    if (this.context) this.context.valueAxisBaselineClampedAtZero = this.cartesianProperties?.baseline ?? false;
  }

  onSeriesAffinityChanged(): void {
    const series = this.properties?.seriesProperties;
    if (this.context && series) {
      const secondary = series.filter(({ affinity }) => affinity === SECONDARY_AXIS_AFFINITY);
      this.context.setSecondaryValueAxisSeriesIndices(secondary.map(({ index }) => index));
      this.context.secondaryValueAxisEnabled = true;
    }
    this.requestCommit();
  }

  onSeriesSelectionChanged(index: number): void {
    if (this.context) this.context.selectedSeriesIndex = index;
    this.trigger(ChartModelEvents.DATA_UPDATED);
    this.trigger(ChartModelEvents.SELECTION_CHANGED);
  }

  override destroy(): this {
    clearTimeout(this.commitTimer);
    this.dropChart();
    return super.destroy();
  }

  private follow(properties: ChartProperties): void {
    properties
      .on(ChartPropertiesEvents.RENDERING_TECHNIQUE_CHANGED, this.onRenderingTechniqueChanged, this)
      .on(ChartPropertiesEvents.ADORNMENT_CHANGED, this.onAdornmentChanged, this)
      .on(ChartPropertiesEvents.BASELINE_CHANGED, this.onChartBaselineChanged, this)
      .on(ChartPropertiesEvents.PALETTE_CHANGED, this.onChartPaletteChanged, this)
      .on(SeriesPropertiesEvents.AFFINITY_CHANGED, this.onSeriesAffinityChanged, this)
      .on(SeriesPropertiesEvents.SELECTION_CHANGED, (_, index) => this.onSeriesSelectionChanged(index))
      .on(SeriesPropertiesEvents.UP_IS_SETTING_CHANGED, this.onUpIsSettingChanged, this)
      .on(SeriesPropertiesEvents.STANDARD_DEV_CHANGED, this.onSeriesStdChanged, this)
      .on(AxisPropertiesEvents.APPEARANCE_UPDATED, this.onAxisAppearanceChanged, this)
      .on(AxisPropertiesEvents.DATA_UPDATED, this.onAxisDataChanged, this)
      .on(LabelPropertiesEvents.APPEARANCE_UPDATED, this.onLabelAppearnceChanged, this);
  }

  private dropChart(): void {
    this.context?.destroy();
    this.properties?.destroy().styleManager?.destroy();
    this.context = null;
    this.properties = null;
    this.values = null;
    this.queue = [];
  }

  private createSeries(): SeriesProperties {
    const series = new SeriesProperties({ selector: this.type === null ? '' : SERIES_SELECTORS[this.type] });
    series.type = this.type;
    return series;
  }

  /** Makes the series properties for the current data, and selects the same series again as far as it exists. */
  private renewSeries(): void {
    if (!this.values?.length || !this.properties) return;
    const series = this.values.map(() => this.createSeries());
    this.properties.seriesProperties = series;
    series[TQMathUtil.clampInt(this.selectedSeriesIndex ?? 0, 0, series.length - 1)].isSelected = true;
  }

  private requestCommit(): void {
    clearTimeout(this.commitTimer);
    this.commitTimer = window.setTimeout(() => this.commit(), ChartModel.RECOMMIT_DATA_DELAY_TIME);
  }

  private commit(): void {
    const { context } = this;
    if (!context) return;
    const { explicitMin = NaN, explicitMax = NaN } = this.cartesianProperties?.valueAxisProperties.at(0) ?? {};
    if (!Number.isNaN(explicitMin)) context.explicitMinimumValue = explicitMin;
    if (!Number.isNaN(explicitMax)) context.explicitMaximumValue = explicitMax;
    if (this.properties?.seriesProperties?.some((series) => series.isStandardDevOn))
      context.standardDeviationEnabled = true;

    const queued = this.queue.shift();
    this.values = queued ?? this.values;
    const counts = this.values?.map((series) => series.length) ?? [];
    context.setData(counts.length, counts, this.values);
    if (!queued) this.trigger(ChartModelEvents.DATA_UPDATED);
  }
}
