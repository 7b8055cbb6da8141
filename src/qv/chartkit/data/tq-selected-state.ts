import { TQPoint, type XY } from 'qv/chartkit/data/tq-point';
import { TQSelectionChange as Change } from 'qv/chartkit/data/tq-selection-change';
import { TQBitMaskUtil } from 'qv/chartkit/include/utils/tq-bit-mask-util';

/** For each field of a selection: the flags that a change of it sets, and the field that keeps the replaced value. */
const INDEX_FIELDS = {
  series: [Change.SERIES_CHANGED, 'previousSeries'],
  startIndex: [Change.START_INDEX_CHANGED, 'previousStartIndex'],
  endIndex: [Change.END_INDEX_CHANGED, 'previousEndIndex'],
} as const;

const POINT_FIELDS = {
  startInputPosition: [Change.START_INPUT_CHANGED, 'previousStartInputPosition'],
  endInputPosition: [Change.END_INPUT_CHANGED, 'previousEndInputPosition'],
  startPosition: [Change.START_POSITION_CHANGED, 'previousStartPosition'],
  endPosition: [Change.END_POSITION_CHANGED, 'previousEndPosition'],
} as const;

/** The selection of a chart: a series, a value or a range of values, and where they lie. -1 or a null point is none. */
export class TQSelectedState {
  /** The `TQSelectionChange` flags of what has changed since the last commit. */
  change: number = Change.STALE;
  series = -1;
  startIndex = -1;
  endIndex = -1;
  /** Where the pointers are, normalised to the plot area. */
  startInputPosition = new TQPoint();
  endInputPosition = new TQPoint();
  /** Where the selected values are. */
  startPosition = new TQPoint();
  endPosition = new TQPoint();

  previousSeries = -1;
  previousStartIndex = -1;
  previousEndIndex = -1;
  previousStartInputPosition = new TQPoint();
  previousEndInputPosition = new TQPoint();
  previousStartPosition = new TQPoint();
  previousEndPosition = new TQPoint();

  reset(): void {
    Object.assign(this, new TQSelectedState());
  }

  /** A real change clears `STALE`, and `STALE` clears all else. */
  appendChange(flags: number): void {
    const kept = flags & Change.STALE ? 0 : TQBitMaskUtil.clearFlags(this.change, Change.STALE);
    this.change = TQBitMaskUtil.appendFlags(kept, flags);
  }

  /** Whether any of the flags is set. */
  hasChange(flags: number): boolean {
    return TQBitMaskUtil.checkIfFlagIsSet(this.change, flags) !== 0;
  }

  /** Stores and flags an index if it differs, and answers whether it did. */
  changeIndex(field: keyof typeof INDEX_FIELDS, index: number): boolean {
    if (this[field] === index) return false;
    const [flags, previous] = INDEX_FIELDS[field];
    [this[previous], this[field]] = [this[field], index];
    this.appendChange(flags);
    return true;
  }

  /** Stores and flags a point if it differs, and answers whether it did. */
  changePoint(field: keyof typeof POINT_FIELDS, point: TQPoint): boolean {
    if (TQPoint.equalToPoint(this[field], point)) return false;
    const [flags, previous] = POINT_FIELDS[field];
    [this[previous], this[field]] = [this[field], point];
    this.appendChange(flags);
    return true;
  }

  /** Flags the indices that are set, so that the next commit looks their positions up again. */
  invalidateIndices(): void {
    if (this.startIndex >= 0) this.appendChange(Change.START_INDEX_CHANGED);
    if (this.endIndex >= 0) this.appendChange(Change.END_INDEX_CHANGED);
  }

  /** Takes a copy of the position of each index that has changed. */
  refreshPositions(positionOf: (index: number) => XY | null | undefined): void {
    const lookUp = (index: number) => new TQPoint(positionOf(index) ?? undefined);
    if (this.hasChange(Change.START_INDEX_CHANGED)) this.changePoint('startPosition', lookUp(this.startIndex));
    if (this.hasChange(Change.END_INDEX_CHANGED)) this.changePoint('endPosition', lookUp(this.endIndex));
  }
}
