import type { Rgba32 } from 'qv/chartkit/data/color-forms';

export type ValueColorCallback = (seriesIndex: number, valueIndex: number) => Rgba32 | null | undefined;

/**
 * The look of a dynamic chart. Lengths are pixels and colours 0xRRGGBBAA. A line without a colour or a thickness is
 * not drawn, a label without a colour is black, and a missing offset is 0.
 */
export class ChartStyleDef {
  backgroundColor?: Rgba32;
  seriesColorCallback?: (seriesIndex: number) => Rgba32;
  /** The colour of a data bar, and the one in which a selected value is marked. */
  valueColorCallback?: ValueColorCallback | null;

  // From the chart's rectangle to the plot frame. The axis labels stand in these margins.
  plotPaddingLeft = 0;
  plotPaddingRight = 0;
  plotPaddingTop = 0;
  plotPaddingBottom = 0;

  xAxisLineColor?: Rgba32;
  xAxisLineThickness?: number;
  xAxisGridLinesVisible = true;
  xAxisGridLineColor?: Rgba32;
  xAxisGridLineThickness?: number;
  xAxisLabelsVisible = true;
  xAxisLabelColor?: Rgba32;
  xAxisLabelXOffset?: number;
  xAxisLabelYOffset?: number;

  yAxisLineVisible = true;
  yAxisLineColor: Rgba32 = 0x00ffffff;
  yAxisLineThickness = 1;
  yAxisGridLinesVisible = true;
  yAxisGridLineColor?: Rgba32;
  yAxisGridLineThickness?: number;
  yAxisLabelsVisible = true;
  yAxisLabelColor?: Rgba32;
  yAxisLabelXOffset?: number;
  yAxisLabelYOffset?: number;
  /** What the labels of a wide scale leave free at the chart's edge. */
  yAxisLabelInset = 0;

  /** The room above and below a data bar. */
  barPadding = 5;
  targetColor: Rgba32 = 0x808080ff;
  barValueLabelVisible = false;
  barValueLabelColor?: Rgba32;
  barValueLabelXOffset?: number;
  barValueLabelYOffset?: number;
  barTargetLabelVisible = false;
  barTargetLabelColor?: Rgba32;
  barTargetLabelXOffset?: number;
  barTargetLabelYOffset?: number;

  /** A pie's centre disc, pointer and ring. */
  pieTotalLabelBgColor: Rgba32 = 0xeeeeeeff;
  /** Lies under the centre disc, so that the total can be read over any wedges. */
  pieTotalShadeColor: Rgba32 = 0x000000d0;
  pieTotalLabelColor: Rgba32 = 0xffffffff;
  pieTotalValueLabelColor: Rgba32 = 0xffffffff;
  pieWedgeLabelColor: Rgba32 = 0xffffffff;

  // The chart's owner draws the titles.
  xAxisTitleVisible = true;
  yAxisTitleVisible = true;

  // No drawing code reads these: every axis has about four ticks, and its range follows from the chart's type.
  xAxisTickCount = 5;
  yAxisTickCount = 5;
  xAxisClampAtZero = false;
  yAxisClampAtZero = false;
  xAxisLineVisible = true;
  barToggleEnabled = false;

  constructor(settings: Partial<ChartStyleDef> = {}) {
    Object.assign(this, settings);
  }

  /** A style holds nothing that needs releasing. */
  destroy(): void {}
}
