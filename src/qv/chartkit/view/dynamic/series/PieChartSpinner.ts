import type { IPointData } from 'pixi.js-legacy';
import { SeriesSelection } from 'qv/chartkit/view/dynamic/selection/SeriesSelection';
import { normalizeAngle, POINTER_ANGLE, TURN, wedgeAt } from 'qv/chartkit/view/dynamic/series/geometry/wedges';
import type { PiePlot } from 'qv/chartkit/view/dynamic/series/PiePlot';
import type { TransitionManager } from 'qv/chartkit/view/dynamic/transition/TransitionManager';
import { Tween } from 'qv/chartkit/view/dynamic/transition/Tween';

/** The share of its speed that a coasting pie keeps from frame to frame. */
const FRICTION = 0.95;
/** In radians per frame; slower than this, it snaps. */
const SNAP_SPEED = Math.sqrt(0.01 / Math.PI);
const SNAP_MS = 400;
/** A finger that seems to turn this far in one frame has crossed the point where angles start again. */
const WRAP_ANGLE = (160 / 360) * TURN;

/** Turns a pie: it follows a finger, coasts when let go, and snaps a wedge to the pointer. */
export class PieChartSpinner {
  private phase: 'idle' | 'dragging' | 'coasting' | 'snapping' = 'idle';
  private velocity = 0;
  private touchAngle = 0;
  private previousTouchAngle = 0;
  private snap?: Tween;
  private frameRequest = 0;

  constructor(
    private readonly plot: PiePlot,
    private readonly manager: TransitionManager,
  ) {}

  /** From the press until the snap has ended. */
  get rotating(): boolean {
    return this.phase !== 'idle';
  }

  touchDownHandler([point]: IPointData[]): void {
    this.stopSpin();
    this.phase = 'dragging';
    this.touchAngle = this.previousTouchAngle = this.screenAngleOf(point);
    this.requestFrame();
  }

  dragHandler([point]: IPointData[]): void {
    this.touchAngle = this.screenAngleOf(point);
  }

  touchUpHandler(): void {
    if (this.phase === 'dragging') this.phase = 'coasting';
  }

  /** Brings the wedge at a point to the pointer. */
  tapSelect(point: IPointData): void {
    this.snapTo(this.findWedgeUnderPoint(point));
  }

  /** Brings the wedge before the selected one to the pointer, or the last after the first. */
  stepSelect(): void {
    const { wedgeData, selectedWedgeIndex } = this.plot;
    const previous = wedgeData.findLastIndex((wedge, index) => wedge && index < selectedWedgeIndex);
    this.snapTo(previous >= 0 ? previous : wedgeData.findLastIndex(Boolean));
  }

  /** Leaves the pie where it is. */
  stopSpin(): void {
    cancelAnimationFrame(this.frameRequest);
    this.snap?.destroy();
    this.snap = undefined;
    this.velocity = 0;
    this.phase = 'idle';
  }

  /** Selects the wedge under the pointer, and tells the selection handler. */
  updateWedgeSelection(): void {
    const { plot } = this;
    const index = wedgeAt(plot.wedgeData, plot.rotation + POINTER_ANGLE);
    if (index < 0 || index === plot.selectedWedgeIndex) return;
    plot.setSelectedWedgeIndex(index);
    this.manager._dynamicChart.selectionHandler?.setSelection([new SeriesSelection(0, [index])]);
  }

  /** Turns the middle of the selected wedge to the pointer, the short way round. Without such a wedge the pie stops. */
  tweenToPosition(duration = SNAP_MS, eased = true): void {
    const { plot } = this;
    this.stopSpin();
    this.redraw();
    const wedge = plot.wedgeData[plot.selectedWedgeIndex];
    if (!wedge) return;

    const way = normalizeAngle(wedge.mid - POINTER_ANGLE - plot.rotation + Math.PI) - Math.PI;
    this.phase = 'snapping';
    this.snap = new Tween(plot.rotation, plot.rotation + way, duration);
    if (eased) this.snap.easingFunction = Tween.easeOutBack;
    this.snap.updatedCallback = (rotation) => {
      plot.rotation = rotation;
      this.redraw();
    };
    this.snap.completedCallback = () => this.stopSpin();
    this.snap.start();
  }

  private enterFrameHandler(): void {
    if (this.phase === 'dragging') {
      const turned = this.touchAngle - this.previousTouchAngle;
      if (Math.abs(turned) <= WRAP_ANGLE) this.velocity = (turned + this.velocity) / 2;
      this.previousTouchAngle = this.touchAngle;
    }
    this.plot.rotation += this.velocity;
    this.updateWedgeSelection();

    if (this.phase === 'coasting') {
      if (Math.abs(this.velocity) <= SNAP_SPEED) {
        this.tweenToPosition();
        return;
      }
      this.velocity *= FRICTION;
    }
    this.redraw();
    this.requestFrame();
  }

  private snapTo(index: number): void {
    if (index >= 0) this.plot.setSelectedWedgeIndex(index);
    this.tweenToPosition();
  }

  private findWedgeUnderPoint(point: IPointData): number {
    return wedgeAt(this.plot.wedgeData, this.plot.rotation - this.screenAngleOf(point));
  }

  /** Clockwise from three o'clock. */
  private screenAngleOf({ x, y }: IPointData): number {
    return Math.atan2(y - this.plot.y, x - this.plot.x);
  }

  private requestFrame(): void {
    this.frameRequest = requestAnimationFrame(() => this.enterFrameHandler());
  }

  private redraw(): void {
    this.manager._dynamicChart.redraw();
  }
}
