import type { IPointData } from 'pixi.js-legacy';
import { readSeries } from 'qv/chartkit/view/dynamic/data/read-values';
import { type Morph, mix, valueAxisOf } from 'qv/chartkit/view/dynamic/transition/chart-state';
import { snapToPixel } from 'qv/utils/pixi-util';

/** The points of a stretch of a line without gaps, from left to right. */
export type Run = IPointData[];

/**
 * Collects a run from points on the pixel grid. Of those in one column of pixels it keeps the first, the highest, the
 * lowest and the last, which draw the same picture as all of them.
 */
class RunBuilder {
  private readonly points: Run = [];
  private x = Number.NaN;
  private top = 0;
  private bottom = 0;
  private last = 0;

  add(x: number, y: number): void {
    if (x !== this.x) {
      this.closeColumn();
      this.x = x;
      this.top = this.bottom = y;
      this.points.push({ x, y });
    }
    this.top = Math.min(this.top, y);
    this.bottom = Math.max(this.bottom, y);
    this.last = y;
  }

  finish(): Run {
    this.closeColumn();
    return this.points;
  }

  private closeColumn(): void {
    if (this.top === this.bottom) return;
    for (const y of [this.top, this.bottom, this.last]) {
      if (y !== this.points.at(-1)?.y) this.points.push({ x: this.x, y });
    }
  }
}

/**
 * The line of a series, broken at its missing values, with at most four points per column of pixels. A new series
 * rises from the baseline, and a new value comes out of the last one before it.
 */
export function morphLine({ from, to, progress }: Morph, series: number, origin: IPointData): Run[] {
  const [fromAxis, toAxis] = [valueAxisOf(from, series), valueAxisOf(to, series)];
  const values = readSeries(to.data, series);
  const fromValues = from === to ? values : readSeries(from.data, series);
  const runs: RunBuilder[] = [];
  let run: RunBuilder | undefined;
  let fromX = from.xAxis.categoryPosition(0);
  let fromY = fromAxis.plotBaselinePosition;

  for (let index = 0; index < values.length; index++) {
    const toX = to.xAxis.categoryPosition(index);
    if (fromValues.length === 0) fromX = toX;
    else if (Number.isFinite(fromValues[index])) {
      fromX = from.xAxis.categoryPosition(index);
      fromY = fromAxis.positionOf(fromValues[index]);
    }
    if (Number.isNaN(values[index])) {
      run = undefined;
      continue;
    }
    if (!run) {
      run = new RunBuilder();
      runs.push(run);
    }
    const toY = toAxis.positionOf(values[index]);
    run.add(snapToPixel(origin.x + mix(fromX, toX, progress)), snapToPixel(origin.y + mix(fromY, toY, progress)));
  }
  return runs.map((builder) => builder.finish());
}

/** The polygons between a run and the baseline: one for each stretch on one side of it, so that none crosses itself. */
export function areasUnder(run: Run, baseline: number): IPointData[][] {
  if (run.length < 2) return [];
  const areas = [[{ x: run[0].x, y: baseline }]];
  let side = 0;
  for (const [index, point] of run.entries()) {
    const newSide = Math.sign(point.y - baseline) || side;
    if (newSide * side < 0) {
      const previous = run[index - 1];
      const crossing = { x: mix(previous.x, point.x, (baseline - previous.y) / (point.y - previous.y)), y: baseline };
      areas[areas.length - 1].push(crossing);
      areas.push([crossing]);
    }
    areas[areas.length - 1].push(point);
    side = newSide;
  }
  areas[areas.length - 1].push({ x: run[run.length - 1].x, y: baseline });
  return areas;
}
