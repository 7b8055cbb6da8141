import type { ComparisonRecord } from 'platform/engine-protocol/configuration';
import { separatorsOf } from 'platform/number-format';
import type { Rgba32 } from 'qv/chartkit/data/color-forms';
import type { ChartValue } from 'qv/chartkit/view/dynamic/data/IChartData';
import { ChartStyleDef } from 'qv/chartkit/view/dynamic/definition/ChartStyleDef';
import { AlertType } from 'qv/data/alert-type';
import { type FormatProps, NumberFormatter2 } from 'qv/data/formatters/number-formatter';
import { forSkin } from 'qv/styles/skin';
import { Icon } from 'qv/ui/icon';
import { ColorUtil } from 'qv/utils/color-util';
import { ComparisonUtil } from 'qv/utils/comparison-util';

type Rules = ComparisonRecord | undefined;

const UNJUDGED_COLOR = ColorUtil.rgbToColorRGBA(0xa0a0a0);

const CHART_COLORS = {
  LIGHT: {
    background: 0xfafafaff,
    target: 0x444444ff,
    axis: 0xe6e6e6ff,
    grid: 0xe6e6e6ff,
    label: 0x737373ff,
    baseSeries: 0xd2d2d280,
    targetSeries: 0x416886ff,
  },
  DARK: {
    background: 0x1a1a1aff,
    target: 0xffffffff,
    axis: 0xe5e5e5ff,
    grid: 0x2d2d2dff,
    label: 0x949494ff,
    baseSeries: 0x43474b80,
    targetSeries: 0x0091ffff,
  },
};
const TARGET_SERIES = 1;

/** The colour that judges a value against its target; grey when there is no verdict. */
function getAlertColor(comparison: Rules, value: ChartValue, target: ChartValue, asNumber?: false): string;
function getAlertColor(comparison: Rules, value: ChartValue, target: ChartValue, asNumber: true): Rgba32;
function getAlertColor(comparison: Rules, value: ChartValue, target: ChartValue, asNumber = false): string | Rgba32 {
  const level = ComparisonUtil.getComparisonAlert(comparison, value, target);
  const color = AlertType.getVerdictColor(level) ?? UNJUDGED_COLOR;
  return asNumber ? ColorUtil.colorRGBAToRGBAHex(color) : color.toString();
}

/** The shade of the alert colour that can be read on the current skin. */
function getAlertTextColor(comparison: Rules, value: ChartValue, target: ChartValue): string {
  return AlertType.getTextColor(ComparisonUtil.getComparisonAlert(comparison, value, target));
}

/** Up only for a value above its target. */
function getTrendIcon(value: ChartValue, target: ChartValue): string {
  return ComparisonUtil.compare(null, value, target).figures.DIFFERENCE > 0
    ? Icon.TREND_ARROW_UP
    : Icon.TREND_ARROW_DOWN;
}

/** A fraction in percent, to two decimals. */
function toPercent(fraction: number): number {
  return Math.round(fraction * 10_000) / 100 || 0;
}

/**
 * As "+12.34" or "-0.5", without a percent sign, and with the separators of the measure's format. A share is no change,
 * and so has no "+".
 */
function formatPercentage(fraction: number, format?: FormatProps | null, isShare = false): string {
  const percent = toPercent(fraction);
  return NumberFormatter2.format(percent, separatorsOf(format), { hasPlus: percent > 0 && !isShare });
}

/** In the measure's own format, and with a sign either way, unless it rounds to nothing. */
function formatVariation(variation: ChartValue, format?: FormatProps | null): string {
  const isNothing = NumberFormatter2.format(variation, format) === NumberFormatter2.format(0, format);
  return NumberFormatter2.format(variation, format, { hasPlus: !isNothing });
}

/** A new style in the colours of the current skin. */
function getChartStyleDef(): ChartStyleDef {
  const colors = forSkin(CHART_COLORS);
  return new ChartStyleDef({
    backgroundColor: colors.background,
    targetColor: colors.target,
    seriesColorCallback: (series) => (series === TARGET_SERIES ? colors.targetSeries : colors.baseSeries),
    plotPaddingTop: 5,
    plotPaddingRight: 20,
    plotPaddingBottom: 30,
    plotPaddingLeft: 55,
    barPadding: 3,
    xAxisTickCount: 3,
    xAxisClampAtZero: true,
    xAxisLineVisible: false,
    xAxisLineColor: colors.axis,
    xAxisGridLinesVisible: false,
    xAxisGridLineColor: colors.grid,
    xAxisGridLineThickness: 1,
    xAxisLabelColor: colors.label,
    xAxisLabelYOffset: 5,
    yAxisTickCount: 3,
    yAxisClampAtZero: true,
    yAxisLineColor: colors.axis,
    yAxisGridLineColor: colors.grid,
    yAxisGridLineThickness: 1,
    yAxisLabelColor: colors.label,
    yAxisLabelXOffset: -5,
    yAxisLabelInset: 8,
  });
}

/** The colours, icons and texts that the views of an indicator board share. */
export const KirvoUtil = {
  getAlertColor,
  getAlertTextColor,
  getTrendIcon,
  toPercent,
  formatPercentage,
  formatVariation,
  getChartStyleDef,
};
