import { Icon } from 'qv/ui/icon';
import { KirvoChartType } from 'qv/widgets/kirvo/data/kirvo-chart-type';
import type { KpiItem } from 'qv/widgets/kirvo/data/kpi-item';

/** Two figures; four in two columns; or four side by side, with captions. */
export type TileForm = 'collapsed' | 'compact' | 'wide';

export const FIGURE_NAMES = ['base', 'target', 'variation', 'percent'] as const;
export type FigureName = (typeof FIGURE_NAMES)[number];

/** What one label shows. The figures of the charted series are coloured, and the others plain. */
export interface Figure {
  text?: string;
  color?: string;
  visibleIcon?: string;
  iconColor?: string;
}

/** The colour of the chart's target line. */
const TARGET_COLOR = 'var(--kirvo-target)';
const IDLE_ICON_COLOR = 'var(--kirvo-idle-icon)';

function collapsedFigures(item: KpiItem): Partial<Record<FigureName, Figure>> {
  const { formattedBase: text, textColor: color } = item;
  switch (item.selectedChartType) {
    case KirvoChartType.VARIATION:
      return { base: { text }, variation: { text: item.variation, color } };
    case KirvoChartType.PERCENT:
      return { base: { text }, variation: { text: item.formattedPercent, color } };
    default:
      return { base: { text, color }, variation: { text: item.formattedTarget, color: TARGET_COLOR } };
  }
}

/** What a tile's labels show of a record. `percentOnTop` swaps the right-hand figures of the compact form. */
export function figuresOf(item: KpiItem, form: TileForm, percentOnTop: boolean): Partial<Record<FigureName, Figure>> {
  if (form === 'collapsed') return collapsedFigures(item);

  const figure = (text: string | undefined, type: KirvoChartType, visibleIcon: string, color = item.textColor) => {
    if (type === item.selectedChartType) return { text, visibleIcon, color };
    return form === 'wide' ? { text, visibleIcon, iconColor: IDLE_ICON_COLOR } : { text };
  };
  const variation = figure(item.variation, KirvoChartType.VARIATION, Icon.VAR_CHART);
  const percent = figure(item.formattedPercent, KirvoChartType.PERCENT, Icon.VAR_CHART);
  return {
    base: figure(
      item.formattedBase,
      KirvoChartType.MEASURE,
      item.comparesPeriods ? Icon.LINE_CHART : Icon.VERTICAL_BARS,
    ),
    target: figure(item.formattedTarget, KirvoChartType.MEASURE, Icon.LINE_CHART, TARGET_COLOR),
    ...(form === 'compact' && percentOnTop ? { variation: percent, percent: variation } : { variation, percent }),
  };
}

/** The chart type that a tap on a figure asks for. In the compact form, the right-hand column is one toggle. */
export function chartTypeForTap(
  name: FigureName,
  current: KirvoChartType,
  form: TileForm,
  percentOnTop: boolean,
): KirvoChartType {
  if (name === 'base' || name === 'target') return KirvoChartType.MEASURE;
  const wantsPercent = form === 'compact' ? percentOnTop === (current === KirvoChartType.MEASURE) : name === 'percent';
  return wantsPercent ? KirvoChartType.PERCENT : KirvoChartType.VARIATION;
}
