import { DynamicChart } from 'qv/chartkit/view/dynamic/DynamicChart';
import type { IChartData } from 'qv/chartkit/view/dynamic/data/IChartData';
import type { ChartDef } from 'qv/chartkit/view/dynamic/definition/ChartDef';
import type { ValueColorCallback } from 'qv/chartkit/view/dynamic/definition/ChartStyleDef';
import type { Renderer } from 'qv/display/renderer';
import { View2, type View2Options } from 'qv/ui/view2';
import { RendererProvider } from 'qv/utils/renderer-provider';

export interface DynamicChartViewOptions extends View2Options {
  chartDef: ChartDef;
  /** One to four numbers of pixels, as in the CSS shorthand. */
  padding?: string;
}

/** One dynamic chart on a 2D canvas of its own, which it borrows from the pool until it is destroyed. */
export class DynamicChartView extends View2 {
  readonly chart: DynamicChart;
  private readonly renderer: Renderer;
  private readonly inset: { horizontal: number; vertical: number };

  constructor({ chartDef, padding = '0', ...options }: DynamicChartViewOptions) {
    super({ ...options, className: 'part-dynamic-chart' });
    const [top, right = top, bottom = top, left = right] = padding.split(' ').map(Number);
    this.inset = { horizontal: left + right, vertical: top + bottom };
    this.renderer = RendererProvider.sharedInstance().getFromPool(1, 1, null, true, true, null);
    this.chart = new DynamicChart(chartDef, this.renderer);
    this.renderer.addChild(this.chart);
    this.$el.css('padding', `${top}px ${right}px ${bottom}px ${left}px`).append(this.renderer.view);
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
    const width = Math.max(1, Math.floor(this.pixelWidth - this.inset.horizontal));
    const height = Math.max(1, Math.floor(this.pixelHeight - this.inset.vertical));
    this.renderer.resize(width, height);
    Object.assign(this.chart, { width, height });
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
