import { ChartStyleDef } from 'qv/chartkit/view/dynamic/definition/ChartStyleDef';
import type { ChartType } from 'qv/chartkit/view/dynamic/definition/ChartType';
import type { SeriesType } from 'qv/chartkit/view/dynamic/definition/SeriesType';
import type { ISelectionHandler } from 'qv/chartkit/view/dynamic/selection/ISelectionHandler';

/** What kind of chart to draw, and how. After changing one, assign it to its chart again. */
export class ChartDef {
  chartType?: ChartType;
  styleDef = new ChartStyleDef();
  /** A chart takes it from its first definition only. Without one, it ignores the pointer. */
  selectionHandler?: ISelectionHandler;
  /** By series. A `Custom` chart must be given them; for any other type the chart fills them in. */
  seriesTypes?: SeriesType[];
  /** The series on the secondary value axis of a line, area or combo chart. */
  secondaryAxisSeriesIndices?: number[];

  constructor(settings: Partial<ChartDef> = {}) {
    Object.assign(this, settings);
  }

  destroy(): void {
    this.selectionHandler = undefined;
    this.seriesTypes = undefined;
    this.styleDef.destroy();
  }
}
