/*
 * Picks the class that draws a chart from its chart type and rendering type. A single table maps
 * chart types to families, and both functions read it, so a type's layers and its laser setting
 * are changed in one entry. A type without an entry gets no layer and no laser. The layer is
 * returned as constructed, and its first `onLayoutChanged` call is left to the caller.
 */
import { type ByServerType, TQChartType } from 'qv/chartkit/data/tq-chart-type';
import { ChartRenderingType } from 'qv/chartkit/model/chart-rendering-type';
import { AreaDancingPlotLayer } from 'qv/chartkit/view/layers/area-dancing-plot-layer';
import { AreaGraphicsPlotLayer } from 'qv/chartkit/view/layers/area-graphics-plot-layer';
import { ColumnClusteredDancingPlotLayer } from 'qv/chartkit/view/layers/column-clustered-dancing-plot-layer';
import { ColumnClusteredGraphicsPlotLayer } from 'qv/chartkit/view/layers/column-clustered-graphics-plot-layer';
import { ColumnStackedDancingPlotLayer } from 'qv/chartkit/view/layers/column-stacked-dancing-plot-layer';
import { ColumnStackedGraphicsPlotLayer } from 'qv/chartkit/view/layers/column-stacked-graphics-plot-layer';
import { ComboDancingPlotLayer } from 'qv/chartkit/view/layers/combo-dancing-plot-layer';
import { ComboGraphicsPlotLayer } from 'qv/chartkit/view/layers/combo-graphics-plot-layer';
import { CompareBarDancingPlotLayer } from 'qv/chartkit/view/layers/compare-bar-dancing-plot-layer';
import { CompareBarGraphicsPlotLayer } from 'qv/chartkit/view/layers/compare-bar-graphics-plot-layer';
import { EllipseBasedDancingPlotLayer } from 'qv/chartkit/view/layers/ellipse-based-dancing-plot-layer';
import { EllipseBasedGraphicsPlotLayer } from 'qv/chartkit/view/layers/ellipse-based-graphics-plot-layer';
import { FadeTransitionPlotLayer } from 'qv/chartkit/view/layers/fade-transition-plot-layer';
import type { GraphicsPlotLayer } from 'qv/chartkit/view/layers/graphics-plot-layer';
import { LineDancingPlotLayer } from 'qv/chartkit/view/layers/line-dancing-plot-layer';
import { LineGraphicsPlotLayer } from 'qv/chartkit/view/layers/line-graphics-plot-layer';
import { PieDancingPlotLayer } from 'qv/chartkit/view/layers/pie-dancing-plot-layer';
import { PieGraphicsPlotLayer } from 'qv/chartkit/view/layers/pie-graphics-plot-layer';
import type { PlotLayer, PlotLayerClass, PlotLayerOptions } from 'qv/chartkit/view/layers/plot-layer';
import { SingleBarGraphicsPlotLayer } from 'qv/chartkit/view/layers/single-bar-graphics-plot-layer';

/**
 * What chart types that are drawn alike have in common. Several types may point to the same
 * object, so a change to one constant below reaches each type that uses it.
 */
interface Family {
  /**
   * Serves static rendering, and is also the class handed to the fading layer, or built in its
   * place for a pie.
   */
  still: PlotLayerClass<GraphicsPlotLayer>;
  /** A family without a dancing layer has no fading one either. */
  dancing?: PlotLayerClass;
  /** Whether a laser or a crosshair accompanies the selection. */
  laser: boolean;
}

const LINES: Family = { still: LineGraphicsPlotLayer, dancing: LineDancingPlotLayer, laser: true };
const AREAS: Family = { still: AreaGraphicsPlotLayer, dancing: AreaDancingPlotLayer, laser: true };
const COLUMNS: Family = {
  still: ColumnClusteredGraphicsPlotLayer,
  dancing: ColumnClusteredDancingPlotLayer,
  laser: false,
};
const ELLIPSES: Family = { still: EllipseBasedGraphicsPlotLayer, dancing: EllipseBasedDancingPlotLayer, laser: true };
/**
 * With no `dancing` entry, these types get a layer for STATIC and null for any other rendering
 * type.
 */
const SINGLE_BARS: Family = { still: SingleBarGraphicsPlotLayer, laser: false };

const FAMILIES: ByServerType<Family> = {
  [TQChartType.LINE]: LINES,
  [TQChartType.LINE_STEP]: LINES,
  [TQChartType.AREA]: AREAS,
  [TQChartType.AREA_STEP]: AREAS,
  [TQChartType.COLUMN_CLUSTERED]: COLUMNS,
  [TQChartType.WATERFALL]: COLUMNS,
  [TQChartType.COLUMN_STACKED]: {
    still: ColumnStackedGraphicsPlotLayer,
    dancing: ColumnStackedDancingPlotLayer,
    laser: false,
  },
  [TQChartType.COMBO]: { still: ComboGraphicsPlotLayer, dancing: ComboDancingPlotLayer, laser: true },
  [TQChartType.SCATTER]: ELLIPSES,
  [TQChartType.BUBBLE]: ELLIPSES,
  [TQChartType.PIE]: { still: PieGraphicsPlotLayer, dancing: PieDancingPlotLayer, laser: false },
  [TQChartType.BAR_COMPARE]: { still: CompareBarGraphicsPlotLayer, dancing: CompareBarDancingPlotLayer, laser: false },
  [TQChartType.BAR_DATA_VALUE]: { still: CompareBarGraphicsPlotLayer, laser: false },
  [TQChartType.BAR_STACKED_SINGLE]: SINGLE_BARS,
  [TQChartType.STACKED_BAR_VS_TARGET_VALUE]: SINGLE_BARS,
};

/** Whether a laser accompanies the selection of the chart type. */
export function usesLaser(chartType: TQChartType): boolean {
  // The fallback covers a chart type that has no entry at run time.
  return FAMILIES[chartType]?.laser ?? false;
}

/** The plot layer for a chart type and a rendering type; null for a pair that is not supported. */
export function createPlotLayer(
  options: PlotLayerOptions & { chartType: TQChartType },
  renderingType: ChartRenderingType,
): PlotLayer | null {
  // The empty object leaves both classes undefined for an unknown type, so the checks below end in
  // null instead of throwing.
  const { still, dancing } = FAMILIES[options.chartType] ?? {};
  // Tested before `dancing` is required, so that a family with only a still layer can be drawn:
  // BAR_DATA_VALUE gets its layer here, but null one line further down if asked to fade.
  if (renderingType === ChartRenderingType.STATIC) return still ? new still(options) : null;
  // Has to precede the fade case, which is built from `still` alone and would otherwise accept a
  // family without a dancing layer.
  if (!still || !dancing) return null;
  // Whatever is neither static nor a fade ends up here. LINE, for example, gives
  // LineDancingPlotLayer, while with FADE_TRANSITION it goes on to a FadeTransitionPlotLayer made
  // with LineGraphicsPlotLayer.
  if (renderingType !== ChartRenderingType.FADE_TRANSITION) return new dancing(options);
  // Two wheels could not turn as one, so a pie does not fade.
  return options.chartType === TQChartType.PIE ? new still(options) : new FadeTransitionPlotLayer(options, still);
}
