import type { Container } from 'pixi.js-legacy';
import { setProperties } from 'platform/set-properties';
import { MicroChartCell } from 'qv/chartkit/view/layers/plot/micro-chart-cell';
import { MicroChartView } from 'qv/chartkit/view/layers/plot/micro-chart-view';
import type { Renderer } from 'qv/display/renderer';
import { isDarkSkin } from 'qv/styles/skin';
import type { MicroChartConfigurations } from 'qv/widgets/stravel/data/micro-chart-columns';
import type { ColumnObject } from 'qv/widgets/stravel/data/stravel-columns-collection';
import { initialized } from 'qv/widgets/stravel/grid-pane';
import { SingleValueCell } from 'qv/widgets/stravel/pixi/single-value-cell';

export type GridCell = SingleValueCell | MicroChartView;

export interface StravelRowRendererProviderOptions {
  renderer: Renderer;
  microChartConfigurations: MicroChartConfigurations;
}

const MOST_CELLS = 100;
/** The usual highlight is too light for the white labels of the dark skin. */
const DARK_HIGHLIGHT = 0x3a3a40;

/** The cells of one row. A cell is made when its column first comes into view, and serves that column only. */
export class StravelRowRendererProvider {
  /** Oldest first. */
  private readonly cells = new Map<ColumnObject, GridCell>();

  constructor(
    private readonly options: StravelRowRendererProviderOptions,
    private readonly parent: Container,
  ) {}

  get renderers(): Iterable<GridCell> {
    return this.cells.values();
  }

  peekRenderer(column: ColumnObject): GridCell | undefined {
    return this.cells.get(column);
  }

  getRenderer(column: ColumnObject): GridCell {
    const cell = this.cells.get(column) ?? this.newInstance(column);
    this.cells.set(column, cell);
    return cell;
  }

  /** Keeps the pool within its size, at the cost of hidden cells. */
  trim(): void {
    for (const [column, cell] of this.cells) {
      if (this.cells.size <= MOST_CELLS) return;
      if (!cell.visible) this.drop(column, cell);
    }
  }

  empty(): void {
    for (const [column, cell] of this.cells) this.drop(column, cell);
  }

  private newInstance(column: ColumnObject): GridCell {
    const { renderer, microChartConfigurations } = this.options;
    const generator = microChartConfigurations[column.id];
    const cell = generator
      ? new MicroChartView(new MicroChartCell(generator, renderer))
      : setProperties(new SingleValueCell({ renderer, dataObject: column }), { truncate: true });
    if (cell instanceof MicroChartView) {
      if (isDarkSkin()) cell.cell.highlightColor = DARK_HIGHLIGHT;
      // A data bar has one value, which a parent row would otherwise show twice.
      cell.cell.hideRightLabel = column.dataBarIndex !== undefined;
    }
    this.parent.addChild(cell.displayObject);
    return initialized(cell);
  }

  private drop(column: ColumnObject, cell: GridCell): void {
    this.cells.delete(column);
    cell.displayObject.removeFromParent();
    cell.destroy();
  }
}
