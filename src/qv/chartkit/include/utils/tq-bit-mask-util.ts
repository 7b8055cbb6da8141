/** Operations on words of bit flags. */
export const TQBitMaskUtil = {
  appendFlags: (word: number, flags: number): number => word | flags,
  clearFlags: (word: number, flags: number): number => word & ~flags,
  /** Not zero when any bit of `flags` is set. */
  checkIfFlagIsSet: (word: number, flags: number): number => word & flags,
};
