import { PairIndex } from 'engine/tree/pair-index';
import { ROOT, type Tree } from 'engine/tree/tree';
import type { NodeReference } from 'platform/engine-protocol/data';

const WORD = 2 ** 32;
/** With 32 bits below, an id stays a safe integer. */
const HIGH_MASK = 2 ** 20 - 1;

const highOf = (id: number) => Math.floor(id / WORD);
const lowOf = (id: number) => id >>> 0;

/**
 * The references of a tree's nodes. An id is a hash of the node's path, so a bookmark still finds its node after the
 * document's data was updated, and never lands on another one.
 */
export class NodeIds {
  private readonly ids: Float64Array;
  /** Numbers the ids, from 1, in the order of their nodes. */
  private readonly index: PairIndex;

  constructor(tree: Tree) {
    this.ids = new Float64Array(tree.size);
    this.index = new PairIndex(tree.size);
    this.index.numberOf(0, 0);
    for (let node = ROOT + 1; node < tree.size; node++) {
      let id = hash(this.ids[tree.parents[node]], String(tree.readingOf(node)));
      // An id that is taken has the lower number of its owner.
      while (this.index.numberOf(highOf(id), lowOf(id)) <= node) id++;
      this.ids[node] = id;
    }
  }

  referenceTo(node: number): NodeReference {
    return { id: this.ids[node] };
  }

  /** No reference means the root. */
  find(reference?: NodeReference | null): number | undefined {
    const id = reference?.id ?? 0;
    const number = this.index.find(highOf(id), lowOf(id));
    return number === 0 ? undefined : number - 1;
  }

  get(reference?: NodeReference | null): number {
    const node = this.find(reference);
    if (node === undefined) throw new Error(`there is no node ${reference?.id}`);
    return node;
  }
}

/** Stored bookmarks hold these numbers, so the function must never change. */
function hash(seed: number, text: string): number {
  let low = lowOf(seed) ^ 0x811c9dc5;
  let high = highOf(seed) ^ 0x27d4eb2f;
  for (let index = 0; index < text.length; index++) {
    low = scramble(low ^ text.charCodeAt(index));
    high = scramble(high + low);
  }
  return (high & HIGH_MASK) * WORD + (scramble(low ^ high) >>> 0);
}

function scramble(value: number): number {
  const mixed = Math.imul(value ^ (value >>> 16), 0x85ebca6b);
  return Math.imul(mixed ^ (mixed >>> 13), 0xc2b2ae35);
}
