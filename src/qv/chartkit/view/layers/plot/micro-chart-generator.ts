/*
 * Turns the values of a micro chart cell into its plot, its end labels and its trend mark. One
 * static draw call sets the shared context's frame, feeds it the data, paints the plot, and then
 * reads the figures back from the context for the marks and labels. The context is overwritten by
 * each draw, so nothing read from it holds for an earlier cell. Plot insets are not set here: the
 * caller must put them on the context before drawing. Formatters, colours and widths belong to the
 * generator, and changing them affects each cell drawn afterwards.
 */
import type { Graphics, Sprite } from 'pixi.js-legacy';
import type { ComparisonRecord, IndicatorRecord } from 'platform/engine-protocol/configuration';
import type { FieldRecord } from 'platform/engine-protocol/data';
import { isPercentFormat, separatorsOf } from 'platform/number-format';
import { setProperties } from 'platform/set-properties';
import { type ChartValues, totalOf } from 'qv/chartkit/data/chart-values';
import { TQChartType } from 'qv/chartkit/data/tq-chart-type';
import { TQPalette } from 'qv/chartkit/data/tq-palette';
import { TQRect } from 'qv/chartkit/data/tq-rect';
import type { TQSeriesPalette } from 'qv/chartkit/data/tq-series-palette';
import { TQAxis } from 'qv/chartkit/include/axes/tq-axis';
import { type ValueRange, withLimits } from 'qv/chartkit/src/axes/value-range';
import { isSecondarySeries } from 'qv/chartkit/src/charts/plot-settings';
import type { TQContext } from 'qv/chartkit/src/charts/tq-context';
import { MAX_SERIES } from 'qv/chartkit/view/dynamic/definition/chart-traits';
import type { FittedLabel } from 'qv/chartkit/view/layers/plot/fitted-label';
import { measureOf } from 'qv/chartkit/view/layers/plot/micro-chart-label';
import { drawnMembers, labelledSeries, memberPalette } from 'qv/chartkit/view/layers/plot/micro-chart-members';
import { limitsFor } from 'qv/chartkit/view/layers/plot/micro-chart-range';
import {
  createMicroChartContext,
  isBarType,
  type MicroChartSettings,
  trendColors,
} from 'qv/chartkit/view/layers/plot/micro-chart-setup';
import { PlotProcedures } from 'qv/chartkit/view/layers/plot/plot-procedures';
import { AlertType } from 'qv/data/alert-type';
import { ComparisonMethod } from 'qv/data/comparison-method';
import { NumberFormatter2 } from 'qv/data/formatters/number-formatter';
import { shortNumber } from 'qv/data/formatters/short-number';
import { ValueEvaluationMethod } from 'qv/data/value-evaluation-method';
import { inSeriesOrder } from 'qv/styles/series-colors';
import { ComparisonUtil, type Outcome } from 'qv/utils/comparison-util';
import { ThemeManager } from 'qv/veveravod/client/theme-manager';
import type { LabelFormatter } from 'qv/veveravod/configuration/chart-configuration';
import { LabelType } from 'qv/veveravod/configuration/label-type';
import { legibleOnRows, StravelStyles } from 'qv/widgets/stravel/pixi/stravel-styles';

/** What a generator draws into. Placing and showing the labels is the target's own business. */
export interface MicroChartTarget {
  readonly graphics: Graphics;
  readonly leftLabel?: FittedLabel;
  readonly rightLabel?: FittedLabel;
  /**
   * The three icons are used only when all of them are present, since each draw decides the
   * visibility of all three.
   */
  readonly alertIconUp?: Sprite;
  readonly alertIconDown?: Sprite;
  readonly alertIconNeutral?: Sprite;
  /**
   * The badge needs both its background and its label; with either one absent, neither is touched.
   */
  readonly trendLabelBG?: Sprite;
  readonly trendLabel?: FittedLabel;
  /**
   * Also hides the highlight, which is drawn into the same graphics as the plot.
   */
  readonly hideChart: boolean;
  readonly highlighted: boolean;
  readonly highlightColor: number;
  readonly targetValue: number;
}

/** A figure, and where it lies among the data. A total follows the last value of its series. */
interface Figure {
  readonly value: number;
  /**
   * Handed to a label callback together with `index`. For a target it names the target's field,
   * which need not be the series the value was read from.
   */
  readonly series: number;
  readonly index: number;
}

/** The figures that a cell's labels and trend mark show. */
interface Reading {
  readonly left: Figure;
  readonly right: Figure;
  /** The pair that the comparison judges. */
  readonly judged: readonly [value: number, reference: number];
  /** By comparison method. */
  readonly trend: Outcome['figures'];
}

const SIGNIFICANT_DIGITS = 3;
/** Among the fields of a comparison, or of a pie against a target. */
const TARGET_SERIES = 1;
/**
 * Taken off on each side, so a highlight in a cell of 100 by 40 starts at (3, 2) and measures 94
 * by 36.
 */
const HIGHLIGHT_INSET = { x: 3, y: 2 };
/**
 * Keyed by comparison method, so that the trend text can look its pattern up. Only the pattern for
 * a difference puts a plus before a gain.
 */
const PATTERNS = {
  label: '¤#,##0.00;-¤#,##0.00',
  [ComparisonMethod.PERCENT]: '#,##0.##%;-#,##0.##%',
  [ComparisonMethod.PERCENT_DIFFERENCE]: '+#,##0.##%;-#,##0.##%',
};

function formatterWith(formatString: string): NumberFormatter2 {
  return setProperties(new NumberFormatter2(), { formatString, currencySymbol: '' });
}

/**
 * Draws the micro charts of one data object. All its cells share it, and with it one plot context: a draw feeds the
 * context a cell's data and finishes that cell before the next one starts.
 */
export class MicroChartGenerator {
  static readonly DATA_BAR_HEIGHT_DEFAULT = 10;

  readonly chartContext: TQContext;
  readonly indicator?: IndicatorRecord;
  readonly upColor: number;
  readonly downColor: number;
  readonly neutralColor = StravelStyles.ROW_FONT_COLOR_INT;
  /**
   * One instance serves both percentage methods. Its pattern and separators are set again before
   * each use, so settings made elsewhere do not last.
   */
  readonly percentageFormatter = formatterWith(PATTERNS.PERCENT_DIFFERENCE);

  /** The picked series, whose first and last values the labels show. */
  selectedSeriesIndex: number;
  /**
   * Full values are written only for FULL_VALUE; any other type, or none, abbreviates. The cell's
   * layout also goes by it when it chooses between the two label widths.
   */
  labelType?: LabelType;
  /**
   * Takes precedence over `labelFormatter` whenever it is set.
   */
  labelFormatterCallback: LabelFormatter | null;
  /** Absent when the generator was made with a label callback. */
  labelFormatter?: NumberFormatter2;
  /**
   * Looked up at draw time, also by the colour callback, so it can be assigned after construction.
   */
  comparison?: ComparisonRecord | null;
  /** The fields of the record, in whose unit a difference is written. */
  fields?: readonly Partial<FieldRecord>[];

  /** The range that all cells share. NaN keeps the last number, or leaves that end to each cell's data. */
  minimum = Number.NaN;
  maximum = Number.NaN;

  /**
   * The cell's layout counts both side paddings as 0 for a bar that hides its plot.
   */
  paddingLeft = 5;
  paddingRight = 5;
  paddingTop = 12;
  paddingBottom = 12;
  /**
   * Bars are centred by this height in place of the top and bottom paddings: in a cell 40 high, 10
   * gives insets of 15.
   */
  dataBarHeight: number = MicroChartGenerator.DATA_BAR_HEIGHT_DEFAULT;
  gap = 10;
  /**
   * Reserves the room at the left, and also serves as the icon's height when the cell centres it.
   */
  trendIconWidth = 26;
  trendLabelWidth = 52;
  trendLabelBGHeight = 23;
  /**
   * Room for the number alone; the layout adds the width of the format's words and then caps the
   * sum. In a line cell 300 wide without a trend mark, each half has (300 - 5 - 5 - 10) / 2 = 140,
   * so 50 plus words of 60 is cut from 110 to about 93, two thirds of the half.
   */
  labelWidth = 50;
  expandedLabelWidth = 70;

  /** By document member. */
  private readonly seriesPalettes: readonly TQSeriesPalette[];
  /** Where the labels take the colour of their series. */
  private readonly labelColors: ReadonlyMap<TQSeriesPalette, string>;
  /**
   * Outlives a single draw: an end that is set back to NaN still has the last number it was given.
   */
  private limits: ValueRange = [Number.NaN, Number.NaN];

  private constructor(settings: MicroChartSettings) {
    const context = createMicroChartContext(settings);
    this.chartContext = context;
    this.indicator = settings.indicators?.[0];
    // The generator keeps the picked index, while the context's copy is replaced at each draw by
    // the series that is labelled.
    this.selectedSeriesIndex = context.selectedSeriesIndex = settings.labelSeries || 0;
    this.labelType = settings.labelType;
    this.labelFormatterCallback = settings.labelFormatterCallback ?? null;
    if (!this.labelFormatterCallback) this.labelFormatter = formatterWith(PATTERNS.label);

    const trend = trendColors(this.indicator);
    this.upColor = trend?.up ?? this.neutralColor;
    this.downColor = trend?.down ?? this.neutralColor;
    // Without an alert colour for the value, the first series' colour in the current palette is
    // used.
    context.colorCallback = (value, target) =>
      ComparisonUtil.getAlertColor(this.comparison, value, target) ?? context.getSeriesPaletteAtIndex(0).color;

    const isPlain = isBarType(context.chartType);
    // Labels take series colours only where there are several series to tell apart and no chart
    // palette was passed in. Otherwise the map below stays empty and they get the row colour.
    const hasSeriesColors = !isPlain && !settings.chartPalette && (settings.series?.length ?? 0) > 1;
    const palette = hasSeriesColors ? ThemeManager.getInstance().theme?.getChartPaletteById(settings.paletteId) : null;
    const labelColors = palette
      ? inSeriesOrder(palette.seriesPalettes, settings.series).map(({ labelValue }) => legibleOnRows(labelValue))
      : [];
    this.seriesPalettes = context.palette.seriesPalettes;
    // Keyed by the palette objects themselves, so a lookup succeeds only with the same object, not
    // with an equal copy.
    this.labelColors = new Map(labelColors.map((color, position) => [this.seriesPalettes[position], color]));
  }

  /** Settings without a `labelSeries` get their selected series as that. */
  static initWithConfiguration(settings: MicroChartSettings): MicroChartGenerator {
    // Writes into the caller's own object. A `labelSeries` of 0 is kept, as only null and
    // undefined are replaced.
    settings.labelSeries ??= settings.selectedSeriesIndex;
    return new MicroChartGenerator(settings);
  }

  /**
   * Redraws the target within the context's `plotInsets`. Data without a valid value blanks it, since a pooled cell
   * would otherwise keep another row's figures.
   */
  static drawChart(
    target: MicroChartTarget,
    x: number,
    y: number,
    width: number,
    height: number,
    data: ChartValues | null | undefined,
    generator: MicroChartGenerator,
  ): void {
    const { graphics } = target;
    const context = generator.chartContext;
    context.frame = TQRect.make(x, y, width, height);
    // Needed even when the plot is hidden, because the labels and the trend mark read their
    // figures from the context.
    generator.feed(data ?? [], target.targetValue);

    graphics.clear();
    graphics.visible = !target.hideChart;
    // Comes before the plot so that it lies beneath it.
    if (target.highlighted) {
      const inset = HIGHLIGHT_INSET;
      graphics.beginFill(target.highlightColor);
      graphics.drawRect(x + inset.x, y + inset.y, width - 2 * inset.x, height - 2 * inset.y).endFill();
    }
    if (!target.hideChart && context.plotWidth > 0) PlotProcedures.drawChart(graphics, context);

    // An undefined reading is what blanks the cell: the marks are hidden and the visible labels
    // are given an empty text.
    const reading = context.isCorrupt ? undefined : generator.read(data ?? [], target.targetValue);
    generator.drawTrendIcon(target, reading);
    generator.drawLabels(target, reading);
  }

  /**
   * Loads one cell's data into the shared context: palette, range and target first, then the
   * values, then the labelled series. The read step relies on that last index.
   */
  private feed(allData: ChartValues, targetValue: number): void {
    const context = this.chartContext;
    const drawn = drawnMembers(context.chartType, allData, this.selectedSeriesIndex);
    context.palette = new TQPalette({ seriesPalettes: memberPalette(this.seriesPalettes, drawn) });
    // Series that are left out keep their places, but are empty. A stack leaves out none.
    const isWhole = allData.length <= MAX_SERIES || context.chartType === TQChartType.COLUMN_STACKED;
    // Nulls in place of a removed series keep every series at its index and at its length.
    const data = isWhole
      ? allData
      : allData.map((values, series) => (drawn.includes(series) ? values : values.map(() => null)));
    this.limits = withLimits(this.limits, [this.minimum, this.maximum]);
    // Series on the secondary axis do not widen the range of the primary one.
    const primary = data.filter((_values, series) => !isSecondarySeries(context, series));
    [context.explicitMinimumValue, context.explicitMaximumValue] = limitsFor(context.chartType, primary, this.limits);
    // The target is part of the range, so it must be there before the data.
    context.targetValue = targetValue;
    context.setData(
      data.length,
      data.map((values) => values.length),
      data,
    );
    context.selectedSeriesIndex = labelledSeries(context.chartType, allData, this.selectedSeriesIndex);
  }

  /**
   * Picks the two labelled figures and the comparison for the trend mark. Call it only after a
   * feed that left valid data, since it reads the context and, for a pie against a target, takes
   * `data[0]` for granted.
   */
  private read(data: ChartValues, targetValue: number): Reading {
    const { chartContext: context } = this;
    const series = context.selectedSeriesIndex;
    const endIndex = Math.max(context.getValueCountForSeries(series) - 1, 0);
    const valueAt = (index: number) => context.getDataValueFromSeriesAtIndex(series, index, TQAxis.VALUE_AXIS);
    const first = { value: valueAt(0), series, index: 0 };
    const last = { value: valueAt(endIndex), series, index: endIndex };
    // The trend is measured from `base`, whereas the judged pair holds the two labelled values.
    // With 80, 90 and 100 and an origin index of 1, the labels show 80 and 100, the trend compares
    // 100 with 90, and the colour judges 100 against 80.
    const reading = (left: Figure, right: Figure, base: number): Reading => {
      const { figures } = ComparisonUtil.compare(this.comparison, right.value, base);
      // Of a trend, also the plain percentage is that of the change.
      const trend = { ...figures, PERCENT: figures.PERCENT_DIFFERENCE };
      return { left, right, judged: [right.value, left.value], trend };
    };

    // Both kinds of targets have a field of their own.
    if (context.chartType === TQChartType.BAR_COMPARE) {
      // A bar's own value comes first and its target last, so the first is compared with the last,
      // the reverse of a trend. The plain percentage stays as it is here.
      const { figures: trend } = ComparisonUtil.compare(this.comparison, first.value, last.value);
      return { left: first, right: { ...last, series: TARGET_SERIES }, judged: [first.value, last.value], trend };
    }
    if (context.chartType === TQChartType.STACKED_BAR_VS_TARGET_VALUE) {
      const target = { value: targetValue, series: TARGET_SERIES, index: 0 };
      // The total's index is one past the last segment: with three segments it is 3.
      return reading(target, { value: totalOf(data[0]), series: 0, index: data[0].length }, targetValue);
    }
    return reading(first, last, valueAt(this.indicator?.calculationOriginIndex ?? 0));
  }

  private drawTrendIcon(target: MicroChartTarget, reading: Reading | undefined): void {
    const { alertIconUp, alertIconDown, alertIconNeutral, trendLabelBG, trendLabel } = target;
    if (alertIconUp && alertIconDown && alertIconNeutral) {
      const method = this.indicator?.valueEvaluationMethod ?? ValueEvaluationMethod.NEUTRAL;
      // A neutral method, a missing reading and a NaN difference all end up as 0, so exactly one
      // icon shows whenever there is a reading.
      const trend = (method !== ValueEvaluationMethod.NEUTRAL && reading?.trend.DIFFERENCE) || 0;
      alertIconUp.visible = trend > 0;
      alertIconDown.visible = trend < 0;
      alertIconNeutral.visible = trend === 0 && reading !== undefined;
    }
    if (!trendLabelBG || !trendLabel) return;
    trendLabelBG.visible = trendLabel.visible = reading !== undefined;
    if (!reading) return;
    const [value, reference] = reading.judged;
    trendLabelBG.tint = ComparisonUtil.getAlertColor(this.comparison, value, reference) ?? this.neutralColor;
    const level = ComparisonUtil.getComparisonAlert(this.comparison, value, reference);
    // Set before the text is written. Without an alert level the label keeps the colour of the
    // row.
    trendLabel.style.fill = level ? legibleOnRows(AlertType.getTextColor(level)) : StravelStyles.ROW_FONT_COLOR;
    trendLabel.write(this.trendText(reading));
  }

  /**
   * Writes the change as a percentage, in percentage points or in the measure's unit, depending on
   * the indicator's method.
   */
  private trendText({ trend }: Reading): string {
    const method = this.indicator?.comparisonMethod;
    const { base, target } = this.comparison ?? {};
    const measure = this.fieldOf(base) ?? measureOf(this.fields, this.chartContext.selectedSeriesIndex);
    const separators = separatorsOf(measure);
    if (method === ComparisonMethod.PERCENT || method === ComparisonMethod.PERCENT_DIFFERENCE) {
      Object.assign(this.percentageFormatter, separators, { formatString: PATTERNS[method] });
      return this.percentageFormatter.formatAbbreviated(trend[method], SIGNIFICANT_DIGITS);
    }
    // Without a target field the measure stands in for it, so the measure's format alone decides.
    const arePercentages = [measure, this.fieldOf(target) ?? measure].every((field) => isPercentFormat(field?.format));
    // An explicit false from the indicator also wins over the formats.
    const inPoints = this.indicator?.displayAsPercentagePoints ?? arePercentages;
    // Points scale the fraction up: a difference of 0.05 is written as 5.
    return inPoints ? shortNumber(100 * trend.DIFFERENCE, separators) : shortNumber(trend.DIFFERENCE, measure);
  }

  private fieldOf(side?: { id: string }): Partial<FieldRecord> | undefined {
    // If several fields share an id, the last one counts.
    return this.fields?.findLast(({ id }) => id === side?.id);
  }

  private drawLabels({ leftLabel, rightLabel }: MicroChartTarget, reading: Reading | undefined): void {
    const { chartContext } = this;
    const isAbbreviated = this.labelType !== LabelType.FULL_VALUE;
    const write = (label: FittedLabel | undefined, figure: Figure | undefined) => {
      // Layout has already decided the visibility, so a hidden label is not formatted at all.
      if (!label?.visible) return;
      const palette = chartContext.getSeriesPaletteAtIndex(chartContext.selectedSeriesIndex);
      label.style.fill = this.labelColors.get(palette) ?? StravelStyles.ROW_FONT_COLOR;
      const textOf = (isShort: boolean) => (figure ? this.labelText(figure, isShort) : '');
      // The short text goes along as a function, so it is formatted only if the label asks for it.
      label.write(textOf(isAbbreviated), () => textOf(true));
    };
    write(leftLabel, reading?.left);
    write(rightLabel, reading?.right);
  }

  private labelText({ series, index, value }: Figure, isAbbreviated: boolean): string {
    const { labelFormatterCallback, labelFormatter } = this;
    if (labelFormatterCallback) return labelFormatterCallback(series, index, value, isAbbreviated);
    // Empty when there is neither a callback nor a formatter, as after clearing the callback of a
    // generator that was made with one.
    return (
      (isAbbreviated ? labelFormatter?.formatAbbreviated(value, SIGNIFICANT_DIGITS) : labelFormatter?.format(value)) ??
      ''
    );
  }
}
