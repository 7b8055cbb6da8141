import type { XY } from 'qv/chartkit/data/tq-point';
import type { TQPointData } from 'qv/chartkit/data/tq-point-data';
import type { Move } from 'qv/chartkit/view/layers/plot/series-plotter';
import type { PlotArea } from 'qv/chartkit/view/layers/plot-area';
import { MathUtils } from 'qv/chartkit/view/utils/chart-math-utils';

/** The point that lies the given share of the way from one point to another. */
export function blend(from: XY, to: XY, progress: number): XY {
  return { x: MathUtils.lerp(from.x, to.x, progress), y: MathUtils.lerp(from.y, to.y, progress) };
}

/** The pixels of a series, as runs that break at its missing values. A stepped run changes its value at each point. */
export function lineRuns(area: PlotArea, points: readonly TQPointData[], isStepped: boolean): XY[][] {
  const runs: XY[][] = [[]];
  for (const { pos, isCorrupt } of points) {
    const run = runs[runs.length - 1];
    const previous = run.at(-1);
    if (isCorrupt) {
      if (previous) runs.push([]);
      continue;
    }
    const pixel = area.toPixel(pos);
    if (isStepped && previous) run.push({ x: pixel.x, y: previous.y });
    run.push(pixel);
  }
  return runs.filter((run) => run.length > 0);
}

/**
 * The segment between two moving points. One that exists on one side of the transition only shrinks into, or grows out
 * of, the end that remains, or its own middle if neither does.
 */
function movingSegment(left: Move<TQPointData>, right: Move<TQPointData>): [XY, XY] | null {
  const ends = [left, right];
  const existsBefore = ends.every(({ from }) => !from.isCorrupt);
  const existsAfter = ends.every(({ to }) => !to.isCorrupt);
  const positionOf = ({ from, to, progress }: Move<TQPointData>) => blend(from.pos, to.pos, progress);
  if (existsBefore && existsAfter) return [positionOf(left), positionOf(right)];
  if (!existsBefore && !existsAfter) return null;

  const side = existsBefore ? 'from' : 'to';
  const staying = ends.find(({ from, to }) => !from.isCorrupt && !to.isCorrupt);
  const anchor = staying ? positionOf(staying) : blend(left[side].pos, right[side].pos, 0.5);
  const collapse = existsBefore ? right.progress : 1 - right.progress;
  const place = (end: Move<TQPointData>) => (end === staying ? anchor : blend(end[side].pos, anchor, collapse));
  return [place(left), place(right)];
}

/** The pixels of a series in one frame of a transition, as runs of joined segments. */
export function movingRuns(area: PlotArea, moves: readonly Move<TQPointData>[]): XY[][] {
  const runs: XY[][] = [];
  for (let index = 1; index < moves.length; index++) {
    const [start, end] = movingSegment(moves[index - 1], moves[index])?.map((position) => area.toPixel(position)) ?? [];
    if (!start) continue;
    const run = runs.at(-1);
    const last = run?.at(-1);
    if (run && last?.x === start.x && last.y === start.y) run.push(end);
    else runs.push([start, end]);
  }
  return runs;
}
