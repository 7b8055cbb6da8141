/*
 * Shows chart cards in the dancing, fading and wave renderings and keeps them moving by giving
 * each model new random data at a fixed interval. `card` creates the first data set, and the timer
 * later replaces it on the models that `showChartCards` returns. The cards are built once, so the
 * charts change from old values to new ones instead of being created again.
 */
import { type ChartCard, showChartCards } from 'dev/classic-chart-card';
import { randomInt } from 'es-toolkit';
import type { ChartValues } from 'qv/chartkit/data/chart-values';
import { ChartTypeKeys, isEllipseChart, TQChartType as Type } from 'qv/chartkit/data/tq-chart-type';
import { ChartRenderingType } from 'qv/chartkit/model/chart-rendering-type';
import { LineChartPlotter } from 'qv/chartkit/view/layers/plot/line-chart-plotter';
import { WaveDancingPlotLayer } from 'qv/chartkit/view/layers/wave-dancing-plot-layer';

const NEW_DATA_EVERY_MS = 5000;
const DANCING_TYPES = [
  Type.LINE,
  Type.AREA,
  Type.COLUMN_CLUSTERED,
  Type.COLUMN_STACKED,
  Type.COMBO,
  Type.WATERFALL,
  Type.BUBBLE,
  Type.PIE,
  Type.BAR_COMPARE,
];

/**
 * Draws the wave with a line plotter alone. The plotter is tied to this layer, which is possible
 * because subclass fields are initialised after the base constructor has returned. That
 * constructor therefore cannot see this list yet.
 */
class LineWave extends WaveDancingPlotLayer {
  protected override readonly chartPlotters = [new LineChartPlotter({ plotLayer: this })];
}

/** Two series of a length that differs from call to call. */
function randomData(type: Type | null): ChartValues {
  // The upper bound of `randomInt` is excluded, so numbers run from 10 to 99 and the length below
  // from 5 to 12. Types that `isEllipseChart` accepts get three numbers for each point. Both
  // series of one call share the same length.
  const number = () => randomInt(10, 100);
  const value = () => (isEllipseChart(type) ? [number(), number(), number()] : number());
  const length = randomInt(5, 13);
  return [Array.from({ length }, value), Array.from({ length }, value)];
}

function card(title: string, type: Type, rendering: ChartRenderingType): ChartCard {
  return { title, type, rendering, data: randomData(type) };
}

export function show(holder: HTMLElement): void {
  const models = showChartCards(holder, [
    ...DANCING_TYPES.map((type) => card(`Dancing ${ChartTypeKeys[type]}`, type, ChartRenderingType.DANCING)),
    card('Fading LINE', Type.LINE, ChartRenderingType.FADE_TRANSITION),
    card('Fading COLUMN_STACKED', Type.COLUMN_STACKED, ChartRenderingType.FADE_TRANSITION),
    {
      ...card('Wave', Type.LINE, ChartRenderingType.WAVE),
      // Replaces the plot layer of this card's chart layer; the new one must be given that same
      // chart layer.
      adjust(_, { chartLayer }) {
        chartLayer.plotLayer = new LineWave({ chartLayer });
      },
    },
  ]);
  // Models without cartesian properties are skipped, as they have no baseline to set.
  for (const { cartesianProperties } of models) {
    if (cartesianProperties) cartesianProperties.baseline = true;
  }
  // Each model gets its own random set, usually of another length, so the transitions also cover
  // points that are added or removed.
  setInterval(() => {
    for (const model of models) model.data = randomData(model.chartType);
  }, NEW_DATA_EVERY_MS);
}
