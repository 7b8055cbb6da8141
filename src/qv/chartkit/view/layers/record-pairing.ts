import { TQEllipseData } from 'qv/chartkit/data/tq-ellipse-data';
import { TQPieWedgeData } from 'qv/chartkit/data/tq-pie-wedge-data';
import { TQPointData } from 'qv/chartkit/data/tq-point-data';
import { TQRectData } from 'qv/chartkit/data/tq-rect-data';
import type { SeriesProperties } from 'qv/chartkit/model/properties/series-properties';
import { MathUtils } from 'qv/chartkit/view/utils/chart-math-utils';

/** The kinds of plot record, by the name of their list in a plot context. */
export interface RecordKinds {
  pointData: TQPointData;
  rectData: TQRectData;
  ellipseData: TQEllipseData;
  pieWedgeData: TQPieWedgeData;
}

/** Records by series index. */
export type RecordLists<Kind extends keyof RecordKinds> = readonly (readonly RecordKinds[Kind][])[];

/** Where each record comes from and where it goes. The two lists of a series are equally long. */
export interface RecordPairs<Kind extends keyof RecordKinds> {
  from: RecordLists<Kind>;
  to: RecordLists<Kind>;
}

/** The way from one data set to the next. */
export interface Transition {
  pairs: { [Kind in keyof RecordKinds]: RecordPairs<Kind> };
  /** The series of both data sets. */
  series: readonly SeriesProperties[];
}

type Pair<T> = [from: T, to: T];
type Lists<T> = readonly (readonly T[])[] | null;

/** Positions computed from different steps count as the same within this distance. */
const SAME_X = 1e-9;

function pairSeries<T>(before: Lists<T>, after: Lists<T>, pair: (old: readonly T[], fresh: readonly T[]) => Pair<T>[]) {
  const length = Math.max(before?.length ?? 0, after?.length ?? 0);
  const pairs = Array.from({ length }, (_, series) => pair(before?.[series] ?? [], after?.[series] ?? []));
  return { from: pairs.map((list) => list.map(([from]) => from)), to: pairs.map((list) => list.map(([, to]) => to)) };
}

/** Pairs records by index. One without a counterpart grows out of, or shrinks into, its `vanished` self. */
function byIndex<T>(isPresent: (record: T) => boolean, vanished: (record: T) => T) {
  return (before: Lists<T>, after: Lists<T>) =>
    pairSeries(before, after, (old, fresh) =>
      Array.from({ length: Math.max(old.length, fresh.length) }).flatMap((_, index): Pair<T>[] => {
        const [from, to] = [old[index], fresh[index]].map((record) => (record && isPresent(record) ? record : null));
        if (from) return [[from, to ?? vanished(from)]];
        return to ? [[vanished(to), to]] : [];
      }),
    );
}

/** Pairs columns by index. */
export const sampleRects = byIndex<TQRectData>(
  ({ isCorrupt }) => !isCorrupt,
  ({ series, index, value, rect }) => TQRectData.make(series, index, value, rect.origin.x, rect.origin.y, 0, 0, false),
);

/** Pairs dots and bubbles by index. */
export const sampleEllipses = byIndex<TQEllipseData>(
  ({ isCorrupt }) => !isCorrupt,
  ({ series, index, values, rect }) =>
    TQEllipseData.make(series, index, values, rect.origin.x, rect.origin.y, 0, false),
);

/** Pairs wedges by index. */
export const sampleWedges = byIndex<TQPieWedgeData>(
  ({ value }) => !Number.isNaN(value),
  ({ index, startAngle }) =>
    new TQPieWedgeData({ index, startAngle, midAngle: startAngle, endAngle: startAngle, isRenderable: true }),
);

/** The point of `line` at the x of `point`, which lies before the line's point `next`. Off the line, it is missing. */
function counterpart(point: TQPointData, line: readonly TQPointData[], next: number, restY: number): TQPointData {
  const at = (y: number, isCorrupt: boolean) =>
    TQPointData.make(point.series, point.index, NaN, point.pos.x, y, isCorrupt);
  const [left, right] = [line[next - 1], line[next]];
  // A whole series rises from its resting height, or sinks back to it.
  if (!left || !right) return at(restY, line.length > 0);
  const share = (point.pos.x - left.pos.x) / (right.pos.x - left.pos.x);
  return at(MathUtils.lerp(left.pos.y, right.pos.y, share), left.isCorrupt || right.isCorrupt);
}

/** Pairs the points of two lines by x, giving each line a point wherever only the other has one. */
export function samplePoints(
  before: Lists<TQPointData>,
  after: Lists<TQPointData>,
  restY: number,
): RecordPairs<'pointData'> {
  return pairSeries(before, after, (old, fresh) => {
    const pairs: Pair<TQPointData>[] = [];
    let [i, j] = [0, 0];
    while (i < old.length || j < fresh.length) {
      const lead = (old[i]?.pos.x ?? Infinity) - (fresh[j]?.pos.x ?? Infinity);
      if (lead < -SAME_X) pairs.push([old[i], counterpart(old[i++], fresh, j, restY)]);
      else if (lead > SAME_X) pairs.push([counterpart(fresh[j], old, i, restY), fresh[j++]]);
      else pairs.push([old[i++], fresh[j++]]);
    }
    return pairs;
  });
}
