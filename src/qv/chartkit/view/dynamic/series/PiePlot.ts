import type { IPointData } from 'pixi.js-legacy';
import { Axis } from 'qv/chartkit/view/dynamic/axes/Axis';
import { readSeries } from 'qv/chartkit/view/dynamic/data/read-values';
import { morphWedges, POINTER_ANGLE, type Wedges, wedgesOf } from 'qv/chartkit/view/dynamic/series/geometry/wedges';
import { PieChartSpinner } from 'qv/chartkit/view/dynamic/series/PieChartSpinner';
import { hubRadiusOf, PieFace } from 'qv/chartkit/view/dynamic/series/pie-face';
import { SeriesPlot } from 'qv/chartkit/view/dynamic/series/SeriesPlot';
import type { Morph } from 'qv/chartkit/view/dynamic/transition/chart-state';
import type { TransitionManager } from 'qv/chartkit/view/dynamic/transition/TransitionManager';

/**
 * The first series as a pie that turns under a pointer. While it turns, the pie tells the selection handler what is
 * selected; at rest, the handler tells the pie.
 */
export class PiePlot extends SeriesPlot {
  override readonly drawsOnce = true;

  readonly pieChartSpinner: PieChartSpinner;
  /** The wedges as they lie once a transition has ended. */
  wedgeData: Wedges = [];
  /** Radians, clockwise. */
  rotation = 0;

  private selectedIndex = 0;
  private face?: PieFace;

  constructor(manager: TransitionManager) {
    super(manager);
    this.pieChartSpinner = new PieChartSpinner(this, manager);
  }

  /** The centre, in the chart's coordinates. */
  get x(): number {
    return Math.round(this._transMan._plotX + this._transMan._plotWidth / 2);
  }

  get y(): number {
    return Math.round(this._transMan._plotY + this._transMan._plotHeight / 2);
  }

  get selectedWedgeIndex(): number {
    return this.selectedIndex;
  }

  setSelectedWedgeIndex(index: number): void {
    this.selectedIndex = index;
  }

  touchDown(points: IPointData[]): void {
    this.pieChartSpinner.touchDownHandler(points);
  }

  drag(points: IPointData[]): void {
    this.pieChartSpinner.dragHandler(points);
  }

  touchUp(): void {
    this.pieChartSpinner.touchUpHandler();
  }

  /** A tap on the hub steps to the next wedge, and any other picks the wedge in its direction. */
  tap([point]: IPointData[]): void {
    if (Math.hypot(point.x - this.x, point.y - this.y) < hubRadiusOf(this.radius)) this.pieChartSpinner.stepSelect();
    else this.pieChartSpinner.tapSelect(point);
  }

  override clear(): void {
    this.wedgeData = [];
    if (this.face) this.face.visible = false;
  }

  override destroy(): void {
    this.pieChartSpinner.stopSpin();
    this.face?.destroy();
    this.face = undefined;
  }

  private get radius(): number {
    return Math.min(this._transMan._plotWidth, this._transMan._plotHeight) / 2;
  }

  protected drawSeries(_series: number, { from, to, progress }: Morph): void {
    const { _dynamicChart, styleDef: style, tweening } = this._transMan;
    const { rotating } = this.pieChartSpinner;
    this.wedgeData = wedgesOf(readSeries(to.data, 0));
    const wedges = tweening
      ? morphWedges(wedgesOf(readSeries(from.data, 0)), this.wedgeData, progress)
      : this.wedgeData;
    if (!rotating) this.initializeWedgeSelection(wedges);

    const total = to.data.hasTotal ? to.data.formatValue(to.data.seriesSum(0), Axis.Y, 0, true) : undefined;
    const formatShare = to.data.formatShare.bind(to.data);
    const picture = { style, radius: this.radius, rotation: this.rotation, wedges, total, formatShare };
    this.face ??= _dynamicChart.addChild(new PieFace());
    this.face.visible = true;
    this.face.position.set(this.x, this.y);
    this.face.draw(picture);
    if (!tweening && !rotating) this.face.layoutLabels(picture, this.selectedIndex);
  }

  /** Seats the handler's wedge under the pointer. If it is empty, the wedge that lies there becomes the selection. */
  private initializeWedgeSelection(drawn: Wedges): void {
    const selected = this._transMan._dynamicChart.selectionHandler?.selection?.[0];
    this.selectedIndex = selected?.valueIndices.at(-1) ?? this.selectedIndex;
    if (!this.wedgeData[this.selectedIndex]) this.pieChartSpinner.updateWedgeSelection();
    const wedge = drawn[this.selectedIndex] ?? this.wedgeData[this.selectedIndex];
    if (wedge) this.rotation = wedge.mid - POINTER_ANGLE;
  }
}
