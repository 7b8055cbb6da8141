/*
 * Shows one column's values as bars, one MicroChartView to a row, with the row handling inherited
 * from RowPane. The views share one generator and one number formatter, so bar height, padding and
 * format are set once for the column. A fill sets colours and range at once, and the value when
 * the row's record arrives; layout adjusts the shared generator and then invalidates the renderers
 * that draw with it.
 */
import { MicroChartGenerator } from 'qv/chartkit/view/layers/plot/micro-chart-generator';
import { MicroChartLabelCell } from 'qv/chartkit/view/layers/plot/micro-chart-label-cell';
import { MicroChartView } from 'qv/chartkit/view/layers/plot/micro-chart-view';
import { FormFactor } from 'qv/data/device/form-factor';
import { NumberFormatter2 } from 'qv/data/formatters/number-formatter';
import type { OrlaniDataNode } from 'qv/data/orlani-data-node';
import { dataBarConfiguration } from 'qv/utils/micro-chart-util';
import type { WidgetMetadata } from 'qv/veveravod/configuration/widget-metadata';
import type { LevelStats } from 'qv/widgets/stravel/data/micro-chart-columns';
import { cellValueOf, withRowRecord } from 'qv/widgets/stravel/data/row-records';
import type { ColumnObject } from 'qv/widgets/stravel/data/stravel-columns-collection';
import { rowColors } from 'qv/widgets/stravel/row-colors';
import { RowPane, type RowPaneOptions } from 'qv/widgets/stravel/row-pane';

export interface StravelNumericColumnsOptions extends RowPaneOptions {
  widgetMetadata: WidgetMetadata;
  column: ColumnObject;
  /** The ranges of the level that the grid shows at present. */
  currentStats(): LevelStats | undefined;
}

type BarView = MicroChartView<MicroChartLabelCell>;

const BAR_HEIGHT = 20;
const DEFAULT_RANGE = { min: 0, max: 20 };

/** One numeric column of a flat grid as bars, laid over the rows. */
export class StravelNumericColumns extends RowPane<BarView> {
  private readonly generator = MicroChartGenerator.initWithConfiguration(dataBarConfiguration());
  private readonly numberFormatter = new NumberFormatter2();
  private readonly shownNodes = new WeakMap<BarView, OrlaniDataNode>();

  constructor(private readonly options: StravelNumericColumnsOptions) {
    super(options);
    this.generator.dataBarHeight = BAR_HEIGHT;
    this.generator.paddingRight = 0;
    this.numberFormatter.applyFormat(options.widgetMetadata.fieldFormats[options.column.id]);
  }

  override layout(): void {
    const { generator, pixelWidth, pixelHeight } = this;
    // Half the shorter side less the label's width, but not below 0: at 200 by 600 with a label of
    // 60 the padding is 100 - 60 = 40, while at a width of 100 it is 0.
    generator.paddingLeft = Math.max(0, Math.min(pixelWidth, pixelHeight) / 2 - generator.expandedLabelWidth);
    super.layout();
    this.invalidateRenderers();
  }

  protected createItem(): BarView {
    const cell = new MicroChartLabelCell(this.generator, this.renderer);
    cell.numberFormatter = this.numberFormatter;
    return new MicroChartView(cell);
  }

  protected fill(view: BarView, node: OrlaniDataNode, index: number): void {
    const { column, widgetMetadata, currentStats } = this.options;
    const look = { ...rowColors(true, index), formFactor: FormFactor.getCurrent() };
    // Later sources win, so the level's range replaces the default of 0 to 20, which stays when
    // the column has no stats. The null data takes the place of the previous row's value until the
    // new one comes.
    Object.assign(view.cell, look, DEFAULT_RANGE, currentStats()?.[column.id], { data: null });
    // Noted before the record is asked for, so an immediate answer passes the check below, while a
    // late one for a node that the view has since left is dropped.
    this.shownNodes.set(view, node);
    withRowRecord(node, column, widgetMetadata, (record) => {
      const { value } = cellValueOf(record, column);
      if (this.shownNodes.get(view) === node && typeof value === 'number') view.cell.data = [[value]];
    });
  }
}
