/*
 * Draws a single bar from the baseline to a value, with an optional target line. The records are
 * read by place, the first as the value and the second as the target. Both drawing methods reduce
 * them to two positions, derive an alert level, turn it into a colour and hand over to the same
 * bar routine. They differ in the area used and in where the colours come from.
 */
import { TQChartType } from 'qv/chartkit/data/tq-chart-type';
import type { TQPointData } from 'qv/chartkit/data/tq-point-data';
import type { SeriesProperties } from 'qv/chartkit/model/properties/series-properties';
import { strokeLines } from 'qv/chartkit/view/layers/plot/chart-plotter';
import { type Move, type Scene, SeriesPlotter } from 'qv/chartkit/view/layers/plot/series-plotter';
import { PlotArea } from 'qv/chartkit/view/layers/plot-area';
import { MathUtils } from 'qv/chartkit/view/utils/chart-math-utils';
import { type AlertLevel, AlertType } from 'qv/data/alert-type';
import { ThemeManager } from 'qv/veveravod/client/theme-manager';

const TARGET_LINE_WIDTH = 2;
const MOVING_TARGET_COLOR = 'rgb(179, 179, 179)';

/** The normalised positions of the value and its target. What is missing is NaN. */
type BarPositions = readonly number[];

/** The series' own verdict, or else good for a value within its target; `isUpGood` false turns that around. */
function alertLevel(series: SeriesProperties, [value, target]: BarPositions): AlertLevel | null | undefined {
  // The series' own function has the last word, even when it returns nothing.
  if (series.alertFunction) return series.alertFunction();
  const passesTarget = value > target;
  // With `isUpGood` true, a value of 0.8 against a target of 0.6 is BAD and one of 0.5 is GOOD. A
  // value equal to its target does not pass it, and neither does one whose target is NaN or
  // absent, since the comparison is then false.
  return passesTarget === series.isUpGood ? AlertType.BAD : AlertType.GOOD;
}

function themeColor(name: 'dataColor' | 'negativeDataColor'): string {
  return ThemeManager.getInstance().theme?.palette?.[name] ?? AlertType.NEUTRAL_COLOR_STRING;
}

function movingColor(series: SeriesProperties, level: AlertLevel | null | undefined): string {
  if (level === AlertType.GOOD) return series.positiveStartColor;
  if (level === AlertType.FAIR) return series.fairStartColor;
  if (level === AlertType.BAD) return series.negativeStartColor;
  // No level at all also ends here and takes the plain data colour.
  return themeColor(level === AlertType.NEUTRAL_NEGATIVE ? 'negativeDataColor' : 'dataColor');
}

function drawBar(
  { canvas, area, context }: Scene,
  [value, target]: BarPositions,
  barColor: string,
  targetColor: string,
): void {
  const baseline = area.xAt(context.valueAxisBaselinePosition);
  canvas.setHexFillColor(barColor);
  // The width is signed: with the baseline at 100 and the value at 60 it is -40, and the bar
  // reaches to the left.
  canvas.fillRect(baseline, area.y, area.xAt(value) - baseline, area.height);
  // `isFinite` turns away both a NaN target and one that is undefined because there is no second
  // record.
  if (context.chartType !== TQChartType.BAR_COMPARE || !Number.isFinite(target)) return;
  canvas.setHexStrokeColor(targetColor);
  strokeLines(canvas, [[area.y, area.bottom].map((y) => ({ x: area.xAt(target), y }))], TARGET_LINE_WIDTH);
}

/** Draws one horizontal bar in the colour of its alert level and, for a comparison, a line at its target. */
export class CompareBarChartPlotter extends SeriesPlotter<'pointData'> {
  protected override readonly kind = 'pointData';

  protected override drawSeries(scene: Scene, records: readonly TQPointData[]): void {
    const positions = records.map(({ pos }) => pos.x);
    const level = alertLevel(scene.series, positions);
    drawBar(
      scene,
      positions,
      level ? AlertType.getColor(level, false) : themeColor('dataColor'),
      scene.series.targetColor,
    );
  }

  /** A moving bar takes up the whole canvas. */
  protected override drawMoves(scene: Scene, moves: readonly Move<TQPointData>[]): void {
    // Positions are normalised, so exchanging the area is enough to stretch the bar and its target
    // line alike. The scene's own area serves while the canvas has no bounds.
    const area = new PlotArea(this.offsetBoundingRect ?? scene.area);
    const positions = moves.map(({ from, to, progress }) => MathUtils.lerp(from.pos.x, to.pos.x, progress));
    drawBar(
      { ...scene, area },
      positions,
      movingColor(scene.series, alertLevel(scene.series, positions)),
      MOVING_TARGET_COLOR,
    );
  }
}
