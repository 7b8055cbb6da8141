/** Digits beyond these are taken for binary noise when rounding. */
const SIGNIFICANT_DECIMALS = 8;
const HALF_TOLERANCE = 1e-8;

/** NaN is none. */
export const isNumber = (value: unknown): value is number => typeof value === 'number' && !Number.isNaN(value);

/** Tests and decimal arithmetic for numbers that may arrive as texts. */
export const NumberUtil = {
  /** Whether the value fits a signed 32-bit integer. A text counts by its leading digits. */
  isInteger(value: unknown): boolean {
    const number = typeof value === 'string' ? Number.parseInt(value, /^\s*[-+]?0x/i.test(value) ? 16 : 10) : value;
    return isNumber(number) && number === (number | 0);
  },

  /** Whether the value is a number that does not fit a signed 32-bit integer, as times in milliseconds don't. */
  isFloat(value: unknown): boolean {
    const number = typeof value === 'string' ? Number.parseFloat(value) : value;
    return isNumber(number) && number !== (number | 0);
  },

  /** Moves the decimal point, without the rounding error of a multiplication. */
  multiplyByPowerOfTen(value: number, exponent: number): number {
    if (exponent === 0 || !Number.isFinite(value)) return value;
    const [digits, ownExponent = 0] = String(value).split('e');
    return Number(`${digits}e${Number(ownExponent) + exponent}`);
  },

  /** Rounds to a number of decimals, halves to the even neighbour. */
  evenRound(value: number, decimals = 0): number {
    const scale = 10 ** decimals;
    const scaled = Number((value * scale).toFixed(SIGNIFICANT_DECIMALS));
    const floor = Math.floor(scaled);
    const isHalf = Math.abs(scaled - floor - 0.5) < HALF_TOLERANCE;
    return (isHalf ? floor + Math.abs(floor % 2) : Math.round(scaled)) / scale;
  },
};
