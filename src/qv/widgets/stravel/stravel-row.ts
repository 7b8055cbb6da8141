import { isEqual } from 'es-toolkit';
import { Container } from 'pixi.js-legacy';
import type { LevelRecord } from 'platform/engine-protocol/configuration';
import { BoxGraphics } from 'platform/scene/box-graphics';
import type { MicroChartCell } from 'qv/chartkit/view/layers/plot/micro-chart-cell';
import { DataObjectTypes } from 'qv/data/data-object-types';
import { OrlaniDataNode } from 'qv/data/orlani-data-node';
import { Alignment } from 'qv/layout/alignment';
import { PkFieldType } from 'qv/pelisk/pk-field-type';
import type { LayoutAttributes } from 'qv/ui/layouts/layout-attributes';
import { PixiView } from 'qv/ui/pixi-view';
import { MicroChartUtil } from 'qv/utils/micro-chart-util';
import { DoMicroChartData } from 'qv/veveravod/client/dto/do-micro-chart-data';
import type { WidgetMetadata } from 'qv/veveravod/configuration/widget-metadata';
import { cellValueOf, type RowRecord, TRANSFORMER_ID, withRowRecord } from 'qv/widgets/stravel/data/row-records';
import type { ColumnObject, StravelColumnsCollection } from 'qv/widgets/stravel/data/stravel-columns-collection';
import {
  type GridCell,
  StravelRowRendererProvider,
  type StravelRowRendererProviderOptions,
} from 'qv/widgets/stravel/data/stravel-row-renderer-provider';
import { SingleValueCell } from 'qv/widgets/stravel/pixi/single-value-cell';
import { StravelSizes } from 'qv/widgets/stravel/pixi/stravel-sizes';
import { StravelStyles } from 'qv/widgets/stravel/pixi/stravel-styles';
import { type RowColors, rowColors } from 'qv/widgets/stravel/row-colors';

/** Which level the grid shows, and which levels there are. */
export interface DepthSource {
  readonly currentLevel: number;
  readonly levelsConfiguration: readonly LevelRecord[];
}

export interface StravelRowOptions extends StravelRowRendererProviderOptions {
  columns: StravelColumnsCollection;
  widgetMetadata: WidgetMetadata;
  depthSource: DepthSource;
}

type RowType = 'row' | 'sticky' | 'striped';

/**
 * One row of the grid. It keeps its cells when it goes to another node, and fills a cell only while that is in view,
 * so neither direction of scrolling rewrites more than what comes into view.
 */
export class StravelRow extends PixiView {
  static readonly TYPE_ROW = 'row';
  static readonly TYPE_STICKY = 'sticky';
  static readonly TYPE_STRIPED = 'striped';
  static readonly TRANSFORMER_ID = TRANSFORMER_ID;

  private readonly background = this.displayObject.addChild(new BoxGraphics());
  /** Holds the cells at their places in the whole width of the grid. */
  readonly content = this.displayObject.addChild(new Container());
  readonly rendererProvider: StravelRowRendererProvider;

  private node?: OrlaniDataNode;
  private colors?: RowColors;
  private slots: readonly LayoutAttributes[] = [];
  /** The cells that show the present node, or are waiting for its record. */
  private filled = new WeakSet<GridCell>();

  constructor(
    private readonly options: StravelRowOptions,
    private readonly rowType: RowType = StravelRow.TYPE_ROW,
  ) {
    super(options);
    this.rendererProvider = new StravelRowRendererProvider(options, this.content);
  }

  /** Goes to a node. Its cells are filled by the next `showColumns`. */
  showNode(node: OrlaniDataNode, index: number): void {
    const colors = rowColors(this.rowType === StravelRow.TYPE_STRIPED, index, node.depth);
    if (!isEqual(colors, this.colors)) this.invalidateLayout();
    this.colors = colors;
    this.node = node;
    this.filled = new WeakSet();
    this.slots = [];
  }

  /** @param slots the columns in view; as long as it is the same list, this only moves the cells. */
  showColumns(slots: readonly LayoutAttributes[], scrollPosition: number): void {
    this.content.x = -scrollPosition;
    this.content.visible = slots.length > 0;
    const { node, rendererProvider } = this;
    if (!node || slots === this.slots) return;
    this.slots = slots;

    const inView = new Set<GridCell>();
    for (const { path, x, width } of slots) {
      const column = this.options.columns.visibleColumnObjects[path[0]];
      const cell = Object.assign(rendererProvider.getRenderer(column), { x, width, height: StravelStyles.ROW_HEIGHT });
      inView.add(cell);
      if (!this.filled.has(cell)) this.load(cell, column, node);
      cell.validate();
    }
    for (const cell of rendererProvider.renderers) cell.visible = inView.has(cell);
    rendererProvider.trim();
  }

  /** Drops the cells, so that the next `showColumns` makes them anew, even for the list that it had last. */
  forgetColumns(): void {
    this.rendererProvider.empty();
    this.slots = [];
  }

  override layout(): void {
    super.layout();
    const { colors, pixelWidth: width, pixelHeight: height } = this;
    if (!colors || this.destroyed) return;
    this.background.clear().beginFill(colors.backgroundColor).drawRect(0, 0, width, height);
    this.background
      .beginFill(colors.borderColor, colors.borderOpacity)
      .drawRect(0, height - 1, width, 1)
      .endFill();
  }

  override destroy(): this {
    if (this.destroyed) return this;
    this.filled = new WeakSet();
    this.rendererProvider.empty();
    this.background.destroy();
    return super.destroy();
  }

  private load(cell: GridCell, column: ColumnObject, node: OrlaniDataNode): void {
    const { filled } = this;
    filled.add(cell);
    cell.pending = true;
    withRowRecord(node, column, this.options.widgetMetadata, (record) => {
      // The answer may arrive after the row has gone to another node, or the cell has been dropped.
      if (filled !== this.filled || cell !== this.rendererProvider.peekRenderer(column)) return;
      if (cell instanceof SingleValueCell) this.fillValue(cell, column, record);
      else this.fillChart(cell.cell, column, record, node);
      cell.pending = false;
      cell.validate();
    });
  }

  private fillValue(cell: SingleValueCell, column: ColumnObject, record: RowRecord): void {
    const data = cellValueOf(record, column);
    const isFigure = column.type !== DataObjectTypes.TABLE && !PkFieldType.isString(data.format?.dataType);
    const alignsRight = isFigure && this.rowType === StravelRow.TYPE_STRIPED;
    cell.fieldType = this.options.widgetMetadata.fields[column.id]?.dataType;
    cell.hAlign = alignsRight ? Alignment.RIGHT : Alignment.CENTER;
    cell.paddingRight = alignsRight ? StravelSizes.HEADING_PADDING : 0;
    cell.data = data;
  }

  private fillChart(cell: MicroChartCell, column: ColumnObject, record: RowRecord, node: OrlaniDataNode): void {
    const { fields, data, target } = record instanceof DoMicroChartData ? record : new DoMicroChartData();
    const { dataBarIndex } = column;
    const { currentLevel, levelsConfiguration } = this.options.depthSource;
    const level = OrlaniDataNode.nodeDepthToLevel(node.depth ?? 1, levelsConfiguration) ?? currentLevel;
    // The record of a set of data bars has one field for them all, but each bar may be in a unit of its own.
    cell.fields = dataBarIndex === undefined ? fields : column.fields?.slice(dataBarIndex, dataBarIndex + 1);
    cell.data = dataBarIndex === undefined ? data : [[data[0]?.[dataBarIndex]]];
    cell.targetValue = target;
    // The bars are scaled to the current level, which a parent's totals exceed.
    cell.hideChart = MicroChartUtil.isBar(column) && level < currentLevel;
  }
}
