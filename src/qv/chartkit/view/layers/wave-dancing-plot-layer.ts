import { debounce } from 'es-toolkit';
import { $ } from 'platform/page';
import { TQMathUtil } from 'qv/chartkit/include/utils/tq-math-util';
import type { TQContext } from 'qv/chartkit/src/charts/tq-context';
import type { Canvas2DContext } from 'qv/chartkit/view/context/canvas2D-context';
import { GraphicsContextFactory } from 'qv/chartkit/view/context/graphics-context-factory';
import { DancingPlotLayer } from 'qv/chartkit/view/layers/dancing-plot-layer';
import type { SeriesPlotter } from 'qv/chartkit/view/layers/plot/series-plotter';
import { PlotLayer } from 'qv/chartkit/view/layers/plot-layer';
import type { Transition } from 'qv/chartkit/view/layers/record-pairing';
import animationTemplate from 'templates/qv/chartkit/layers/dancing-plot-layer-animation.html';

/** How far each of `count` points has come, when they set off in turn and each takes `moveTime` of the `duration`. */
export function waveProgress(count: number, time: number, duration: number, moveTime: number): number[] {
  const stagger = (duration - moveTime) / Math.max(count - 2, 1);
  return Array.from({ length: count }, (_, point) => TQMathUtil.clampFloat((time - point * stagger) / moveTime, 0, 1));
}

/**
 * Shows new data as a wave: the points of the selected series move one after the other, while the other series
 * cross-fade behind it. No rendering type chooses it; a subclass with a plotter is given to a chart layer by hand.
 */
export abstract class WaveDancingPlotLayer extends DancingPlotLayer {
  override animationDuration = 4000;
  /** How long each point takes to move, in milliseconds. */
  waveIndividualDuration = 2000;

  protected abstract override readonly chartPlotters: readonly SeriesPlotter<'pointData'>[];

  /** The other series as they were and as they will be. In the page only during a wave. */
  private readonly backdrop = $(animationTemplate({}));
  private readonly pictures = this.backdrop.find('canvas').toArray();
  private readonly validate = debounce(() => this._renderChartLayer(), PlotLayer.REFRESH_TIME_THRESHOLD);

  override destruct(): void {
    this.validate.cancel();
    this.backdrop.remove();
    super.destruct();
  }

  protected override requestRenderChartLayer(): void {
    this.validate();
  }

  protected override onAnimationStart(): void {
    this.backdrop.insertBefore(this.el);
    this.fade(0);
  }

  protected override onAnimationEnd(): void {
    this.backdrop.detach();
    super.onAnimationEnd();
  }

  protected override _consumeDataFromQueue(context: TQContext): Transition {
    const [before, after] = this.pictures;
    this.drawOtherSeries(before);
    const transition = super._consumeDataFromQueue(context);
    this.drawOtherSeries(after);
    return transition;
  }

  protected override _renderAnimationFrame(
    canvas: Canvas2DContext,
    context: TQContext,
    { pairs }: Transition,
    elapsed: number,
  ): void {
    const { from, to } = pairs.pointData;
    const { animationDuration: duration, waveIndividualDuration: moveTime } = this;
    const indices = from.map((points) => [...points.keys()]);
    const progresses = from.map((points) => waveProgress(points.length, elapsed * duration, duration, moveTime));
    const selected = this.seriesProperties.filter((series) => series.isSelected);
    for (const plotter of this.chartPlotters)
      plotter.renderAnimationFrameAt(canvas, context, from, to, selected, indices, progresses);
    this.fade(elapsed);
  }

  private drawOtherSeries(picture: HTMLCanvasElement): void {
    const bounds = this.boundingRect;
    const canvas = bounds && GraphicsContextFactory.createContext(picture, bounds.width, bounds.height);
    const others = this.seriesProperties.filter((series) => !series.isSelected);
    if (canvas) this.drawSeries(canvas, others);
  }

  private fade(progress: number): void {
    const [before, after] = this.pictures;
    before.style.opacity = String(1 - progress);
    after.style.opacity = String(progress);
  }
}
