/** Random numbers from a fixed seed, so that the samples come out the same on every machine. */
export class Chance {
  constructor(private state: number) {}

  /** Uniform, from 0 up to but not including 1. */
  next(): number {
    this.state = (Math.imul(this.state, 1664525) + 1013904223) >>> 0;
    const mixed = Math.imul(this.state ^ (this.state >>> 16), 0x45d9f3b);
    return ((mixed ^ (mixed >>> 16)) >>> 0) / 2 ** 32;
  }

  between(low: number, high: number): number {
    return low + (high - low) * this.next();
  }

  /** A factor near 1, bell-shaped with the given standard deviation. */
  wobble(deviation: number): number {
    return 1 + 2 * deviation * (this.next() + this.next() + this.next() - 1.5);
  }

  happens(probability: number): boolean {
    return this.next() < probability;
  }

  pick<T>(items: readonly T[]): T {
    return items[Math.floor(this.next() * items.length)];
  }
}
