import { ArrayUtil } from 'qv/utils/array-util';

export const DEFAULT_CHUNK_SIZE = 50;

/** One item along the axis of a run. */
export interface RunItem {
  index: number;
  start: number;
  size: number;
}

/** Items that follow each other along one axis, a gap apart. No look-up costs more as the run grows longer. */
export interface ItemRun {
  readonly count: number;
  /** From the start of the first item to the end of the last. */
  readonly extent: number;
  /** Entry k is the start of item k × chunk size. */
  readonly checkpoints: readonly number[];
  itemAt(index: number): RunItem;
  itemsBetween(from: number, to: number): RunItem[];
  /** The item at the position or before it, kept within the run. */
  indexAt(position: number): number;
}

/** A run of equal items, or of items that a function sizes. Making the latter asks for every size once. */
export function createRun(
  count: number,
  size: number | ((index: number) => number),
  gap = 0,
  chunkSize = DEFAULT_CHUNK_SIZE,
): ItemRun {
  return typeof size === 'number' ? new EvenRun(count, size, gap) : new UnevenRun(count, size, gap, chunkSize);
}

class EvenRun implements ItemRun {
  readonly checkpoints = [0];
  private readonly pitch: number;

  constructor(
    readonly count: number,
    private readonly size: number,
    private readonly gap: number,
  ) {
    this.pitch = size + gap;
  }

  get extent(): number {
    return this.count > 0 ? this.count * this.pitch - this.gap : 0;
  }

  itemAt(index: number): RunItem {
    return { index, start: index * this.pitch, size: this.size };
  }

  itemsBetween(from: number, to: number): RunItem[] {
    if (!(this.pitch > 0)) return [];
    const first = Math.floor(from / this.pitch);
    const end = Math.min(this.count, Math.ceil(to / this.pitch));
    const items: RunItem[] = [];
    for (let index = first; index < end; index++) items.push(this.itemAt(index));
    return items;
  }

  indexAt(position: number): number {
    return Math.max(0, Math.min(this.count - 1, Math.floor(position / this.pitch) || 0));
  }
}

/** Remembers where every chunk starts, so that a look-up is a bisection and a walk of at most one chunk. */
class UnevenRun implements ItemRun {
  readonly checkpoints = [0];
  readonly extent: number;

  constructor(
    readonly count: number,
    private readonly sizeOf: (index: number) => number,
    private readonly gap: number,
    private readonly chunkSize: number,
  ) {
    let position = 0;
    for (let index = 0; index < count; index++) {
      if (index > 0 && index % chunkSize === 0) this.checkpoints.push(position);
      position += sizeOf(index) + gap;
    }
    this.extent = count > 0 ? position - gap : 0;
  }

  itemAt(index: number): RunItem {
    for (const item of this.walkFrom(Math.floor(index / this.chunkSize))) {
      if (item.index >= index) return item;
    }
    return { index, start: this.extent + this.gap, size: 0 };
  }

  itemsBetween(from: number, to: number): RunItem[] {
    const items: RunItem[] = [];
    for (const item of this.walkFrom(this.chunkBefore(from))) {
      if (items.length > 0 && item.start > to) break;
      if (item.start + item.size >= from) items.push(item);
    }
    return items;
  }

  indexAt(position: number): number {
    for (const { index, start, size } of this.walkFrom(this.chunkBefore(position))) {
      if (start + size + this.gap > position) return index;
    }
    return Math.max(0, this.count - 1);
  }

  private chunkBefore(position: number): number {
    return Math.max(0, ArrayUtil.binarySearch(this.checkpoints, position) - 1);
  }

  private *walkFrom(chunk: number): Generator<RunItem> {
    let start = this.checkpoints[Math.max(0, chunk)];
    for (let index = Math.max(0, chunk) * this.chunkSize; index < this.count; index++) {
      const size = this.sizeOf(index);
      yield { index, start, size };
      start += size + this.gap;
    }
  }
}
