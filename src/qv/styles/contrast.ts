import { range } from 'es-toolkit';
import type { Rgb24 } from 'qv/chartkit/data/color-forms';
import { ColorUtil } from 'qv/utils/color-util';

const BLACK: Rgb24 = 0x000000;
const WHITE: Rgb24 = 0xffffff;
const MIXING_STEPS = 20;

/** The least contrast ratio that WCAG asks of text. */
export const Contrast = { SMALL_TEXT: 4.5 } as const;

function luminanceOf(color: Rgb24): number {
  const linear = (channel: number) => (channel <= 0.04045 ? channel / 12.92 : ((channel + 0.055) / 1.055) ** 2.4);
  return (
    0.2126 * linear(ColorUtil.HEX_TO_RGB_RED(color)) +
    0.7152 * linear(ColorUtil.HEX_TO_RGB_GREEN(color)) +
    0.0722 * linear(ColorUtil.HEX_TO_RGB_BLUE(color))
  );
}

/** WCAG's ratio: from 1, for colours that are equally light, to 21 for black and white. */
export function contrastOf(first: Rgb24, second: Rgb24): number {
  const ratio = (luminanceOf(first) + 0.05) / (luminanceOf(second) + 0.05);
  return Math.max(ratio, 1 / ratio);
}

/** A theme's colour, darkened or lightened no more than it takes to read text in it on this ground. */
export function legibleOn(ground: Rgb24, color: Rgb24, contrast: number = Contrast.SMALL_TEXT): Rgb24 {
  const extreme = contrastOf(ground, BLACK) > contrastOf(ground, WHITE) ? BLACK : WHITE;
  const shades = range(MIXING_STEPS).map((step) => ColorUtil.interpolateColors(color, extreme, step / MIXING_STEPS));
  return shades.find((shade) => contrastOf(ground, shade) >= contrast) ?? extreme;
}
