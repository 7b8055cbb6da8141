const LEAST_CAPACITY = 256;
/** A quarter of the slots may be taken, which keeps the searches short. */
const SLOTS_PER_PAIR = 4;

/** Numbers pairs of unsigned integers from 1, as they first appear. Its typed arrays are many times faster than a Map. */
export class PairIndex {
  private slots: Uint32Array;
  /** The halves of the pairs by number, from 1. */
  private firstOf: Uint32Array;
  private secondOf: Uint32Array;
  private length = 0;

  /** Room for the expected number of pairs spares it from growing. */
  constructor(expected = LEAST_CAPACITY) {
    const capacity = 2 ** Math.ceil(Math.log2(Math.max(expected + 1, LEAST_CAPACITY)));
    this.slots = new Uint32Array(capacity * SLOTS_PER_PAIR);
    this.firstOf = new Uint32Array(capacity);
    this.secondOf = new Uint32Array(capacity);
  }

  /** The first halves of all pairs, in order. */
  get firsts(): Uint32Array {
    return this.firstOf.subarray(1, this.length + 1);
  }

  /** The second halves of all pairs, in order. */
  get seconds(): Uint32Array {
    return this.secondOf.subarray(1, this.length + 1);
  }

  /** 0 for a pair without a number. */
  find(first: number, second: number): number {
    return this.slots[this.slotOf(first, second)];
  }

  numberOf(first: number, second: number): number {
    const slot = this.slotOf(first, second);
    return this.slots[slot] || this.insert(slot, first, second);
  }

  /** The slot that holds the pair, or the free one where it belongs. */
  private slotOf(first: number, second: number): number {
    const { slots, firstOf, secondOf } = this;
    const mask = slots.length - 1;
    const hash = Math.imul(first, 0x9e3779b1) + Math.imul(second, 0x85ebca6b);
    let slot = (hash ^ (hash >>> 15)) & mask;
    for (let held = slots[slot]; held !== 0; held = slots[slot]) {
      if (firstOf[held] === first && secondOf[held] === second) break;
      slot = (slot + 1) & mask;
    }
    return slot;
  }

  private insert(slot: number, first: number, second: number): number {
    const number = ++this.length;
    this.firstOf[number] = first;
    this.secondOf[number] = second;
    this.slots[slot] = number;
    if (number + 1 === this.firstOf.length) this.grow();
    return number;
  }

  private grow(): void {
    const larger = new PairIndex(2 * this.length + 1);
    for (let number = 1; number <= this.length; number++) larger.numberOf(this.firstOf[number], this.secondOf[number]);
    Object.assign(this, larger);
  }
}
