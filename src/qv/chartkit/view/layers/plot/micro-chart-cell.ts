import { Graphics, Sprite, type TextStyleAlign } from 'pixi.js-legacy';
import { FrameRequest } from 'platform/frame-request';
import { wordsOf } from 'platform/number-format';
import { BoxGraphics } from 'platform/scene/box-graphics';
import { setProperties } from 'platform/set-properties';
import type { ChartValues } from 'qv/chartkit/data/chart-values';
import { isEllipseChart } from 'qv/chartkit/data/tq-chart-type';
import { TQEdgeInsets } from 'qv/chartkit/data/tq-edge-insets';
import { FittedLabel, type LabelPlace } from 'qv/chartkit/view/layers/plot/fitted-label';
import { MicroChartGenerator, type MicroChartTarget } from 'qv/chartkit/view/layers/plot/micro-chart-generator';
import { measureOf } from 'qv/chartkit/view/layers/plot/micro-chart-label';
import { type PictureName, pictureTexture } from 'qv/chartkit/view/layers/plot/micro-chart-pictures';
import { isBarType } from 'qv/chartkit/view/layers/plot/micro-chart-setup';
import { PixiContainer } from 'qv/display/pixi-container';
import type { Renderer } from 'qv/display/renderer';
import { Environment } from 'qv/environment/environment';
import { isDarkSkin } from 'qv/styles/skin';
import { createTextStyle, PixiUtil } from 'qv/utils/pixi-util';
import { LabelType } from 'qv/veveravod/configuration/label-type';
import { TrendIconStyle } from 'qv/veveravod/configuration/trend-icon-style';
import { StravelStyles } from 'qv/widgets/stravel/pixi/stravel-styles';

const FONT_SIZE = '9pt';
const TREND_ICON_X = 3;
/** The alert colours cannot be read on the grey rows of the dark skin, so there the badge is filled. */
const DARK_BADGE_PLATE = { color: 0x000000, alpha: 0.7, radius: 5 };
const TREND_LABEL_INSET = 4;
const ANCHORS = { left: 0, center: 0.5, right: 1 } satisfies Partial<Record<TextStyleAlign, number>>;

/**
 * Shows one micro chart through the generator of its data object. From left to right: a trend icon, the first value,
 * the plot, the last value and a trend badge. Changes are drawn together on the next frame, or by `validate`.
 */
export class MicroChartCell extends PixiContainer implements MicroChartTarget {
  readonly graphics: Graphics = this.addChild(new BoxGraphics());
  /** The labels and trend marks are made by the first layout that shows them. */
  leftLabel?: FittedLabel;
  rightLabel?: FittedLabel;
  alertIconUp?: Sprite;
  alertIconDown?: Sprite;
  alertIconNeutral?: Sprite;
  trendLabelBG?: Sprite;
  trendLabel?: FittedLabel;

  /** The fields that the values come from, where they differ among the cells of one generator. Set them with `data`. */
  fields?: MicroChartGenerator['fields'];

  private readonly settings = {
    targetValue: Number.NaN,
    hideChart: false,
    hideLeftLabel: false,
    hideRightLabel: false,
    highlighted: false,
    highlightColor: 0xdddddd,
  };
  private _data?: ChartValues | null;
  private readonly frame = new FrameRequest(() => this.redraw());

  constructor(
    private generator?: MicroChartGenerator | null,
    public renderer?: Renderer | null,
  ) {
    super();
  }

  get configuration(): MicroChartGenerator | null | undefined {
    return this.generator;
  }

  /** Assigning the same generator again shows the changes that were made to it. */
  set configuration(value: MicroChartGenerator | null | undefined) {
    this.generator = value;
    this.invalidate();
  }

  /** The values of each series. Without any, the cell is blank. */
  get data(): ChartValues | null | undefined {
    return this._data;
  }

  set data(value: ChartValues | null | undefined) {
    this._data = value;
    this.invalidate();
  }

  override get width(): number {
    return super.width;
  }

  override set width(value: number) {
    if (value !== super.width) this.invalidate();
    super.width = value;
  }

  override get height(): number {
    return super.height;
  }

  override set height(value: number) {
    if (value !== super.height) this.invalidate();
    super.height = value;
  }

  /** What the segments of a pie are compared with. */
  get targetValue(): number {
    return this.settings.targetValue;
  }

  set targetValue(value: number) {
    this.configure('targetValue', value);
  }

  /** A bar then shows its figures in place of its plot. */
  get hideChart(): boolean {
    return this.settings.hideChart;
  }

  set hideChart(value: boolean) {
    this.configure('hideChart', value);
  }

  get hideLeftLabel(): boolean {
    return this.settings.hideLeftLabel;
  }

  set hideLeftLabel(value: boolean) {
    this.configure('hideLeftLabel', value);
  }

  get hideRightLabel(): boolean {
    return this.settings.hideRightLabel;
  }

  set hideRightLabel(value: boolean) {
    this.configure('hideRightLabel', value);
  }

  get highlighted(): boolean {
    return this.settings.highlighted;
  }

  set highlighted(value: boolean) {
    this.configure('highlighted', value);
  }

  get highlightColor(): number {
    return this.settings.highlightColor;
  }

  set highlightColor(value: number) {
    this.configure('highlightColor', value);
  }

  /** Hides the cell while its data is loading. */
  get pending(): boolean {
    return !this.renderable;
  }

  set pending(value: boolean) {
    this.renderable = !value;
    this.renderer?.invalidate();
  }

  invalidate(): void {
    if (this.frame.isPending || this.destroyed) return;
    this.frame.request();
    this.renderer?.invalidate();
  }

  /** Draws now, if anything has changed. */
  validate(): void {
    if (!this.frame.isPending) return;
    this.frame.cancel();
    this.redraw();
  }

  /** Takes the labels' textures along. The generator and the pictures stay for the other cells. */
  override destroy(): void {
    if (this.destroyed) return;
    this.frame.cancel();
    super.destroy({ children: true });
  }

  protected draw(generator: MicroChartGenerator): void {
    if (this.fields) generator.fields = this.fields;
    this.layout(generator);
    MicroChartGenerator.drawChart(this, 0, 0, this.width, this.height, this.data, generator);
  }

  /** Places the labels and marks, and leaves the generator's plot the room between them. */
  protected layout(generator: MicroChartGenerator): void {
    const { chartContext, gap, indicator } = generator;
    const { chartType } = chartContext;
    const isBar = isBarType(chartType);
    // The points of a scatter or bubble chart have no first and last value.
    const hasLabels = isBar ? this.hideChart : !isEllipseChart(chartType);
    let [left, right] = isBar && this.hideChart ? [0, 0] : [generator.paddingLeft, generator.paddingRight];

    if (indicator?.iconStyle === TrendIconStyle.UP_DOWN) {
      this.placeIcons(generator);
      left += generator.trendIconWidth + gap;
    } else if (indicator?.iconStyle === TrendIconStyle.DIFFERENCE) {
      this.placeBadge(generator);
      right += generator.trendLabelWidth + gap;
    }
    const half = Math.max(0, (this.width - left - right - gap) / 2);
    const isFull = generator.labelType === LabelType.FULL_VALUE;
    const numberWidth = isFull ? generator.expandedLabelWidth : generator.labelWidth;
    // By the format and not by the values, so that the plots of all rows are equally wide.
    const words = wordsOf(measureOf(generator.fields, chartContext.selectedSeriesIndex)?.format);
    const wordsWidth = PixiUtil.getTextWidth(words, `${FONT_SIZE} ${Environment.fontFamily()}`);
    // They shrink rather than take more than a third each, which would leave the plot too little.
    const labelWidth = Math.min(half, numberWidth + wordsWidth, Math.max(numberWidth, (2 * half) / 3));
    // Where no plot stands between them, long labels may grow as far as the middle.
    const reach = this.hideChart ? half : labelWidth;
    const leftPlace = { edge: left + labelWidth, start: left, end: left + reach };
    const rightEnd = this.width - right;
    const rightPlace = { edge: rightEnd - labelWidth, start: rightEnd - reach, end: rightEnd };
    this.leftLabel = this.placeLabel(this.leftLabel, 'right', leftPlace, hasLabels && !this.hideLeftLabel);
    this.rightLabel = this.placeLabel(this.rightLabel, 'left', rightPlace, hasLabels && !this.hideRightLabel);
    if (this.leftLabel?.visible) left += labelWidth + gap;
    if (this.rightLabel?.visible) right += labelWidth + gap;

    const barInset = Math.round((this.height - generator.dataBarHeight) / 2);
    const [top, bottom] = isBar ? [barInset, barInset] : [generator.paddingTop, generator.paddingBottom];
    chartContext.plotInsets = new TQEdgeInsets({ top, left, bottom, right });
  }

  /** Centres a label vertically. It is made when it first shows, and takes its place along the cell with its next text. */
  protected placeLabel(
    existing: FittedLabel | undefined,
    align: keyof typeof ANCHORS,
    place: LabelPlace,
    visible: boolean,
  ): FittedLabel | undefined {
    const label = existing ?? (visible ? this.addLabel(align) : undefined);
    return label && setProperties(label, { visible, place, y: this.height / 2 });
  }

  private addLabel(align: keyof typeof ANCHORS): FittedLabel {
    const style = { fontSize: FONT_SIZE, fontFamily: Environment.fontFamily(), fill: StravelStyles.ROW_FONT_COLOR };
    return this.addChild(new FittedLabel(createTextStyle(style), ANCHORS[align]));
  }

  private placeIcons({ upColor, downColor, neutralColor, trendIconWidth }: MicroChartGenerator): void {
    this.alertIconUp ??= this.addPicture('MicrochartAlertIconUp');
    this.alertIconDown ??= this.addPicture('MicrochartAlertIconDown');
    this.alertIconNeutral ??= this.addPicture('MicrochartAlertIconNeutral');
    const place = { x: TREND_ICON_X, y: Math.round((this.height - trendIconWidth) / 2) };
    setProperties(this.alertIconUp, place, { tint: upColor });
    setProperties(this.alertIconDown, place, { tint: downColor });
    setProperties(this.alertIconNeutral, place, { tint: neutralColor });
  }

  private placeBadge({ trendLabelWidth, trendLabelBGHeight, paddingRight }: MicroChartGenerator): void {
    const x = this.width - trendLabelWidth - paddingRight;
    this.trendLabelBG ??= this.addBadge(trendLabelWidth, trendLabelBGHeight);
    this.trendLabelBG.position.set(x, Math.round((this.height - trendLabelBGHeight) / 2));
    const [start, end] = [x + TREND_LABEL_INSET, x + trendLabelWidth - TREND_LABEL_INSET];
    this.trendLabel = this.placeLabel(this.trendLabel, 'center', { edge: (start + end) / 2, start, end }, true);
  }

  private addBadge(width: number, height: number): Sprite {
    const badge = this.addPicture('MicrochartTrendBG');
    if (isDarkSkin()) {
      const { color, alpha, radius } = DARK_BADGE_PLATE;
      badge.addChild(new Graphics().beginFill(color, alpha).drawRoundedRect(1, 1, width - 2, height - 2, radius));
    }
    return badge;
  }

  private addPicture(name: PictureName): Sprite {
    const texture = pictureTexture(name);
    if (!texture.valid) texture.once('update', () => this.invalidate());
    return this.addChild(new Sprite(texture));
  }

  private configure<Name extends keyof typeof this.settings>(name: Name, value: (typeof this.settings)[Name]): void {
    if (Object.is(value, this.settings[name])) return;
    this.settings[name] = value;
    this.invalidate();
  }

  private redraw(): void {
    if (this.generator) this.draw(this.generator);
  }
}
