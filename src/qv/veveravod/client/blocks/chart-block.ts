import { isEqual } from 'es-toolkit';
import type { DataObjectRecord } from 'platform/engine-protocol/configuration';
import { setProperties } from 'platform/set-properties';
import { type ChartPlace, NodeChart } from 'qv/chartkit/data/node-chart';
import { Axis, type AxisId } from 'qv/chartkit/view/dynamic/axes/Axis';
import { DynamicChart } from 'qv/chartkit/view/dynamic/DynamicChart';
import { ChartData } from 'qv/chartkit/view/dynamic/data/ChartData';
import { CATEGORY_AXIS } from 'qv/chartkit/view/dynamic/data/IChartData';
import { ChartType } from 'qv/chartkit/view/dynamic/definition/ChartType';
import { RovenSelectionHandler } from 'qv/chartkit/view/dynamic/selection/RovenSelectionHandler';
import { SeriesSelection } from 'qv/chartkit/view/dynamic/selection/SeriesSelection';
import { Alignment } from 'qv/layout/alignment';
import { forSkin } from 'qv/styles/skin';
import { Styles } from 'qv/styles/styles';
import { PixiView, type PixiViewOptions } from 'qv/ui/pixi-view';
import { type Changes, hasChanged, isSet } from 'qv/ui/viewClasses/validating-view';
import { chartDefFor, labelColorOf } from 'qv/veveravod/client/blocks/chart-block-definition';
import { ChartBlockState } from 'qv/veveravod/client/blocks/chart-block-state';
import { ChartBlockStyles } from 'qv/veveravod/client/blocks/chart-block-styles';
import { nextAxis, readOutOf } from 'qv/veveravod/client/blocks/chart-read-out';
import { type LabelSettings, PixiBlockRenderer } from 'qv/veveravod/client/blocks/pixi-block-renderer';
import { StravelTextBox } from 'qv/widgets/stravel/pixi/stravel-text-box';

const LABEL_HEIGHT = 16;
const LABEL_AREA_HEIGHT = 2 * LABEL_HEIGHT;
/** A text box would show a dash for no text. */
const BLANK = ' ';
/** The axis titles stand this far inside the content's edge, and reach into the frame's padding. */
const TITLE_INSET = 7;
/** What an upright title takes of the chart's width. */
const TITLE_ROOM = 8;
const UPWARDS = (3 * Math.PI) / 2;

const LEFT_HALF = { x: 0, width: '50%' };
const RIGHT_HALF = { right: 0, width: '50%' };
const AXIS_TITLE = { hAlign: Alignment.CENTER, visible: false, style: { fontSize: 10 } };

/**
 * A chart under a read-out of its selected value. While the block is selected, a drag on the chart moves the selection,
 * a tap on the read-out's left half steps to the next series, and one on its right half to the next axis.
 */
export class ChartBlock extends PixiBlockRenderer<ChartBlockState> {
  static readonly LABEL_HEIGHT = LABEL_HEIGHT;
  static readonly LABEL_AREA_HEIGHT = LABEL_AREA_HEIGHT;

  private readonly handler = new RovenSelectionHandler();
  private readonly seriesLabel = this.addText({ name: 'series', ...LEFT_HALF, style: { fontWeight: 'bold' } });
  private readonly valueLabel = this.addText({
    name: 'value',
    ...RIGHT_HALF,
    hAlign: Alignment.RIGHT,
    shrink: true,
    style: { fontWeight: 'bold' },
  });
  private readonly categoryLabel = this.addText({
    name: 'category',
    ...LEFT_HALF,
    y: LABEL_HEIGHT + 1,
    style: { fontSize: 12 },
  });
  private readonly axisLabel = this.addText({
    name: 'axis',
    ...RIGHT_HALF,
    y: LABEL_HEIGHT + 1,
    hAlign: Alignment.RIGHT,
    style: { fontSize: 12 },
  });
  private readonly xTitle = this.addText({ name: 'xTitle', ...AXIS_TITLE });
  private readonly yTitle = this.addText({ name: 'yTitle', ...AXIS_TITLE, rotation: UPWARDS });
  private readonly secondaryTitle = this.addText({ name: 'secondaryTitle', ...AXIS_TITLE, rotation: UPWARDS });
  private chart?: DynamicChart;
  /** What the chart shows at the present node. */
  private shown?: NodeChart;
  private chartData = new ChartData();
  private secondarySeries: number[] = [];
  /** Where the selection stands as long as the user leaves it alone. */
  private restoredPlace?: ChartPlace;

  constructor(options: PixiViewOptions = {}) {
    super(options);
    this.handler.setSelectionOffsets(0, -1);
    this.handler.selectionCallback = () => this.onSelection();
    this.addTapArea(LEFT_HALF, () => this.stepSeries());
    this.addTapArea(RIGHT_HALF, () => this._stepSelectedAxis());
  }

  override get isSettled(): boolean {
    return super.isSettled && (this.chart?.isAtRest ?? true);
  }

  override render(changes: Changes): void {
    super.render(changes);
    if (!this.configuration) return;
    if (hasChanged(changes, 'configuration', 'data')) this.showData(NodeChart.of(this.configuration, this.data));
    if (hasChanged(changes, 'configuration', 'data', 'blockState')) this.restoreSelection(this.configuration);
  }

  override layout(): void {
    super.layout();
    if (this.chart) this._axisLabelLayout(this.chart);
  }

  override destroy(): this {
    super.destroy();
    this.chart?.destroy();
    return this;
  }

  protected override createState(): ChartBlockState {
    return new ChartBlockState();
  }

  /** With two value axes it is the selected series' own; only scatter and bubble charts leave a choice. */
  private get _selectedAxis(): AxisId {
    const { dimensionIndex } = this.blockState;
    const { dimensions } = this.chartData;
    if (dimensions > 1) return isSet(dimensionIndex) && dimensionIndex < dimensions ? dimensionIndex : Axis.Y;
    return this.secondarySeries.includes(this.handler.selection?.[0]?.seriesIndex ?? 0) ? Axis.Z : Axis.Y;
  }

  private get selectedPlace(): ChartPlace | undefined {
    const entry = this.handler.selection?.[0];
    return entry && { series: entry.seriesIndex, index: entry.valueIndices[0] };
  }

  private get _isDualAxis(): boolean {
    return this.secondarySeries.length > 0;
  }

  private get isPie(): boolean {
    return this.chart?.chartDef.chartType === ChartType.Pie;
  }

  private addText({ style, ...settings }: LabelSettings): StravelTextBox {
    const box = new StravelTextBox({ renderer: this.renderer, label: BLANK });
    box.style = { fill: forSkin(ChartBlockStyles).categoryLabelColor, ...style };
    return this.addPart(Object.assign(box, { height: LABEL_HEIGHT, truncate: true }, settings));
  }

  private addTapArea(half: Partial<PixiView>, action: () => void): void {
    const area = this.addPart(setProperties(new PixiView(), half, { height: LABEL_AREA_HEIGHT }));
    this.onTap(area, () => this.selected && action());
  }

  private showData(shown: NodeChart): void {
    const { configuration, data } = shown;
    if (configuration !== this.shown?.configuration) this.defineChart(configuration);
    this.shown = shown;
    this.chartData = setProperties(new ChartData(), { data, configuration, widgetMetadata: this.widgetMetadata });
    if (this.chart) this.chart.data = this.chartData;
    if (!this.chartData.isValid()) this.showNothing();
  }

  private defineChart(configuration: DataObjectRecord): void {
    const chartDef = Object.assign(chartDefFor(configuration), { selectionHandler: this.handler });
    this.secondarySeries = chartDef.secondaryAxisSeriesIndices ?? [];
    if (this.chart) {
      this.chart.chartDef = chartDef;
    } else {
      this.chart = new DynamicChart(chartDef, this.renderer, Styles.TRANSITION_DURATION);
      this.chart.name = 'chart';
      this.chart.position.y = LABEL_AREA_HEIGHT;
      this.content.addChildAt(this.chart, 0);
    }
    this.invalidateLayout();
  }

  /** Should the point be missing from the data, the handler falls back on its default. */
  private restoreSelection({ defaultLaserPosition }: DataObjectRecord): void {
    const { seriesIndex, valueIndex, category } = this.blockState;
    const start = defaultLaserPosition === 'LEFT' ? 0 : Math.max(0, this.chartData.maxSeriesLength - 1);
    const kept =
      isSet(seriesIndex) && isSet(valueIndex) ? { series: seriesIndex, index: valueIndex, category } : undefined;
    const { series, index = start } = (kept && this.shown?.placeOf(kept)) ?? { series: 0 };
    this.handler.setExplicitSelection([new SeriesSelection(series, [index])]);
    this.handler.updateSelectionForDataChange();
    this.restoredPlace = this.selectedPlace;
  }

  private stepSeries(): void {
    if (this.isPie) this.handler.stepPieSelection();
    else this.handler.stepSeries();
  }

  private _stepSelectedAxis(): void {
    this.blockState.dimensionIndex = nextAxis(this._selectedAxis, this.chartData.axisCount);
    this.onSelection();
  }

  private onSelection(): void {
    const { chart, chartData, shown, blockState } = this;
    const place = this.selectedPlace;
    if (!chart || !shown || !place || !chartData.isValid() || !chartData.isValidSeries(place.series)) return;
    // Only a choice is kept: the last point of a short series is not the last one of the next.
    if (!isEqual(place, this.restoredPlace)) {
      const kept = shown.documentPlaceOf(place);
      blockState.seriesIndex = kept.series;
      blockState.valueIndex = kept.index;
      blockState.category = kept.category;
      this.restoredPlace = undefined;
    }
    blockState.dimensionIndex = this._selectedAxis;

    // A pie may still be turning after its block has lost the selection.
    this.recache();
    const { subject, name, value, category, note } = readOutOf(chartData, { ...place, axis: this._selectedAxis });
    this.showTexts(name, value, category, note);
    this.seriesLabel.fontStyle.color = this.valueLabel.fontStyle.color = labelColorOf(shown.configuration, subject);
    this.showAxisTitles(chart);
  }

  private showNothing(): void {
    this.showTexts(BLANK, StravelTextBox.PLACEHOLDER_TEXT, BLANK);
    this.xTitle.visible = this.yTitle.visible = this.secondaryTitle.visible = false;
  }

  private showTexts(name: string, value: string, category = BLANK, note?: string): void {
    this.seriesLabel.label = name;
    this.valueLabel.label = value;
    this.categoryLabel.label = category;
    this.axisLabel.label = note;
    this.axisLabel.visible = Boolean(note);
    // With one axis, the note is a total and no name.
    this.axisLabel.shrink = this.chartData.axisCount === 1;
  }

  /** The titles that the document asks for. The others are empty. */
  private get axisTitles() {
    const { chart, chartData, shown, _isDualAxis } = this;
    const { xAxisTitleVisible, yAxisTitleVisible } = chart?.chartDef.styleDef ?? {};
    const titleOf = (axis: number, wanted?: boolean) => (wanted && !this.isPie ? chartData.axisName(axis) : '');
    return {
      x: titleOf(_isDualAxis ? CATEGORY_AXIS : Axis.X, xAxisTitleVisible),
      y: titleOf(Axis.Y, yAxisTitleVisible),
      secondary: titleOf(Axis.Z, _isDualAxis && shown?.configuration.secondaryValueAxis?.displayTitle),
    };
  }

  private showAxisTitles({ position, transitionManager: { _plotX, _plotWidth } }: DynamicChart): void {
    // Long labels of the scales narrow the plot, so this comes after the chart's pass.
    setProperties(this.xTitle, { x: position.x + _plotX, width: _plotWidth });
    const { x, y, secondary } = this.axisTitles;
    for (const [title, text] of [
      [this.xTitle, x],
      [this.yTitle, y],
      [this.secondaryTitle, secondary],
    ] as const) {
      title.label = text;
      title.visible = text !== '';
    }
  }

  /** Each title is centred along the plot, and an upright one stands outside its scale. */
  private _axisLabelLayout(chart: DynamicChart): void {
    const { pixelWidth, pixelHeight } = this.content;
    const { y, secondary } = this.axisTitles;
    const left = y ? TITLE_ROOM : 0;
    chart.position.x = left;
    chart.width = pixelWidth - left - (secondary ? TITLE_ROOM : 0);
    chart.height = pixelHeight - LABEL_AREA_HEIGHT;

    chart.invalidateSelection();

    const { plotPaddingTop, plotPaddingBottom } = chart.chartDef.styleDef;
    const upright = {
      y: Math.round(pixelHeight - plotPaddingBottom),
      width: chart.height - plotPaddingTop - plotPaddingBottom,
    };
    this.xTitle.y = Math.round(pixelHeight - TITLE_INSET);
    setProperties(this.yTitle, { ...upright, x: TITLE_INSET - LABEL_HEIGHT });
    setProperties(this.secondaryTitle, { ...upright, x: Math.round(pixelWidth - TITLE_INSET) });
  }
}
