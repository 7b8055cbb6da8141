import { LengthUnit } from 'qv/layout/length-unit';

const AXES = ['translateX', 'translateY', 'translateZ'] as const;

/** Reading of CSS transforms and lengths. */
export const CssUtil = {
  /** The arguments of each function in a transform, by its name. */
  parseTransform(text: string | null | undefined): Record<string, string> {
    const functions = (text ?? '').matchAll(/([^\s()]+)\((.+?)\)/g);
    return Object.fromEntries(Array.from(functions, ([, name, value]) => [name, value]));
  },

  /** The pixel amounts in a translation's arguments, as texts; "" for an amount that is not in pixels. */
  parseTranslate(text: string): Partial<Record<(typeof AXES)[number], string>> {
    const parts = text.split(', ', AXES.length);
    return Object.fromEntries(parts.map((part, axis) => [AXES[axis], part.substring(0, part.indexOf('px'))]));
  },

  /** Converts a number of pixels, or a text such as "50%" or "10px". A percentage is taken of `reference`. */
  convertLength(
    value: number | string | null | undefined,
    targetUnit: LengthUnit = LengthUnit.PX,
    reference = 0,
  ): number | undefined {
    if (typeof value === 'number') return CssUtil.convertLengthValue(value, LengthUnit.PX, targetUnit, reference);
    const [, amount, unit] = /^\s*([-+]?\d*\.?\d+)(.*)$/.exec(value ?? '') ?? [];
    if (amount === undefined) return undefined;
    const unitName = unit === '%' ? LengthUnit.PERCENTAGE : unit.toUpperCase();
    return CssUtil.convertLengthValue(Number(amount), unitName, targetUnit, reference);
  },

  /** Answers `undefined` for units that depend on a font. */
  convertLengthValue(
    amount: number,
    unit: string,
    targetUnit: LengthUnit = LengthUnit.PX,
    reference = 0,
  ): number | undefined {
    if (unit === LengthUnit.PERCENTAGE) return (amount / 100) * reference;
    return unit === LengthUnit.PX && targetUnit === LengthUnit.PX ? amount : undefined;
  },
};
