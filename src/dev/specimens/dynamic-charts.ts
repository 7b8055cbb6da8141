/*
 * Shows the dynamic charts, one card for each example, and a last card of data bars. For a chart,
 * a style and a definition are made first, `mount` puts the chart on its own renderer, and only
 * then is the data assigned. A switch in the card later changes the chart that is already mounted,
 * so it can animate between the two states. Colours come partly from the current skin and partly
 * from a fixed palette, and are converted to values with an alpha part.
 */
import 'css/button.css';
import { type ChartExample, EXAMPLES } from 'dev/dynamic-chart-examples';
import { section, tokenColor } from 'dev/specimen';
import { DynamicChart } from 'qv/chartkit/view/dynamic/DynamicChart';
import { ChartData } from 'qv/chartkit/view/dynamic/data/ChartData';
import { Extrema } from 'qv/chartkit/view/dynamic/data/Extrema';
import { ChartDef } from 'qv/chartkit/view/dynamic/definition/ChartDef';
import { ChartStyleDef } from 'qv/chartkit/view/dynamic/definition/ChartStyleDef';
import { ChartType } from 'qv/chartkit/view/dynamic/definition/ChartType';
import { RovenSelectionHandler } from 'qv/chartkit/view/dynamic/selection/RovenSelectionHandler';
import { DocumentChartType } from 'qv/charts/chart-type';
import { Renderer } from 'qv/display/renderer';
import { ColorUtil } from 'qv/utils/color-util';

const WIDTH = 311;
const HEIGHT = 200;
const BAR_HEIGHT = 32;
const TRANSITION_MS = 300;
/**
 * These are plain RGB colours, and `seriesColor` adds the alpha part. It wraps around the list, so
 * series 8 has the colour of series 0. `HIGHLIGHT` already includes alpha: 0x4c is 76 of 255, or
 * about 30% white.
 */
const PALETTE = [0x0380c2, 0xff9100, 0x2fa85a, 0xde4574, 0x8b4ab5, 0x00b1d4, 0xc9a800, 0x676767];
const HIGHLIGHT = 0xffffff4c;
const MONEY = { dataType: 'CURRENCY', currencySymbol: '$', formatString: '¤#,##0' } as const;

const token = (name: string) => ColorUtil.rgbToRGBA(tokenColor(name));
const seriesColor = (series: number) => ColorUtil.rgbToRGBA(PALETTE[series % PALETTE.length]);

/**
 * Chooses padding and value colours by chart type. In a combination chart the first series does
 * not count as a line, but those after it do.
 */
function styleFor(chartType: ChartType | undefined, isDual: boolean): ChartStyleDef {
  const isLine = (series: number) =>
    chartType === ChartType.Line || chartType === ChartType.Area || (chartType === ChartType.Combo && series > 0);
  // A pie needs no room for axis labels. The others keep 40 on the left, and 40 instead of 15 on
  // the right when there is a second value axis.
  const [left, right, top, bottom] = chartType === ChartType.Pie ? [6, 6, 6, 6] : [40, isDual ? 40 : 15, 10, 25];
  const text = token('--color-text-secondary');
  const grid = 0x80808055;
  return new ChartStyleDef({
    plotPaddingLeft: left,
    plotPaddingRight: right,
    plotPaddingTop: top,
    plotPaddingBottom: bottom,
    xAxisLineColor: 0x999999ff,
    xAxisLineThickness: 1,
    xAxisGridLineColor: grid,
    xAxisGridLineThickness: 0.5,
    xAxisLabelColor: text,
    xAxisLabelYOffset: 6,
    yAxisLineVisible: false,
    yAxisGridLineColor: grid,
    yAxisGridLineThickness: 0.5,
    yAxisLabelColor: text,
    yAxisLabelXOffset: -4,
    seriesColorCallback: seriesColor,
    // Values on a line take the colour of their series, and other shapes get the translucent
    // white.
    valueColorCallback: (series) => (isLine(series) ? seriesColor(series) : HIGHLIGHT),
  });
}

/**
 * Missing categories still produce a first field, with no values, so the series always start at
 * the second.
 */
function dataFor({ chartType, categories, series, format = MONEY }: ChartExample, filtered = false): ChartData {
  // Keeps the first 60% of the entries, rounded up: 12 become 8.
  const keep = <T>(values: T[]) => (filtered ? values.slice(0, Math.ceil(values.length * 0.6)) : values);
  // A filtered series is reversed before it is cut, so its values change as well as its length: 1,
  // 2, 3, 4, 5 becomes 5, 4, 3. `toReversed` copies, which leaves the example intact for switching
  // back. The fields share the id 'value', so the single format registered under that id serves
  // them all.
  const fields = series.map((values) => ({ id: 'value', values: keep(filtered ? values.toReversed() : values) }));
  const data = new ChartData();
  data.configuration = { chartType };
  data.widgetMetadata = { fieldFormats: { value: format } };
  data.data = { fields: [{ dataType: 'STRING', values: keep(categories ?? []) }, ...fields] };
  return data;
}

function mount(card: HTMLElement, chartDef: ChartDef, height: number): DynamicChart {
  const renderer = new Renderer(WIDTH, height, null, false, true, tokenColor('--color-surface'));
  // A canvas is inline by default, which would leave a gap for the text baseline beneath it.
  renderer.view.style.display = 'block';
  card.append(renderer.view);
  const chart = new DynamicChart(chartDef, renderer, TRANSITION_MS);
  chart.width = WIDTH;
  chart.height = height;
  chart.autoCacheAsBitmap = true;
  renderer.addChild(chart);
  return chart;
}

/**
 * The state lives in this closure and starts as off. `change` is not called until the first click,
 * so the caller must set up the off state itself.
 */
function addSwitch(card: HTMLElement, title: string, change: (on: boolean) => void): void {
  const button = Object.assign(document.createElement('button'), { className: 'qv-button', textContent: title });
  let on = false;
  button.addEventListener('click', () => {
    on = !on;
    change(on);
  });
  card.append(button);
}

function showChart(holder: HTMLElement, example: ChartExample): void {
  const card = section(holder, example.title);
  const chartType = DocumentChartType.toDynamicChartType(example.chartType);
  const chartDef = new ChartDef({
    chartType,
    styleDef: styleFor(chartType, Boolean(example.secondary)),
    selectionHandler: new RovenSelectionHandler(),
    secondaryAxisSeriesIndices: example.secondary,
  });
  const chart = mount(card, chartDef, HEIGHT);
  chart.data = dataFor(example);
  // Switching off rebuilds the full data from the example, so nothing has to be remembered from
  // before.
  addSwitch(card, 'Filter', (on) => {
    chart.data = dataFor(example, on);
  });
}

function showDataBars(holder: HTMLElement): void {
  const card = section(holder, 'Data bars: over, under, negative, tiny, missing');
  const pairs = [
    [92_400, 80_000],
    [41_000, 65_000],
    [-18_300, 10_000],
    [12, null],
    [null, null],
  ];
  const charts = pairs.map(([value, target]) => {
    const styleDef = new ChartStyleDef({
      plotPaddingTop: 4,
      plotPaddingBottom: 4,
      targetColor: token('--color-text'),
      barValueLabelVisible: true,
      barValueLabelColor: token('--color-text'),
      // A value below its target gets the second palette colour, any other the first. Nulls count
      // as 0 here: 41,000 against 65,000 is below, while 12 against null and null against null are
      // not.
      valueColorCallback: () => seriesColor((value ?? 0) < (target ?? 0) ? 1 : 0),
    });
    const chart = mount(card, new ChartDef({ chartType: ChartType.DataBar, styleDef }), BAR_HEIGHT);
    const data = dataFor({ title: '', series: [[value], [target]] });
    // The same fixed range for each bar lets their lengths be compared. It holds all the sample
    // figures, from -18,300 to 92,400.
    data.explicitAxisExtrema = () => new Extrema(-25_000, 100_000);
    chart.data = data;
    return chart;
  });
  // One switch serves the whole card and sets the label of each bar.
  addSwitch(card, 'Values', (on) => {
    for (const chart of charts) chart.toggleDataBarLabel(on);
  });
}

export function show(holder: HTMLElement): void {
  Object.assign(holder.style, { display: 'flex', flexWrap: 'wrap', alignContent: 'start' });
  for (const example of EXAMPLES) showChart(holder, example);
  showDataBars(holder);
}
