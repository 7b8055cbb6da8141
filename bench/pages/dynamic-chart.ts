// The part of the dynamic chart benchmark that runs in the page.
import { range } from 'es-toolkit';
import { setProperties } from 'platform/set-properties';
import { DynamicChart } from 'qv/chartkit/view/dynamic/DynamicChart';
import { ChartData } from 'qv/chartkit/view/dynamic/data/ChartData';
import { ChartDef } from 'qv/chartkit/view/dynamic/definition/ChartDef';
import { ChartStyleDef } from 'qv/chartkit/view/dynamic/definition/ChartStyleDef';
import { ChartType } from 'qv/chartkit/view/dynamic/definition/ChartType';
import { RovenSelectionHandler } from 'qv/chartkit/view/dynamic/selection/RovenSelectionHandler';
import { Renderer } from 'qv/display/renderer';

const SIZE = { width: 800, height: 400 };
const renderer = new Renderer(SIZE.width, SIZE.height);

/** The milliseconds from creating a line chart to having its pixels. */
export function timeFirstDrawing(pointCount: number): number {
  const data = new ChartData();
  data.data = {
    fields: [{ values: range(pointCount).map((i) => Math.sin((20 * i) / pointCount) + Math.sin(i) / 20) }],
  };
  const styleDef = new ChartStyleDef({ plotPaddingLeft: 40, seriesColorCallback: () => 0x0380c2ff });

  const start = performance.now();
  const chartDef = new ChartDef({ chartType: ChartType.Line, styleDef, selectionHandler: new RovenSelectionHandler() });
  const chart = setProperties(new DynamicChart(chartDef, renderer), { ...SIZE, data, transitionsEnabled: false });
  renderer.addChild(chart);
  chart.validate();
  renderer.render();
  // A canvas puts off painting until its pixels are asked for.
  renderer.view.getContext('2d')?.getImageData(0, 0, 1, 1);
  const elapsed = performance.now() - start;

  chart.destroy();
  return elapsed;
}
