/*
 * Turns a tap on the canvas into a legend popover for the micro chart under it. The point is
 * resolved through the grid to a row and a column, then to the view rendered there, and the row's
 * loaded record feeds a legend controller chosen by the column's type. The popover field is the
 * shared state: while it is set, no second legend opens.
 */
import type { DataRecord } from 'platform/engine-protocol/data';
import { $ } from 'platform/page';
import { setProperties } from 'platform/set-properties';
import type { MicroChartGenerator } from 'qv/chartkit/view/layers/plot/micro-chart-generator';
import { MicroChartView } from 'qv/chartkit/view/layers/plot/micro-chart-view';
import { DataObjectTypes } from 'qv/data/data-object-types';
import type { Position } from 'qv/geom/point';
import { Popover } from 'qv/ui/popover';
import type { ViewController } from 'qv/ui/view-controller';
import { ChartLegendViewController } from 'qv/veveravod/client/legend/chart-legend-view-controller';
import { ComparisonLegendViewController } from 'qv/veveravod/client/legend/comparison-legend-view-controller';
import { WidgetNavigationPopover } from 'qv/veveravod/client/widget-navigation-popover';
import type { ColumnObject } from 'qv/widgets/stravel/data/stravel-columns-collection';
import { type Grid, loadedNode } from 'qv/widgets/stravel/grid/grid';
import { StravelRow } from 'qv/widgets/stravel/stravel-row';

/** The tap that has closed a legend must not open the next one. */
const REOPEN_DELAY_MS = 200;

/** Explains a tapped micro chart in a popover beside its cell. */
export class CellLegend {
  /**
   * Still set for REOPEN_DELAY_MS after a dismissal, so it can outlast the popover on screen.
   */
  private popover?: WidgetNavigationPopover;

  constructor(
    private readonly grid: Grid,
    private readonly presenter?: ViewController,
  ) {}

  /** Answers whether a micro chart lies at that point of the canvas. */
  openAt({ x, y }: Position): boolean {
    const { grid } = this;
    const { rows, frame, scrollView, options } = grid;
    const slot = grid._getRowsAttributesAtPoint(y);
    const row = slot && rows.getRenderer(slot);
    // Canvas x becomes a distance along the columns: a tap at 180 with a key column of 100 and a
    // scroll position of 250 gives 330.
    const column = grid.columnAt(x - frame.keyWidth + scrollView.horizontalScrollPosition);
    const view = row instanceof StravelRow && column && row.rendererProvider.peekRenderer(column);
    // The header band has no slot, so taps there also end here, and the caller replays them to the
    // text boxes.
    if (!slot || !column || !(view instanceof MicroChartView)) return false;

    const { cell } = view;
    const data = loadedNode(grid.rowAt(slot.path[0]))?.data[column.id];
    // A chart was hit, so the answer is true even when nothing opens; false would make the caller
    // replay the tap.
    if (this.popover || !data || !cell.configuration) return true;
    const viewController = this.legendOf(column, data, cell.configuration);
    this.popover = new WidgetNavigationPopover({ viewController, presenter: this.presenter });
    $(this.popover).one(Popover.EVENT_DISMISS, () => {
      cell.highlighted = false;
      window.setTimeout(() => {
        this.popover = undefined;
      }, REOPEN_DELAY_MS);
    });

    const canvas = options.renderer.view.getBoundingClientRect();
    const origin = cell.toGlobal({ x: 0, y: 0 });
    // Keeps the anchor to the visible part of a cell that reaches under the key column or side
    // panel: with a key column of 100, a cell from 60 to 180 gives 100 to 180.
    const [left, right] = [
      Math.max(origin.x, frame.keyWidth),
      Math.min(origin.x + cell.width, frame.width - frame.rightInset),
    ];
    const anchor = { x: canvas.left + left, y: canvas.top + origin.y, width: right - left, height: cell.height };
    cell.highlighted = true;
    this.popover.showAtRect(anchor, Popover.ARROW_DIRECTION_ANY);
    return true;
  }

  dismiss(): void {
    // Clearing the field and the highlight is left to the dismiss handler set in openAt.
    this.popover?.dismiss();
  }

  private legendOf(dataObject: ColumnObject, data: DataRecord, generator: MicroChartGenerator): ViewController {
    const { widgetMetadata } = this.grid.options;
    if (dataObject.type === DataObjectTypes.COMPARE) {
      return setProperties(new ComparisonLegendViewController({ widgetMetadata }), { data, dataObject });
    }
    const { selectedSeriesIndex } = generator;
    return setProperties(new ChartLegendViewController({ widgetMetadata }), { data, dataObject, selectedSeriesIndex });
  }
}
