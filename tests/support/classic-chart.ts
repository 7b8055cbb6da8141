import type { ChartValues } from 'qv/chartkit/data/chart-values';
import type { TQChartType } from 'qv/chartkit/data/tq-chart-type';
import { ChartModel } from 'qv/chartkit/model/chart-model';
import type { ChartRenderingType } from 'qv/chartkit/model/chart-rendering-type';
import { TQContext } from 'qv/chartkit/src/charts/tq-context';
import { ChartView } from 'qv/chartkit/view/chart-view';
import { onTestFinished } from 'vitest';

/** Links the chart style sheet into the test page, as the start page does. A chart model cannot be made without it. */
export function loadChartStyleSheet(): Promise<unknown> {
  if (document.querySelector('link[href$="chart.css"]')) return Promise.resolve();
  return new Promise((onload, onerror) => {
    const link = { rel: 'stylesheet', href: '/css/charts/chart.css', onload, onerror };
    document.head.append(Object.assign(document.createElement('link'), link));
  });
}

/** A plot context that holds the data, set after `prepare` has made its settings. */
export function plot(type: TQChartType, data: ChartValues, prepare?: (context: TQContext) => void): TQContext {
  const context = new TQContext();
  context.chartType = type;
  prepare?.(context);
  context.setData(
    data.length,
    data.map((series) => series.length),
    data,
  );
  return context;
}

/**
 * A chart that takes input, in the page's top left corner until the test ends. It is 264 pixels square, so its plot
 * area runs from 32 to 232 both ways.
 */
export function mountChart(chartType: TQChartType, data: ChartValues, rendering?: ChartRenderingType) {
  const container = document.body.appendChild(document.createElement('div'));
  container.style.cssText = 'position: fixed; top: 0; left: 0; width: 264px; height: 264px';
  const model = new ChartModel({ chartType });
  if (rendering && model.chartProperties) model.chartProperties.chartRenderingType = rendering;
  model.data = data;
  const view = new ChartView({ container, chartModel: model });
  view.selectionEnabled = true;
  onTestFinished(() => {
    view.destruct();
    model.destroy();
    container.remove();
  });

  /** Red, green, blue and alpha at a point of one of the chart's canvases. */
  const pixel = (x: number, y: number, canvasIndex = 0): number[] => {
    const context = container.querySelectorAll('canvas')[canvasIndex].getContext('2d');
    return [...(context?.getImageData(x * devicePixelRatio, y * devicePixelRatio, 1, 1).data ?? [])];
  };
  return { container, model, view, pixel };
}
