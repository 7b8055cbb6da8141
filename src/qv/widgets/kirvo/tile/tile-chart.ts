/*
 * Charts an indicator's series and links the marked period with its owner in both directions.
 * `show` takes an item, feeds the chart if the record or chart type is new, and then marks the
 * item's selected period. A selection made in the chart comes back through the handler and is
 * passed to `onSelect` as a period index. The mark's colour is worked out from the item last
 * shown.
 */
import type { DataRecord } from 'platform/engine-protocol/data';
import { setProperties } from 'platform/set-properties';
import { ChartDef } from 'qv/chartkit/view/dynamic/definition/ChartDef';
import { ChartType } from 'qv/chartkit/view/dynamic/definition/ChartType';
import { KirvoSelectionHandler } from 'qv/chartkit/view/dynamic/selection/KirvoSelectionHandler';
import { SeriesSelection } from 'qv/chartkit/view/dynamic/selection/SeriesSelection';
import { FieldFormat } from 'qv/data/formatters/field-format';
import { KirvoChartType } from 'qv/widgets/kirvo/data/kirvo-chart-type';
import { KirvoUtil } from 'qv/widgets/kirvo/data/kirvo-util';
import { KpiChartData, percentFormat } from 'qv/widgets/kirvo/data/kpi-chart-data';
import type { KpiItem } from 'qv/widgets/kirvo/data/kpi-item';
import { DynamicChartView } from 'qv/widgets/kirvo/dynamic-chart-view';

function chartTypeOf(item: KpiItem): ChartType {
  // Only the measure chart depends on whether periods are compared; the other types are plain
  // columns.
  if (item.selectedChartType !== KirvoChartType.MEASURE) return ChartType.Column;
  return item.comparesPeriods ? ChartType.Area : ChartType.Combo;
}

/** The chart of an expanded tile, with the selected period marked in its alert colour. */
export class TileChart extends DynamicChartView {
  private readonly handler = new KirvoSelectionHandler();
  private item?: KpiItem;
  private fed?: { record?: DataRecord; type: KirvoChartType };

  constructor(onSelect: (period: number) => void) {
    super({ chartDef: new ChartDef({ chartType: ChartType.Combo, styleDef: KirvoUtil.getChartStyleDef() }) });
    this.chart.selectionHandler = this.handler;
    this.handler.valueOffset = -1;
    this.handler.selectionCallback = ([entry]) => {
      const period = entry.valueIndices.at(-1);
      // The last index of the first entry counts, so [2, 5] reports 5. An empty list or a negative
      // index reports nothing, while 0 is a valid period and must pass.
      if (period !== undefined && period >= 0) onSelect(period);
    };
    this.colorCallback = () => KirvoUtil.getAlertColor(this.item?.comparison, this.item?.base, this.item?.target, true);
  }

  /** Feeds the chart only when the series have changed; another period just moves the mark. */
  show(item: KpiItem): void {
    const { data: record, selectedChartType: type } = item;
    // Stored even when the series are unchanged, because the colour callback reads it whenever it
    // is called.
    this.item = item;
    // Records are compared by identity. On the first call `fed` is undefined, so the type differs
    // and the chart is fed even if the item has no record.
    if (record !== this.fed?.record || type !== this.fed?.type) {
      this.fed = { record, type };
      this.chart.chartDef = setProperties(this.chart.chartDef, { chartType: chartTypeOf(item) });
      const showsFractions = type === KirvoChartType.PERCENT || FieldFormat.isPercentage(item.format);
      const format = showsFractions ? percentFormat(item.format) : item.format;
      this.data = new KpiChartData(item.seriesData, { format, labels: item.xAxisLabels });
    }
    this.select(item.selectedValueIndex);
  }

  /**
   * Marks one period of the first series. The stored item is left alone, so the colour still
   * follows the item last given to `show`.
   */
  select(period: number): void {
    this.handler.setExplicitSelection([new SeriesSelection(0, [period])]);
  }
}
