/*
 * Draws a single number as a bar by wrapping it in a one-cell table for a `DynamicChart`. Setting
 * `data` only marks the cell as changed; `render` then builds the table and fixes the axis to
 * `minimum` and `maximum`, so that bars in different rows can be compared.
 */
import { setProperties } from 'platform/set-properties';
import { DynamicChart } from 'qv/chartkit/view/dynamic/DynamicChart';
import { Extrema } from 'qv/chartkit/view/dynamic/data/Extrema';
import { SimpleChartData } from 'qv/chartkit/view/dynamic/data/simple-chart-data';
import { ChartDef } from 'qv/chartkit/view/dynamic/definition/ChartDef';
import { ChartStyleDef } from 'qv/chartkit/view/dynamic/definition/ChartStyleDef';
import { ChartType } from 'qv/chartkit/view/dynamic/definition/ChartType';
import { ArrayTable } from 'qv/collections/array-table';
import type { CellData } from 'qv/collections/cell-data';
import { DataTable } from 'qv/collections/data-table';
import { dataColorOf } from 'qv/styles/skin';
import { PixiView, type PixiViewOptions } from 'qv/ui/pixi-view';
import { type Changes, hasChanged } from 'qv/ui/viewClasses/validating-view';
import { ColorUtil } from 'qv/utils/color-util';

/** One bar of a table block, on the scale that all of its rows share. */
export class BlockDataBarCell extends PixiView {
  /** Set both before `data`. */
  minimum = 0;
  /**
   * A plain field that invalidates nothing: a new limit shows only after `data` is set again.
   */
  maximum = 0;

  private readonly chart: DynamicChart;
  private cell?: CellData;

  constructor(options: PixiViewOptions = {}) {
    super(options);
    // The colour is looked up from the current cell each time the chart asks, so one style
    // definition serves all later values.
    const valueColorCallback = () => ColorUtil.rgbToRGBA(ColorUtil.hexString2HexNumber(dataColorOf(this.cell?.v)));
    const styleDef = new ChartStyleDef({ valueColorCallback });
    this.chart = new DynamicChart(new ChartDef({ chartType: ChartType.DataBar, styleDef }), this.renderer);
    this.addChild(this.chart);
  }

  get data(): CellData | undefined {
    return this.cell;
  }

  /**
   * There is no test for equality, so setting the same cell again still redraws it, with the
   * limits of that moment.
   */
  set data(cell: CellData | undefined) {
    this.cell = cell;
    this.invalidateProperty('data');
  }

  override render(changes: Changes): void {
    super.render(changes);
    if (!hasChanged(changes, 'data')) return;
    const table = new ArrayTable<number | null>();
    // Text and missing values become null, so the chart gets no number for them.
    table.setItemAt(typeof this.cell?.v === 'number' ? this.cell.v : null, 0, 0);
    // Made once per render and captured below, so the chart's axis stays fixed even if the limits
    // change afterwards.
    const extrema = new Extrema(this.minimum, this.maximum);
    this.chart.data = setProperties(new SimpleChartData(new DataTable(table)), { explicitAxisExtrema: () => extrema });
  }

  override layout(): void {
    super.layout();
    this.chart.width = this.pixelWidth;
    this.chart.height = this.pixelHeight;
  }

  override destroy(): this {
    this.chart.destroy();
    return super.destroy();
  }
}
