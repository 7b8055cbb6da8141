/*
 * Builds a grid of cards, each with a chart model and a view in a container of fixed height. The
 * settings go into the model before the view is created, then the card's own `adjust` runs, and a
 * resize observer keeps the layout in step with the container. The models are returned in the
 * order of the cards.
 */
import { section } from 'dev/specimen';
import { $ } from 'platform/page';
import type { ChartValues } from 'qv/chartkit/data/chart-values';
import { isEllipseChart, type TQChartType } from 'qv/chartkit/data/tq-chart-type';
import { ChartModel } from 'qv/chartkit/model/chart-model';
import type { ChartRenderingType } from 'qv/chartkit/model/chart-rendering-type';
import { ChartView } from 'qv/chartkit/view/chart-view';

const MONTHS = ['Jan', 'Feb', 'Mar', 'Apr', 'May', 'Jun', 'Jul', 'Aug', 'Sep', 'Oct', 'Nov', 'Dec'];

export interface ChartCard {
  title: string;
  type: TQChartType;
  data: ChartValues;
  rendering?: ChartRenderingType;
  /**
   * Runs once model and view exist, so it can override the defaults set here.
   */
  adjust?(model: ChartModel, view: ChartView): void;
}

/** Lays the cards out in a grid and shows a classic chart, ready for input, on each. */
export function showChartCards(holder: HTMLElement, cards: readonly ChartCard[]): ChartModel[] {
  $(holder).css({
    display: 'grid',
    gridTemplateColumns: 'repeat(auto-fill, minmax(300px, 1fr))',
    alignContent: 'start',
  });
  return cards.map(({ title, type, data, rendering, adjust }) => {
    const [container] = $('<div>')
      .css({ position: 'relative', height: 170, margin: -8 })
      .appendTo(section(holder, title));
    const chartModel = new ChartModel({ chartType: type });
    if (chartModel.chartProperties) chartModel.chartProperties.chartRenderingType = rendering;
    chartModel.data = data;

    const { categoryAxisProperties = [], valueAxisProperties = [] } = chartModel.cartesianProperties ?? {};
    for (const axis of valueAxisProperties) axis.isGridLineVisible = true;
    const categories = categoryAxisProperties.at(0)?.labelProperties;
    // The names repeat after a year: index 12 is "Jan" again.
    if (categories && !isEllipseChart(type)) categories.tickLabelFunction = (index) => MONTHS[index % MONTHS.length];

    const view = new ChartView({ container, chartModel });
    view.selectionEnabled = true;
    adjust?.(chartModel, view);
    // An observer also reports once when it starts watching, after this code has finished, so that
    // layout already sees what `adjust` changed.
    new ResizeObserver(() => view.layout()).observe(container);
    return chartModel;
  });
}
