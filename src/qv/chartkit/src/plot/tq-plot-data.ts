import { TQBasePlotData } from 'qv/chartkit/data/tq-base-plot-data';
import type { TQEllipseData } from 'qv/chartkit/data/tq-ellipse-data';
import { TQPlotType } from 'qv/chartkit/data/tq-plot-type';
import type { TQPointData } from 'qv/chartkit/data/tq-point-data';
import { TQRect } from 'qv/chartkit/data/tq-rect';
import type { TQRectData } from 'qv/chartkit/data/tq-rect-data';

/** A plot record of any kind: empty, or a wrapper whose `type` tells which record is attached. */
export class TQPlotData extends TQBasePlotData {
  type: TQPlotType = TQPlotType.UNDEFINED;
  value = NaN;
  values = [NaN, NaN, NaN];
  rect = new TQRect();
  pointData?: TQPointData;
  rectData?: TQRectData;
  ellipseData?: TQEllipseData;

  /** What the queries answer when they find nothing: corrupt, and without a position. */
  static PlotDataNull(): TQPlotData {
    return new TQPlotData();
  }
}
