/*
 * Builds a chart's legend from growth points, an optional preview, a key of the series and the
 * values of one series. createSections reads the raw data into one chart object, from which the
 * row functions work together with the data object. A tap on a series refreshes the existing lists
 * and the preview in place instead of building the page again. The data, the formats and the
 * preview flag have to be set before the page appears, since the sections are made then.
 */
import type { DataObjectRecord } from 'platform/engine-protocol/configuration';
import { DocumentChartType } from 'qv/charts/chart-type';
import { PropertyChangeEvent } from 'qv/events/property-change-event';
import { PkData, type PkDataRecord } from 'qv/pelisk/pk-data';
import { TableViewEvent } from 'qv/ui/tableViewClasses/table-view-event';
import { DoChartData } from 'qv/veveravod/client/dto/do-chart-data';
import type { FieldFormatsById, FieldsById } from 'qv/veveravod/client/dto/do-data';
import { growthRows, labelledIn, seriesRows, valueRows } from 'qv/veveravod/client/legend/chart-legend-rows';
import { LegendPreview } from 'qv/veveravod/client/legend/legend-preview';
import { LegendList, LegendScreen } from 'qv/veveravod/client/legend/legend-screen';
import type { WidgetMetadata } from 'qv/veveravod/configuration/widget-metadata';

/** Explains a chart: between which points it measures growth, what its colours mean, and one series' values. */
export class ChartLegendViewController extends LegendScreen {
  /**
   * Without it there is no chart to read, and just the key of the series can be shown.
   */
  data?: PkDataRecord;
  /** Gives the fields and their formats when there is no `widgetMetadata`. */
  widgetViewController?: { fieldsById: FieldsById; fieldFormatsById: FieldFormatsById };
  /** Shows the chart itself too. Picking a series then makes it the data object's `labelSeries`. */
  preview = false;

  private readonly widgetMetadata?: WidgetMetadata;
  /**
   * The series asked for. The one first shown as selected can differ, as labelledIn has the last
   * word on that.
   */
  private seriesIndex = 0;

  constructor({ widgetMetadata }: { widgetMetadata?: WidgetMetadata } = {}) {
    super('chart-legend-view-controller');
    this.widgetMetadata = widgetMetadata;
  }

  /** Every assignment raises "propertyChange". */
  get selectedSeriesIndex(): number {
    return this.seriesIndex;
  }

  /**
   * Stores first and raises the event after, so listeners already read the new index. The lists
   * are not redrawn from here; the tap handler does that itself.
   */
  set selectedSeriesIndex(value: number) {
    const change = new PropertyChangeEvent({ path: 'selectedSeriesIndex', oldValue: this.seriesIndex, value });
    this.seriesIndex = value;
    this.trigger(PropertyChangeEvent.PROPERTY_CHANGE, change);
  }

  protected createSections(dataObject: DataObjectRecord): HTMLElement[] {
    const chart = this.readChart(dataObject);
    const selected = chart ? labelledIn(chart, this.seriesIndex) : this.seriesIndex;
    const growth = chart ? growthRows(chart, dataObject, selected) : [];
    // A function, so that the list is created and owned only when there are rows for it.
    const growthList = () => this.own(new LegendList('trends-view', growth)).el;
    const preview = chart && this.preview ? this.own(new LegendPreview(dataObject, chart)) : undefined;
    // Created even when it has no rows, because the handler below is bound to it. It is then left
    // out of the page.
    const series = this.own(new LegendList('series-legend', seriesRows(chart, dataObject, selected)));
    // A pie's key already gives the value of each slice, so a second list would repeat it.
    const hasValues = chart && dataObject.chartType !== DocumentChartType.PIE_CHART;
    const values = hasValues && this.own(new LegendList('data-legend', valueRows(chart, dataObject, selected)));

    series.onRow(TableViewEvent.CELL_TAPPED, ({ selected }, index) => {
      // This is the tapped row's own flag, not the index above. Undefined marks a row that cannot
      // be picked, such as a pie's slice.
      if (selected === undefined) return;
      this.selectedSeriesIndex = index;
      // Writes labelSeries into the caller's data object, but only with a preview: without one,
      // the argument is not even evaluated. It has to precede seriesRows, which reads labelSeries
      // to find out what is drawn.
      preview?.configure(Object.assign(dataObject, { labelSeries: index }));
      series.show(seriesRows(chart, dataObject, index));
      if (values) values.show(valueRows(chart, dataObject, index));
      // The new series can have more or fewer points, so the page's height has to be measured
      // again.
      this.layout();
    });
    return [
      ...(growth.length > 0 ? [this.heading('veveravod_client.Growth Calculated'), growthList()] : []),
      ...[preview, series.rows.length > 0 && series, values].flatMap((view) => (view ? view.el : [])),
    ];
  }

  private readChart({ chartType }: DataObjectRecord): DoChartData | undefined {
    const { data, widgetMetadata, widgetViewController } = this;
    // Fields and formats fall back separately, so metadata that has only one of them still gets
    // the other from the view controller.
    const fields = widgetMetadata?.fields ?? widgetViewController?.fieldsById;
    const formats = widgetMetadata?.fieldFormats ?? widgetViewController?.fieldFormatsById;
    return data && DoChartData.initWithPeliskData(new PkData(data), fields, formats, chartType);
  }
}
