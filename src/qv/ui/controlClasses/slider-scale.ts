import { clamp } from 'es-toolkit';

/** The values that a slider can take. An interval that is not positive means no snapping. */
export interface SliderScale {
  minValue: number;
  maxValue: number;
  snapInterval: number;
}

/** Markup gives numbers as text. */
export type Numeric = number | string;

export const DEFAULT_SCALE: Readonly<SliderScale> = { minValue: 0, maxValue: 100, snapInterval: 1 };
export const NO_SNAPPING = -1;

/** Enough for any value, and few enough to make 70 × 0.01 come out as 0.7. */
const SIGNIFICANT_DIGITS = 15;

export function toNumber(value: Numeric): number {
  return typeof value === 'number' ? value : Number.parseFloat(value);
}

/** The nearest multiple of the interval; a half goes up. */
export function snap(value: number, { snapInterval }: SliderScale): number {
  if (!(snapInterval > 0)) return value;
  return Number((Math.round(value / snapInterval) * snapInterval).toPrecision(SIGNIFICANT_DIGITS));
}

/** Snapped, and then held within the ends, which need not be multiples of the interval. */
export function settle(value: number, scale: SliderScale): number {
  return clamp(snap(value, scale), scale.minValue, scale.maxValue);
}

/** How far along the bar a value stands, from 0 to 1. */
export function fractionOf(value: number, { minValue, maxValue }: SliderScale): number {
  return maxValue > minValue ? clamp((value - minValue) / (maxValue - minValue), 0, 1) : 0;
}

export function valueAt(fraction: number, { minValue, maxValue }: SliderScale): number {
  return minValue + fraction * (maxValue - minValue);
}

/** Where two thumbs stand when one is dragged to `value`: it pushes the other, which never leaves its place otherwise. */
export function pushThumbs([lower, upper]: readonly number[], dragged: number, value: number): number[] {
  return dragged === 0 ? [value, Math.max(value, upper)] : [Math.min(value, lower), value];
}

/** What is wrong with a new minimum, maximum or value, if anything. */
export function rangeFault(
  name: 'minValue' | 'maxValue' | 'value',
  value: number,
  { minValue, maxValue }: SliderScale,
): string | undefined {
  const demands = [];
  if (name !== 'minValue') demands.push({ isMet: value >= minValue, text: `greater than minValue(${minValue})` });
  if (name !== 'maxValue') demands.push({ isMet: value <= maxValue, text: `less than maxValue(${maxValue})` });
  if (demands.every(({ isMet }) => isMet)) return undefined;
  return `Slider: ${name}(${value}) must be ${demands.map(({ text }) => text).join(' and ')}.`;
}
