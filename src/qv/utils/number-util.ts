import { evenRound } from 'platform/number-format';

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

  evenRound,
};
