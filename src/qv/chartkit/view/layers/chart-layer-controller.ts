/*
 * Turns presses, drags and taps into normalised plot positions and passes each to the plot
 * context, which answers with the indices of a value. Those indices, with the value and its
 * pixels, go into one `ChartSelection` that both the selection overlay and the laser read. Calls
 * that start from an index take the same route, by feeding the selected value's own position back
 * in as if it had been pointed at. A press has to come before its drag or release, because it
 * measures the element and notes whether it fell inside the plot.
 */
import { type ByChartType, isEllipseChart, TQChartType } from 'qv/chartkit/data/tq-chart-type';
import { TQPoint, type XY } from 'qv/chartkit/data/tq-point';
import { TQAxis } from 'qv/chartkit/include/axes/tq-axis';
import { TQMathUtil } from 'qv/chartkit/include/utils/tq-math-util';
import { ChartSelection } from 'qv/chartkit/model/chart-selection';
import { ChartSelectionInfo } from 'qv/chartkit/model/chart-selection-info';
import type { TQContext } from 'qv/chartkit/src/charts/tq-context';
import type { ChartLayer } from 'qv/chartkit/view/layers/chart-layer';
import type { PlotArea } from 'qv/chartkit/view/layers/plot-area';
import { ColumnSelectionAdornmentLayer } from 'qv/chartkit/view/layers/selection/svg/column-selection-adornment-layer';
import { CrosshairSelectionAdornmentLayer } from 'qv/chartkit/view/layers/selection/svg/crosshair-selection-adornment-layer';
import { EllipseSelectionAdornmentLayer } from 'qv/chartkit/view/layers/selection/svg/ellipse-selection-adornment-layer';
import { LaserSelectionAdornmentLayer } from 'qv/chartkit/view/layers/selection/svg/laser-selection-adornment-layer';
import { PointSelectionAdornmentLayer } from 'qv/chartkit/view/layers/selection/svg/point-selection-adornment-layer';
import type { SelectionAdornmentLayer } from 'qv/chartkit/view/layers/selection/svg/selection-adornment-layer';
import type { OverlayOptions } from 'qv/chartkit/view/layers/selection/svg/selection-adornment-layer2';
import { PointerLocator } from 'qv/chartkit/view/utils/pointer-locator';
import type { MotionEvent } from 'qv/events/motion-event';
import { Point } from 'qv/geom/point';
import type { GestureDragEvent } from 'qv/gestures/gesture-drag-event';

type OverlayClass = new (options: OverlayOptions) => SelectionAdornmentLayer;

/**
 * A combo chart is listed with points because its series 0 is sent to the column overlay before
 * this table is read. A type without an entry gets no selection overlay.
 */
const OVERLAYS: ByChartType<OverlayClass> = {
  [TQChartType.LINE]: PointSelectionAdornmentLayer,
  [TQChartType.LINE_STEP]: PointSelectionAdornmentLayer,
  [TQChartType.AREA]: PointSelectionAdornmentLayer,
  [TQChartType.AREA_STEP]: PointSelectionAdornmentLayer,
  [TQChartType.COMBO]: PointSelectionAdornmentLayer,
  [TQChartType.SCATTER]: EllipseSelectionAdornmentLayer,
  [TQChartType.BUBBLE]: EllipseSelectionAdornmentLayer,
  [TQChartType.COLUMN_CLUSTERED]: ColumnSelectionAdornmentLayer,
  [TQChartType.COLUMN_STACKED]: ColumnSelectionAdornmentLayer,
  [TQChartType.WATERFALL]: ColumnSelectionAdornmentLayer,
};

function isOnComboColumns(context: TQContext): boolean {
  return context.chartType === TQChartType.COMBO && context.selectedSeriesIndex === 0;
}

/** The selected value's position, brought into the plot area. A coordinate that it lacks is 0. */
function selectedPosition(context: TQContext): XY {
  // `||` turns NaN into 0 as well as a missing coordinate. An x of 1.2 is then clamped to 1, and
  // one of -0.3 to 0.
  const position = context.getPositionFromSeriesAtIndex(context.selectedSeriesIndex, context.selectedValueIndex);
  return { x: TQMathUtil.clampFloat(position?.x || 0, 0, 1), y: TQMathUtil.clampFloat(position?.y || 0, 0, 1) };
}

/**
 * Turns input into the selection of one value of one series, and keeps the overlays on it. The plot context chooses
 * the value; this only tells it where the pointer is. A pie is left to its own controller.
 */
export class ChartLayerController {
  readonly chartLayer: ChartLayer;
  /**
   * Read when a selection is shown, so switching it on takes effect with the next selection, and
   * switching it off removes no laser here.
   */
  isLaserEnabled = false;

  /** Shared by the overlay and the laser. */
  private readonly selection = new ChartSelection();
  private readonly pointer = new PointerLocator();
  /**
   * Keeps its answer after the release, since `onTap` goes through `onMouseUp` and relies on it
   * too.
   */
  private isPressInPlot = false;

  constructor({ chartLayer }: { chartLayer: ChartLayer }) {
    this.chartLayer = chartLayer;
  }

  /** A press selects nothing by itself. */
  onMouseDown(event: MotionEvent): void {
    // The locator is given the element only here, so `onDrag` depends on this having run.
    this.pointer.measure(this.chartLayer.el);
    this.isPressInPlot = this.chartLayer.plotArea?.contains(this.pointer.locate(event.systemEvent)) ?? false;
  }

  /** Outside the plot area the selection stays where it was. */
  onDrag(event: GestureDragEvent): void {
    const area = this.chartLayer.plotArea;
    const pixel = this.pointer.locate(event.get_eventEnd());
    if (area?.contains(pixel)) this.selectAt(area.toPosition(pixel));
  }

  /** Makes the laser jump from the finger to the selected value. */
  onMouseUp(): void {
    const { chartContext, selectionLaserAdornmentLayers } = this.chartLayer;
    if (!this.isPressInPlot || !chartContext || selectionLaserAdornmentLayers.length === 0) return;
    if (this.selection.selectedValuePosition) this.selectAt(selectedPosition(chartContext));
  }

  /** Steps to the next series, except on clustered columns, where the finger chooses the series. */
  onTap(): void {
    if (this.chartLayer.chartContext?.chartType === TQChartType.COLUMN_CLUSTERED) return;
    // This changes only the series. The value is selected anew by `onMouseUp`, and so only with a
    // laser in place and a press that fell in the plot.
    this._toggleNextSeries();
    this.onMouseUp();
  }

  setSelectedValueIndex(valueIndex: number): void {
    const context = this.chartLayer.chartContext;
    if (!context) return;
    // Set first, because `selectedPosition` reads the index back from the context.
    context.selectedValueIndex = valueIndex;
    this.selectAt(selectedPosition(context));
    // An index without a value has snapped to another one, which the laser has yet to reach.
    if (context.selectedValueIndex !== valueIndex) this.selectAt(selectedPosition(context));
  }

  /** Puts the pointer back on the selected value, whose pixels have moved. */
  onLayoutChanged(): void {
    const { chartContext, plotArea } = this.chartLayer;
    if (!chartContext || !plotArea || !this.selection.selectedTouchPosition) return;
    const { x, y } = plotArea.toPixel(selectedPosition(chartContext));
    // Written straight to the selection instead of through `selectAt`, so that a new layout cannot
    // make the context choose another value.
    this.selection.selectedTouchPosition = new Point(x, y);
  }

  selectIndexInSeries(valueIndex: number, seriesIndex: number): void {
    // The series must come first: the value's position is looked up in whichever series is
    // selected at that time.
    this.selectSeries(seriesIndex);
    this.setSelectedValueIndex(valueIndex);
  }

  private _toggleNextSeries(): void {
    const count = this.chartLayer.chartProperties?.seriesProperties?.length;
    // Wraps round: with three series, index 2 leads to (2 + 1) % 3 = 0. A count of zero is
    // skipped, as the remainder would be NaN.
    if (count) this.selectSeries(((this.chartLayer.chartContext?.selectedSeriesIndex ?? 0) + 1) % count);
  }

  private selectSeries(index: number): void {
    const { chartContext, chartProperties } = this.chartLayer;
    if (!chartContext) return;
    chartContext.selectedSeriesIndex = index;
    const list = chartProperties?.seriesProperties;
    // Goes by the index the context now holds, not the argument. The remainder keeps it within the
    // list, so 4 among three series marks series 1; an empty list marks none.
    const series = list?.[chartContext.selectedSeriesIndex % list.length];
    if (series) series.isSelected = true;
  }

  /** Selects the value nearest to a normalised position, and shows it. */
  private selectAt(position: XY): void {
    const { chartContext: context, plotArea } = this.chartLayer;
    if (!context || context.isCorrupt || !plotArea || context.chartType === TQChartType.PIE) return;
    // The selection is filled before the overlays are shown, so a new overlay is built on current
    // values.
    this.selection.update(this._getSelectionInfoAtPosition(context, plotArea, position));
    this.showOverlays(context);
  }

  private _getSelectionInfoAtPosition(context: TQContext, area: PlotArea, position: XY): ChartSelectionInfo {
    // Assigning the position is what makes the context choose a value, so the indices may be read
    // only afterwards.
    context.selectedPosition = new TQPoint(position);
    const { selectedSeriesIndex: seriesIndex, selectedValueIndex: valueIndex } = context;
    const { x, y } = area.toPixel(position);
    return new ChartSelectionInfo({
      seriesIndex,
      valueIndex,
      touchIndex: 0,
      touchPosition: new Point(x, y),
      ...this._getSelectedValueAndPosition(context, area),
    });
  }

  private _getSelectedValueAndPosition(context: TQContext, area: PlotArea): Partial<ChartSelectionInfo> {
    const { selectedSeriesIndex: series, selectedValueIndex: index } = context;
    // Only warns. The lookup still runs, and a missing record ends in the empty result below.
    if (series < 0 || index < 0) {
      console.warn('chart-layer-controller: _getSelectedValueAndPosition: selected index is not valid..');
    }
    const record = context.getRecord(series, index);
    // The selection info then carries the indices and the touch position, but no value and no
    // value position.
    if (!record || record.isCorrupt) return {};
    // The record's position is a fraction of the plot: an x of 0.25 in a width of 400 gives pixel
    // 100.
    return {
      value: context.getDataValueFromSeriesAtIndex(series, index, TQAxis.VALUE_AXIS),
      valuePosition: new Point(record.pos.x * area.width, record.pos.y * area.height),
    };
  }

  private _getSelectionAdornmentType(context: TQContext): OverlayClass | undefined {
    return isOnComboColumns(context) ? ColumnSelectionAdornmentLayer : OVERLAYS[context.chartType];
  }

  /** Makes the overlays that are missing. Those in place follow the selection by themselves. */
  private showOverlays(context: TQContext): void {
    const { chartLayer, selection } = this;
    // A tap can move a combo chart between its columns and its other series, so the laser is
    // dropped here and made again once another series is selected.
    if (isOnComboColumns(context)) chartLayer.removeLaserOverlay();
    else if (this.isLaserEnabled && chartLayer.selectionLaserAdornmentLayers.length === 0) {
      const Laser = isEllipseChart(context.chartType) ? CrosshairSelectionAdornmentLayer : LaserSelectionAdornmentLayer;
      chartLayer.selectionLaserAdornmentLayers.push(new Laser({ chartLayer, selection }));
    }

    const Overlay = this._getSelectionAdornmentType(context);
    // An overlay of the right class is kept. One of another class is removed before the new one is
    // pushed, because only the first entry is checked.
    if (!Overlay || chartLayer.selectionAdornmentLayers[0] instanceof Overlay) return;
    chartLayer.removeSelectionOverlay();
    const overlay = new Overlay({ chartLayer, selection });
    overlay.selectionColorCallback = chartLayer.view.selectionColorCallback;
    chartLayer.selectionAdornmentLayers.push(overlay);
  }
}
