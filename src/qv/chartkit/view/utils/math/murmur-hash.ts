const MULTIPLIER = 0x5bd1e995;
const BLOCK_LENGTH = 4;

/** The 32-bit MurmurHash2 of the low bytes of a text's code units, unsigned. */
export function hash(text: string, seed = 0): number {
  // Past the end a code unit reads as NaN, which the mask turns into 0.
  const byte = (index: number) => text.charCodeAt(index) & 0xff;
  const blockAt = (start: number) =>
    byte(start) | (byte(start + 1) << 8) | (byte(start + 2) << 16) | (byte(start + 3) << 24);

  let state = seed ^ text.length;
  let start = 0;
  for (; start + BLOCK_LENGTH <= text.length; start += BLOCK_LENGTH) {
    const block = Math.imul(blockAt(start), MULTIPLIER);
    state = Math.imul(state, MULTIPLIER) ^ Math.imul(block ^ (block >>> 24), MULTIPLIER);
  }
  if (start < text.length) state = Math.imul(state ^ blockAt(start), MULTIPLIER);

  state = Math.imul(state ^ (state >>> 13), MULTIPLIER);
  return (state ^ (state >>> 15)) >>> 0;
}
