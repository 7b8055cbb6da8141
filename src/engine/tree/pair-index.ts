const INITIAL_SLOTS = 1024;

/** Numbers pairs of integers from 1, as they first appear. A hash table in typed arrays, many times faster than a Map. */
export class PairIndex {
  /** The two halves of each pair, by its number; entry 0 stands for no pair. */
  readonly firsts = [0];
  readonly seconds = [0];
  private slots = new Uint32Array(INITIAL_SLOTS);

  numberOf(first: number, second: number): number {
    const slot = this.slotOf(first, second);
    return this.slots[slot] || this.insert(slot, first, second);
  }

  /** The slot that holds the pair, or the free one where it belongs. */
  private slotOf(first: number, second: number): number {
    const { slots, firsts, seconds } = this;
    const mask = slots.length - 1;
    const hash = Math.imul(first, 0x9e3779b1) + Math.imul(second, 0x85ebca6b);
    let slot = (hash ^ (hash >>> 15)) & mask;
    for (let held = slots[slot]; held !== 0; held = slots[slot]) {
      if (firsts[held] === first && seconds[held] === second) break;
      slot = (slot + 1) & mask;
    }
    return slot;
  }

  private insert(slot: number, first: number, second: number): number {
    const number = this.firsts.push(first) - 1;
    this.seconds.push(second);
    this.slots[slot] = number;
    if (number * 4 > this.slots.length) this.grow();
    return number;
  }

  private grow(): void {
    this.slots = new Uint32Array(this.slots.length * 2);
    for (let number = 1; number < this.firsts.length; number++) {
      this.slots[this.slotOf(this.firsts[number], this.seconds[number])] = number;
    }
  }
}
