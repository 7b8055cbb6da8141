import { ArrayUtil as AppArrayUtil } from 'qv/utils/array-util';

/** The app's array operations, with another idea of "not strict". */
export const ArrayUtil: typeof AppArrayUtil = {
  ...AppArrayUtil,

  /** Unless strict, entries compare as the language's `==` has it: 0 equals "" and false, and null equals undefined. */
  compare(first, second, strict = true, start = 0, count = -1) {
    if (strict || first.length !== second.length) return AppArrayUtil.compare(first, second, true, start, count);
    const compared = first.slice(start, count < 0 ? undefined : start + count);
    // biome-ignore lint/suspicious/noDoubleEquals: loose equality is what the caller asks for.
    return compared.every((entry, index) => entry == second[start + index]);
  },
};
