import { sumBy } from 'es-toolkit';

/** From the smallest to the largest. With more kinds than these, loops over them would lose half of their speed. */
export type Numbers = Int8Array | Int16Array | Int32Array | Float64Array;

const KINDS = [Int8Array, Int16Array, Int32Array, Float64Array] as const;

export function isNumbers(values: unknown): values is Numbers {
  return KINDS.some((kind) => values instanceof kind);
}

/** The same numbers in the smallest kind of array that holds them all. NaN takes the largest. */
export function shrink(numbers: Numbers): Numbers {
  let least = 0;
  let most = 0;
  for (let row = 0; row < numbers.length; row++) {
    const number = numbers[row];
    if (number % 1 !== 0) return numbers;
    if (number < least) least = number;
    if (number > most) most = number;
  }
  const Kind = KINDS.find(({ BYTES_PER_ELEMENT }) => {
    const limit = 2 ** (8 * BYTES_PER_ELEMENT - 1);
    return least >= -limit && most < limit;
  });
  return !Kind || numbers instanceof Kind ? numbers : new Kind(numbers);
}

/** One array of the smallest kind that holds all parts. */
export function join(parts: readonly Numbers[]): Numbers {
  const Kind = KINDS.findLast((kind) => parts.some((part) => part instanceof kind)) ?? Float64Array;
  const all = new Kind(sumBy(parts, ({ length }) => length));
  let start = 0;
  for (const part of parts) {
    all.set(part, start);
    start += part.length;
  }
  return all;
}
