import { setProperties } from 'platform/set-properties';
import { DynamicChart } from 'qv/chartkit/view/dynamic/DynamicChart';
import type { IChartData } from 'qv/chartkit/view/dynamic/data/IChartData';
import type { ChartDef } from 'qv/chartkit/view/dynamic/definition/ChartDef';
import type { ValueColorCallback } from 'qv/chartkit/view/dynamic/definition/ChartStyleDef';
import type { Renderer } from 'qv/display/renderer';
import { View2, type View2Options } from 'qv/ui/view2';
import { RendererProvider } from 'qv/utils/renderer-provider';

export interface DynamicChartViewOptions extends View2Options {
  chartDef: ChartDef;
  padding?: string;
}

/** One dynamic chart on a 2D canvas of its own, which it borrows from the pool until it is destroyed. */
export class DynamicChartView extends View2 {
  readonly chart: DynamicChart;
  private readonly renderer: Renderer;
  private inset = { top: 0, right: 0, bottom: 0, left: 0 };

  constructor({ chartDef, padding = '0', ...options }: DynamicChartViewOptions) {
    super({ ...options, className: 'part-dynamic-chart' });
    this.renderer = RendererProvider.sharedInstance().getFromPool(1, 1, null, true, true, null);
    this.chart = new DynamicChart(chartDef, this.renderer);
    this.renderer.addChild(this.chart);
    this.$el.append(this.renderer.view);
    this.padding = padding;
  }

  /** One to four numbers of pixels, as in the CSS shorthand. */
  set padding(shorthand: string) {
    const [top, right = top, bottom = top, left = right] = shorthand.split(' ').map(Number);
    this.inset = { top, right, bottom, left };
    this.$el.css('padding', `${top}px ${right}px ${bottom}px ${left}px`);
    this.invalidateLayout();
  }

  set data(data: IChartData) {
    this.chart.data = data;
  }

  /** Asked whenever the chart draws. */
  set colorCallback(callback: ValueColorCallback) {
    this.chart.chartDef.styleDef.valueColorCallback = callback;
    this.chart.redraw();
  }

  set barValueLabelColorCallback(callback: ValueColorCallback) {
    this.chart.barValueLabelColorCallback = callback;
  }

  /** A change fades a data bar to its written value, or back. */
  set barValueLabelVisible(visible: boolean) {
    this.chart.toggleDataBarLabel(visible);
  }

  override layout(): void {
    super.layout();
    const { top, right, bottom, left } = this.inset;
    const width = Math.max(1, Math.floor(this.pixelWidth - left - right));
    const height = Math.max(1, Math.floor(this.pixelHeight - top - bottom));
    this.renderer.resize(width, height);
    setProperties(this.chart, { width, height });
  }

  override destroy(): this {
    // By a second call, the renderer may have another owner.
    if (this.chart.destroyed) return this;
    this.chart.destroy();
    this.renderer.view.remove();
    RendererProvider.sharedInstance().releaseRenderer(this.renderer);
    return super.destroy();
  }
}
