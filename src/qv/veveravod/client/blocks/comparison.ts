/*
 * Plots the numbers of an inline configuration in a chart and writes a read-out of the selected
 * point beside it. When the data provider is hydrated, `plot` fills the chart model, which the
 * chart view draws. The model reports selections back through an event; the handler stores them as
 * two indexes, and `render` turns these into the texts of the labels. A configuration without a
 * `chartType` is a comparison of one value with its target, and both plotting and read-out branch
 * on that.
 */
import { sum, sumBy } from 'es-toolkit';
import type { DataObjectRecord } from 'platform/engine-protocol/configuration';
import { ChartTypeServerClientMap, TQChartType } from 'qv/chartkit/data/tq-chart-type';
import { ChartModel } from 'qv/chartkit/model/chart-model';
import { ChartView } from 'qv/chartkit/view/chart-view';
import { ChartModelEvents } from 'qv/chartkit/view/events/chart-model-events';
import { DocumentChartType } from 'qv/charts/chart-type';
import { NumberFormatter2 } from 'qv/data/formatters/number-formatter';
import { type Changes, hasChanged } from 'qv/ui/viewClasses/validating-view';
import { BlockContentBase } from 'qv/veveravod/client/blocks/block-content-base';
import type { ChartContentOptions } from 'qv/veveravod/client/blocks/cartesian-chart';
import { ChartLabels } from 'qv/veveravod/client/blocks/classic/chart-labels';
import type { ReadOut } from 'qv/veveravod/client/blocks/classic/read-out';
import chartTemplate from 'templates/qv/veveravod/client/blocks/cartesian-chart.html';

/** The older shape of a configuration, which carries its own numbers. */
export interface InlineConfiguration extends DataObjectRecord {
  /** By series. The points of a scatter or bubble chart are lists. */
  chartData?: (number | number[])[][];
  value?: number;
  target?: number;
  targetLabel?: string;
  explicitMin?: number;
  explicitMax?: number;
}

/**
 * Plotted when a configuration names a chart type but has no `chartData`.
 */
const PLACEHOLDER_DATA = [[1, 2, 3, 10, 2, 4, 15, 3, 1]];

/**
 * The second half of the pattern is for negative amounts, which go in parentheses: -1234.5 reads
 * ($1,234.50).
 */
const amount = (value?: number) =>
  NumberFormatter2.format(value, { formatString: '¤#,##0.00;(¤#,##0.00)', currencySymbol: '$' });
/**
 * Takes a fraction, not a percentage: 0.25 reads 25.00%.
 */
const percentage = (fraction: number) => NumberFormatter2.format(fraction, { formatString: '0.00%;-0.00%' });
/**
 * A point may be a list, whose numbers are joined: [3, 4] reads "$3.00, $4.00". A missing point
 * gives an empty text.
 */
const amounts = (value?: number | number[]) => (value ? [value].flat().map(amount).join(', ') : '');

function readOutOf(config: InlineConfiguration, series: number, index: number): ReadOut {
  const { chartType, chartData = [], value, target } = config;
  if (!chartType) {
    // The deviation from the target: 120 against 100 gives 1.2 - 1, shown as 20.00%.
    const percent = percentage(Number(value) / Number(target) - 1);
    return {
      field: config.valueLabel,
      value: amounts(value),
      total: config.targetLabel,
      totalValue: amount(target),
      percent,
    };
  }
  const title = config.series?.[series]?.title;
  // Names are built from positions that count from one: series 0 and index 2 give "s1_f3".
  if (chartType !== DocumentChartType.PIE_CHART) {
    return { field: `s${series + 1}_f${index + 1}`, value: amounts(chartData[series]?.[index]), total: title };
  }
  const wedges = chartData[0]?.flat() ?? [];
  // The share is taken of the sum of absolute values, while the total shown is the signed sum.
  // Wedges of 30 and -10 give the first 30 / 40, so 75.00%, beside a total of $20.00.
  const percent = percentage(wedges[index] / sumBy(wedges, Math.abs));
  return { field: title, value: amounts(wedges[index]), totalValue: amount(sum(wedges)), percent };
}

/** Shows a comparison or a chart whose numbers are in its configuration. `CartesianChart` shows those of a document. */
export class ComparisonContent extends BlockContentBase {
  private readonly chartModel: ChartModel;
  /**
   * A model that was passed in belongs to its giver and must outlive this content.
   */
  private readonly ownsModel: boolean;
  private readonly chartView: ChartView;
  private readonly labels = new ChartLabels(this.$el);
  private readonly selection = { selectedSeriesIndex: 0, selectedValueIndex: 0 };

  constructor(options: ChartContentOptions = {}) {
    super({ ...options, tmpl: chartTemplate });
    const chartModel = options.chartModel ?? new ChartModel({ chartType: TQChartType.BAR_COMPARE });
    this.ownsModel = !options.chartModel;
    // The same handler and context have to be given to `off` in `destroy`, or a shared model would
    // keep calling this object.
    this.chartModel = chartModel.on(ChartModelEvents.SELECTION_CHANGED, this.selectionChangeHandler, this);
    this.chartView = new ChartView({ container: this.$el.find('.chart-view-container')[0], chartModel });
  }

  get selectedSeriesIndex(): number {
    return this.selection.selectedSeriesIndex;
  }

  set selectedSeriesIndex(series: number) {
    this.change(this.selection, 'selectedSeriesIndex', series);
  }

  get selectedValueIndex(): number {
    return this.selection.selectedValueIndex;
  }

  set selectedValueIndex(index: number) {
    this.change(this.selection, 'selectedValueIndex', index);
  }

  /**
   * Hides the chart's element alone; the labels are not touched.
   */
  override set isVisible(visible: boolean) {
    this.chartView.el?.style.setProperty('display', visible ? 'block' : 'none');
  }

  override get isSelected(): boolean {
    return this.chartView.selectionEnabled;
  }

  /**
   * The chart view holds this flag, so there is no second copy to keep in step.
   */
  override set isSelected(selected: boolean) {
    this.chartView.selectionEnabled = selected;
  }

  override render(changes: Changes): void {
    super.render(changes);
    if (!this.config || !hasChanged(changes, 'selectedSeriesIndex', 'selectedValueIndex')) return;
    this.labels.show(readOutOf(this.config, this.selectedSeriesIndex, this.selectedValueIndex));
  }

  override layout(): void {
    super.layout();
    this.chartView.layout();
  }

  /**
   * The view goes before the model it draws from. The listener is removed in either case, but the
   * model is destroyed only if it was made here.
   */
  override destroy(): this {
    this.chartView.destruct();
    this.chartModel.off(ChartModelEvents.SELECTION_CHANGED, this.selectionChangeHandler, this);
    if (this.ownsModel) this.chartModel.destroy();
    return super.destroy();
  }

  protected override dataProviderHydrated(): void {
    if (this.config) this.plot(this.config);
    this.invalidateProperty();
  }

  private plot({
    chartType,
    chartData,
    value,
    target,
    explicitMin = NaN,
    explicitMax = NaN,
  }: InlineConfiguration): void {
    const model = this.chartModel;
    model.chartType = chartType ? ChartTypeServerClientMap[chartType] : TQChartType.BAR_COMPARE;
    if (!chartType) {
      // Only a comparison takes limits from its configuration. NaN stands for one that is not
      // given.
      model.chartContext?.setExplicitMinValue(explicitMin);
      model.chartContext?.setExplicitMaxValue(explicitMax);
    }
    // A comparison is plotted as one series of two points, the value first: 80 against 100 becomes
    // [[80, 100]].
    model.data = chartType ? (chartData ?? PLACEHOLDER_DATA) : [[value, target]];
  }

  private selectionChangeHandler(): void {
    const { chartType, selectedSeriesIndex, selectedValueIndex } = this.chartModel;
    // A missing or negative index, as when nothing is selected, falls back to the first point, so
    // the read-out has a position to show.
    this.selectedValueIndex = Math.max(0, selectedValueIndex ?? 0);
    // In a pie the wedge's index serves as the series index too, since the read-out takes a
    // wedge's title from `config.series`. The value index must therefore be stored first.
    this.selectedSeriesIndex = chartType === TQChartType.PIE ? this.selectedValueIndex : (selectedSeriesIndex ?? 0);
  }
}
