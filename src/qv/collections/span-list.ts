import { ArrayList } from 'qv/collections/array-list';
import { Span } from 'qv/collections/span';

/** A list in which one item can cover a range of positions. An item stored at a position wins over a span. */
export class SpanList<T = unknown> extends ArrayList<T> {
  /** In the order of recording; where spans overlap, the first one holds. */
  readonly spans: Span[] = [];
  /** When set, a span is written out position by position instead of being recorded. */
  expand = false;

  applyItemToSpan(item: T, first: number, last: number): void {
    const span = Span.between(first, last);
    if (!this.expand) this.spans.push(span);
    const end = this.expand ? span.end : span.start;
    for (let index = span.start; index <= end; index++) this.setItemAt(index, item);
  }

  override getItemAt(index: number): T | undefined {
    const item = super.getItemAt(index);
    if (this.expand || item !== undefined) return item;
    const span = this.spans.find((candidate) => candidate.contains(index));
    return span && super.getItemAt(span.start);
  }
}
