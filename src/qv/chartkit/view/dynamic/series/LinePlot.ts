/*
 * Draws each series as one or more runs of connected points, and marks a selected value with a dot
 * on the selection overlay. `drawSeries` has the points blended for the current moment and passes
 * them to `drawRuns`, which subclasses can extend to paint beneath the line.
 */
import { LINE_CAP, LINE_JOIN, Polygon } from 'pixi.js-legacy';
import type { Rgba32 } from 'qv/chartkit/data/color-forms';
import { readValue } from 'qv/chartkit/view/dynamic/data/read-values';
import { morphLine, type Run } from 'qv/chartkit/view/dynamic/series/geometry/lines';
import { SeriesPlot } from 'qv/chartkit/view/dynamic/series/SeriesPlot';
import { blend, type Morph, valueAxisOf } from 'qv/chartkit/view/dynamic/transition/chart-state';
import { fillCircle } from 'qv/chartkit/view/dynamic/utils/paint';
import { snapToPixel } from 'qv/utils/pixi-util';

const LINE_WIDTH = 1.5;
const SELECTED_LINE_WIDTH = 2;
/** The radius of the dot for a value without neighbours, in line widths. */
const LONE_DOT_RADIUS = 1.5;
const DOT_RADIUS = 4;
/** A thin line that was dimmed as much as a column would be lost. */
const DIMMED_LINE = 0.65;

/** A line per series. The selected value gets a dot and an upright rule. */
export class LinePlot extends SeriesPlot {
  protected override _horizontalCrosshairEnabled = true;

  override drawValue(series: number, index: number, color?: Rgba32 | null): void {
    const { _selectionOverlay, _plotX, _plotY, _plotWidth } = this._transMan;
    const morph = this._transMan.morphOfSeries(series);
    const x = blend(morph, ({ xAxis }) => xAxis.categoryPosition(index));
    // Rounding down tolerates a fraction of a pixel: in a frame 300 wide, 300.6 still gets its dot
    // and 301 does not.
    if (Math.floor(x) > _plotWidth || Number.isNaN(readValue(morph.to.data, series, index))) return;
    const y = blend(morph, (state) => {
      const axis = valueAxisOf(state, series);
      const value = readValue(state.data, series, index);
      // A value that the old state lacks starts from the baseline, as NaN would carry through the
      // blend.
      return Number.isNaN(value) ? axis.plotBaselinePosition : axis.positionOf(value);
    });
    fillCircle(_selectionOverlay, snapToPixel(_plotX + x), snapToPixel(_plotY + y), DOT_RADIUS, this.markPaint(color));
  }

  protected drawSeries(series: number, morph: Morph): void {
    const { _plotX, _plotY } = this._transMan;
    // The origin goes in here, so the runs are already in chart coordinates and `drawRuns` must
    // not add it again.
    this.drawRuns(series, morphLine(morph, series, { x: _plotX, y: _plotY }), morph);
  }

  protected drawRuns(series: number, runs: Run[], _morph: Morph): void {
    const graphics = this._transMan._plotOverlay ?? this._transMan._dynamicChart;
    const paint = this.seriesPaint(series, DIMMED_LINE);
    const width = this.isSelected(series) ? SELECTED_LINE_WIDTH : LINE_WIDTH;
    for (const run of runs) {
      if (run.length === 1) {
        // A single point has no segment to stroke. Its dot has a radius of 1.5 * 1.5 = 2.25, or
        // 1.5 * 2 = 3 in a selected series.
        fillCircle(graphics, run[0].x, run[0].y, LONE_DOT_RADIUS * width, paint);
        continue;
      }
      const line = new Polygon(run);
      // Pixi closes a polygon's outline by default, which would join the last point to the first.
      line.closeStroke = false;
      // The final `lineStyle(0)` keeps shapes drawn later on the same graphics from getting an
      // outline.
      graphics
        .lineStyle({ ...paint, width, join: LINE_JOIN.ROUND, cap: LINE_CAP.ROUND })
        .drawShape(line)
        .lineStyle(0);
    }
  }
}
