import { FrameRequest } from 'platform/frame-request';
import type { XY } from 'qv/chartkit/data/tq-point';
import { ChartEventSource } from 'qv/chartkit/view/events/chart-event-source';
import { ChartViewEvents } from 'qv/chartkit/view/events/chart-view-events';
import { PiePlotLayerEvents } from 'qv/chartkit/view/events/pie-plot-layer-events';
import type { ChartLayer } from 'qv/chartkit/view/layers/chart-layer';
import { PieChartController } from 'qv/chartkit/view/layers/pie-chart-controller';
import { ACCELERATION, ACCELERATION_DURATION, flingSpeed, spinAt, swingAt } from 'qv/chartkit/view/layers/pie-motion';
import { PiePlotLayerStates } from 'qv/chartkit/view/states/pie-plot-layer-states';
import { MathUtils } from 'qv/chartkit/view/utils/chart-math-utils';
import { Circle } from 'qv/geom/circle';

export interface PieOptions {
  chartLayer: ChartLayer;
  /** The canvas of the wedges, which covers the whole view. */
  wedgeCanvas: HTMLCanvasElement;
  /** Draws the wedges anew, at the start angle. */
  drawWedges(): void;
}

const STRAIGHT_UP = 1.5 * Math.PI;

/**
 * What makes a pie a wheel; both pie layers carry one. It spins and swings by the clock and turns the wedges' canvas
 * with a CSS transform, so the wedges are drawn again only when another one is centred under the pointer.
 */
export class PiePlotLayer extends ChartEventSource {
  static readonly ACCELERATION = ACCELERATION;
  static readonly ACCELERATION_DURATION = ACCELERATION_DURATION;

  readonly chartLayer: ChartLayer;
  readonly controller = new PieChartController(this);

  private anchor = STRAIGHT_UP;
  private startAngle = NaN;
  private currentState: PiePlotLayerStates = PiePlotLayerStates.INACTIVE;
  private speed = 0;
  /** Shows the motion under way at a time in seconds since it began. */
  private motion: { startTime: number; show(time: number): void } | null = null;
  private readonly nextFrame = new FrameRequest(() =>
    this.motion?.show((performance.now() - this.motion.startTime) / 1000),
  );

  constructor(private readonly options: PieOptions) {
    super();
    const { controller } = this;
    this.chartLayer = options.chartLayer
      .on(ChartViewEvents.MOUSE_DOWN, () => controller.onMouseDown(), this)
      .on(ChartViewEvents.MOUSE_UP, () => controller.onMouseUp(), this)
      .on(ChartViewEvents.DRAG, (_, drag) => controller.onDrag(drag), this)
      .on(ChartViewEvents.FLING, (_, fling) => controller.onFling(fling), this);
  }

  get state(): PiePlotLayerStates {
    return this.currentState;
  }

  /** The angle on the screen at which the selected wedge is centred. */
  get anchorLocation(): number {
    return this.anchor;
  }

  set anchorLocation(angle: number) {
    this.anchor = angle;
    this.controller.updateAnchorLocation();
  }

  /** Where the first wedge is drawn to begin; NaN until a wedge has been centred. */
  get startAngularPosition(): number {
    return this.startAngle;
  }

  set startAngularPosition(angle: number) {
    const reduced = MathUtils.fmod(angle, 2 * Math.PI);
    if (reduced === this.startAngle) return;
    this.startAngle = reduced;
    this.options.drawWedges();
  }

  /** The circle that takes input, which reaches beyond the pie by the view's padding. */
  get offsetPieArea(): Circle {
    const { width = 0, height = 0 } = this.chartLayer.boundingRect ?? {};
    return new Circle({
      center: { x: Math.floor(width / 2), y: Math.floor(height / 2) },
      radius: Math.min(width, height) / 2,
    });
  }

  /** Centres a wedge, unless one has been. */
  _init(): void {
    if (Number.isNaN(this.startAngle)) this.controller.recenter();
  }

  /** Shows the wedges turned counter-clockwise by the angle. */
  rotatePie(angle: number): void {
    this.options.wedgeCanvas.style.transform = `rotate3d(0,0,1,${-((MathUtils.radToDeg(angle) + 360) % 360)}deg)`;
  }

  /** Holds the wheel where it is, without any end event. */
  stop(): void {
    this.rest(PiePlotLayerStates.PRESSED);
  }

  /** Spins the wheel from a fling at `point`. One that already spins gets a boost, in the fling's direction. */
  spin(point: XY | null | undefined, velocityX: number, velocityY: number): void {
    const { center } = this.offsetPieArea;
    if (!point || !center || Number.isNaN(velocityX + velocityY)) {
      console.warn('PiePlotLayer: spin: The input arguments are not valid..');
      return;
    }
    const fling = flingSpeed(center, point, { x: velocityX, y: velocityY });
    const direction = fling > 0 ? 1 : -1;
    const isBoost = this.state === PiePlotLayerStates.SPINNING;
    const startSpeed = isBoost ? this.speed : Math.abs(fling);
    const startAngle = -this.controller.currentPointerAt;

    this.move(PiePlotLayerStates.SPINNING, (time) => {
      const { turned, speed } = spinAt(startSpeed, isBoost, time);
      this.speed = speed;
      this.trigger(PiePlotLayerEvents.POINTER_CHANGED, startAngle + direction * turned);
      if (speed > 0) this.nextFrame.request();
      else this.finish(PiePlotLayerEvents.SPINNING_END);
    });
  }

  /** Swings the wheel from a clockwise offset back to none. */
  damp(offset: number): void {
    this.move(PiePlotLayerStates.DAMPING, (time) => {
      const left = swingAt(offset, time);
      this.trigger(PiePlotLayerEvents.POINTER_CHANGED, -(left ?? 0));
      if (left === null) this.finish(PiePlotLayerEvents.DAMPING_END);
      else this.nextFrame.request();
    });
  }

  invalidCachedData(): void {
    this.controller.invalidCachedData();
  }

  destruct(): void {
    this.rest(PiePlotLayerStates.INACTIVE);
    this.controller.destruct();
    this.stopListening(this.chartLayer, ...Object.values(ChartViewEvents));
    this.destroy();
  }

  private move(state: PiePlotLayerStates, show: (time: number) => void): void {
    this.currentState = state;
    this.motion = { startTime: performance.now(), show };
    show(0);
  }

  private rest(state: PiePlotLayerStates): void {
    this.currentState = state;
    this.motion = null;
    this.nextFrame.cancel();
  }

  private finish(event: string): void {
    this.rest(PiePlotLayerStates.INACTIVE);
    this.trigger(event);
    this.trigger(PiePlotLayerEvents.ANIMATION_END);
  }
}
