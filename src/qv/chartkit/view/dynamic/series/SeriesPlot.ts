import { clamp } from 'es-toolkit';
import type { IPointData } from 'pixi.js-legacy';
import type { Rgba32 } from 'qv/chartkit/data/color-forms';
import type { IChartData } from 'qv/chartkit/view/dynamic/data/IChartData';
import type { SeriesSelection } from 'qv/chartkit/view/dynamic/selection/SeriesSelection';
import { blend, type Morph } from 'qv/chartkit/view/dynamic/transition/chart-state';
import type { TransitionManager } from 'qv/chartkit/view/dynamic/transition/TransitionManager';
import { fillBox, type Paint, paintOf } from 'qv/chartkit/view/dynamic/utils/paint';

/** The opacity of every series but the selected one. */
const DIMMED = 0.333333;
const CROSSHAIR = paintOf(0x80808080);
const DEFAULT_MARK = paintOf(0xffffffff, 0.75);

/**
 * Draws the series of one type, from scratch in every pass. The shapes are worked out in `geometry/`, from the plot
 * frame's top left; a plot places and paints them.
 */
export abstract class SeriesPlot {
  /** Whether one `draw` paints all that the plot shows, whichever series it is asked for. */
  readonly drawsOnce: boolean = false;

  /** The upright rule, which follows the selection horizontally. */
  protected _horizontalCrosshairEnabled = false;
  /** The level rule, which follows it vertically. */
  protected _verticalCrosshairEnabled = false;

  constructor(protected readonly _transMan: TransitionManager) {}

  /** A series whose type has changed enters in the plot of its new type, and leaves in that of its old one. */
  draw(series: number, typeChanged = false, incoming = true): void {
    this.drawSeries(series, this._transMan.morphOf(typeChanged && incoming, typeChanged && !incoming));
  }

  /** Marks the selected values on the selection overlay. */
  drawAdornments(selection: SeriesSelection): void {
    const { seriesIndex, valueIndices } = selection;
    for (const index of valueIndices) {
      this.drawValue(seriesIndex, index, this._transMan.styleDef.valueColorCallback?.(seriesIndex, index));
      this.drawCrosshairs(selection, index);
    }
  }

  drawValue(_series: number, _index: number, _color?: Rgba32 | null): void {}

  /** Where each selected value stands at the moment: in the chart if `absolute`, else within the plot frame. */
  getPointsForSeriesSelection(selection: SeriesSelection, _data?: IChartData, absolute = false): IPointData[] {
    const { _plotX, _plotY } = this._transMan;
    const points = this.pointsOf(selection);
    return absolute ? points.map(({ x, y }) => ({ x: _plotX + x, y: _plotY + y })) : points;
  }

  /** Begins a pass. A plot with display objects of its own hides them, since it may not be asked to draw. */
  clear(): void {}

  destroy(): void {}

  protected abstract drawSeries(series: number, morph: Morph): void;

  protected pointsOf({ seriesIndex, valueIndices }: SeriesSelection): IPointData[] {
    const morph = this._transMan.morphOfSeries(seriesIndex);
    return valueIndices.map((index) => ({ x: blend(morph, ({ xAxis }) => xAxis.categoryPosition(index)), y: 0 }));
  }

  protected isSelected(series: number): boolean {
    return series === this._transMan.selectedSeries;
  }

  protected seriesColor(series: number): Rgba32 | undefined {
    return this._transMan.styleDef.seriesColorCallback?.(series);
  }

  /** The series' colour, dimmed unless the series is selected. */
  protected seriesPaint(series: number, dimmed = DIMMED): Paint {
    return paintOf(this.seriesColor(series), this.isSelected(series) ? undefined : dimmed);
  }

  protected markPaint(color: Rgba32 | null | undefined): Paint {
    return color == null ? DEFAULT_MARK : paintOf(color);
  }

  private drawCrosshairs({ touchPositions, valueIndices }: SeriesSelection, index: number): void {
    const position = touchPositions?.[valueIndices.indexOf(index)];
    if (!position) return;
    if (this._horizontalCrosshairEnabled) this.drawHorizontalCrosshair(position);
    if (this._verticalCrosshairEnabled) this.drawVerticalCrosshair(position);
  }

  private drawHorizontalCrosshair(position: IPointData): void {
    const { _selectionOverlay, _plotX, _plotY, _plotWidth, _plotHeight } = this._transMan;
    position.x = clamp(position.x, _plotX, _plotX + _plotWidth);
    fillBox(_selectionOverlay, { x: position.x - 0.5, y: _plotY, width: 1, height: _plotHeight }, CROSSHAIR);
  }

  private drawVerticalCrosshair(position: IPointData): void {
    const { _selectionOverlay, _plotX, _plotY, _plotWidth, _plotHeight } = this._transMan;
    position.y = clamp(position.y, _plotY, _plotY + _plotHeight);
    fillBox(_selectionOverlay, { x: _plotX, y: position.y - 0.5, width: _plotWidth, height: 1 }, CROSSHAIR);
  }
}
