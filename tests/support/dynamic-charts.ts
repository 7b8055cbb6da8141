import { Circle, Container, type DisplayObject, type Graphics, Polygon, Rectangle, Text } from 'pixi.js-legacy';
import type { ChartTypeName } from 'platform/engine-protocol/configuration';
import { DynamicChart } from 'qv/chartkit/view/dynamic/DynamicChart';
import { ChartData } from 'qv/chartkit/view/dynamic/data/ChartData';
import { ChartDef } from 'qv/chartkit/view/dynamic/definition/ChartDef';
import { ChartStyleDef } from 'qv/chartkit/view/dynamic/definition/ChartStyleDef';
import { RovenSelectionHandler } from 'qv/chartkit/view/dynamic/selection/RovenSelectionHandler';
import { DocumentChartType } from 'qv/charts/chart-type';
import { frames } from 'support/frames';
import { mountRenderer, ScenePointer } from 'support/scene';
import { onTestFinished } from 'vitest';

export type Series = (number | null)[][];

/** The plot frame of `mountChart`. */
export const PLOT = { left: 40, top: 10, width: 300, height: 200, right: 340, bottom: 210 };
/** The colour of selected values. That of series n is n + 1. */
export const MARK = 0xabcdef;

/** Categories are named "c0", "c1"... Two or three lists make one scatter or bubble series. */
export function chartData(chartType: ChartTypeName, series: Series, categories?: string[]): ChartData {
  const data = new ChartData();
  data.configuration = { chartType };
  const names = categories ?? series[0]?.map((_, index) => `c${index}`);
  data.data = { fields: [{ dataType: 'STRING', values: names }, ...series.map((values) => ({ values }))] };
  return data;
}

export function chartDef(chartType: ChartTypeName, settings: Partial<ChartDef> = {}): ChartDef {
  const styleDef = new ChartStyleDef({
    plotPaddingLeft: PLOT.left,
    plotPaddingRight: 40,
    plotPaddingTop: PLOT.top,
    plotPaddingBottom: 30,
    yAxisLineVisible: false,
    yAxisGridLineColor: 0x777777ff,
    yAxisGridLineThickness: 1,
    seriesColorCallback: (series) => (series + 1) * 0x100 + 0xff,
    valueColorCallback: () => MARK * 0x100 + 0xff,
  });
  return new ChartDef({ chartType: DocumentChartType.toDynamicChartType(chartType), styleDef, ...settings });
}

/** Runs the fake clock until transitions and snaps have ended. */
export const settle = (): void => frames(40);

/** A chart at rest, with the dashboard's selection handler and transitions of 300 ms. Needs `useFrames`. */
export function mountChart(chartType: ChartTypeName, series: Series, settings: Partial<ChartDef> = {}) {
  const renderer = mountRenderer(400, 260);
  const handler = new RovenSelectionHandler();
  const chart = new DynamicChart(chartDef(chartType, { selectionHandler: handler, ...settings }), renderer, 300);
  Object.assign(chart, { width: 380, height: 240, data: chartData(chartType, series) });
  renderer.addChild(chart);
  onTestFinished(() => chart.destroy());
  settle();
  return {
    chart,
    handler,
    renderer,
    manager: chart.transitionManager,
    pointer: new ScenePointer(renderer),
    /** The selected series and value. */
    selected: () => handler.selection?.flatMap(({ seriesIndex, valueIndices }) => [seriesIndex, ...valueIndices]),
    show(next: Series): void {
      chart.data = chartData(chartType, next);
      settle();
    },
  };
}

/** The labels that can be seen. */
export function labelsOf(object: DisplayObject): Text[] {
  if (!object.visible) return [];
  if (object instanceof Text) return [object];
  return object instanceof Container ? object.children.flatMap(labelsOf) : [];
}

export const textsOf = (object: DisplayObject): string[] => labelsOf(object).map(({ text }) => text);

const fillsOf = (graphics: Graphics, color: number) =>
  graphics.geometry.graphicsData.filter(({ fillStyle }) => fillStyle.visible && fillStyle.color === color);

/** The rectangles of a colour, as left, top, right and bottom within the plot frame. */
export function boxesOf(graphics: Graphics, color: number): number[][] {
  return fillsOf(graphics, color).flatMap(({ shape }) =>
    shape instanceof Rectangle
      ? [[shape.left - PLOT.left, shape.top - PLOT.top, shape.right - PLOT.left, shape.bottom - PLOT.top]]
      : [],
  );
}

export function circlesOf(graphics: Graphics, color: number): Circle[] {
  return fillsOf(graphics, color).flatMap(({ shape }) => (shape instanceof Circle ? [shape] : []));
}

export const opacityOf = (graphics: Graphics, color: number) => fillsOf(graphics, color)[0]?.fillStyle.alpha ?? 0;

/** The stroked lines, lowest first, with their points as x, y, x, y... within the plot frame. */
export function linesOf(graphics: Graphics) {
  return graphics.geometry.graphicsData.flatMap(({ shape, lineStyle: { visible, color, alpha } }) => {
    if (!visible || !(shape instanceof Polygon)) return [];
    return [{ color, alpha, points: shape.points.map((at, index) => at - (index % 2 ? PLOT.top : PLOT.left)) }];
  });
}
