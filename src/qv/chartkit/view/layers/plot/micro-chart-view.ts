import type { MicroChartCell } from 'qv/chartkit/view/layers/plot/micro-chart-cell';
import { PixiView } from 'qv/ui/pixi-view';

/** Lets a micro chart cell stand where a view is needed, as in a collection view. The cell takes the view's box. */
export class MicroChartView<Cell extends MicroChartCell = MicroChartCell> extends PixiView {
  constructor(readonly cell: Cell) {
    super({ renderer: cell.renderer });
    this.displayObject = cell;
  }

  /** Collection views call it after filling a cell, which then shows its new row in the same frame. */
  override validate(): void {
    super.validate();
    this.cell.validate();
  }

  override destroy(): this {
    super.destroy();
    this.cell.destroy();
    return this;
  }
}
