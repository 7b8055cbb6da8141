import type { Rgb24 } from 'qv/chartkit/data/color-forms';
import { brighten, byteAt, CHANNEL_MAX, parseHexColor, TQColorUtil } from 'qv/chartkit/src/utils/tq-color-util';
import { ChartColorRgba } from 'qv/chartkit/view/utils/chart-color-rgba';
import { GradientColor, GradientColorStep } from 'qv/chartkit/view/utils/gradient-color';

const CSS_RGB = /^rgba?\((\d+),\s*(\d+),\s*(\d+)(?:,\s*(\d*\.?\d+))?\)$/;

function INT_TO_RGB(color: unknown): ChartColorRgba {
  if (typeof color !== 'number') return new ChartColorRgba();
  return new ChartColorRgba(byteAt(color, 16), byteAt(color, 8), byteAt(color, 0));
}

/** Conversions into the colour records that the canvas charts draw with. What cannot be read gives opaque black. */
export const ColorUtils = {
  ColorRGBA: ChartColorRgba,
  ColorHSLA: TQColorUtil.ColorHSLA,
  GradientColor,
  GradientColorStep,

  INT_TO_RGBA_RED: TQColorUtil.HEX_TO_RGBA_RED,
  INT_TO_RGBA_GREEN: TQColorUtil.HEX_TO_RGBA_GREEN,
  INT_TO_RGBA_BLUE: TQColorUtil.HEX_TO_RGBA_BLUE,
  INT_TO_RGBA_ALPHA: TQColorUtil.HEX_TO_RGBA_ALPHA,
  adjustBrightness: TQColorUtil.adjustBrightness,
  adjustBrightness2: TQColorUtil.adjustBrightness2,

  INT_TO_RGB,

  INT_TO_RGBA(color: unknown): ChartColorRgba {
    if (typeof color !== 'number') return new ChartColorRgba();
    return new ChartColorRgba(byteAt(color, 24), byteAt(color, 16), byteAt(color, 8), byteAt(color, 0));
  },

  /** Reads the "rgb(…)" or "rgba(…)" notation in which the browser reports colours. */
  rgbString2ColorRGBA(text: string): ChartColorRgba {
    const match = CSS_RGB.exec(text);
    if (!match) return new ChartColorRgba();
    const [, red, green, blue, alpha = 1] = match;
    return new ChartColorRgba(Number(red), Number(green), Number(blue), Number(alpha) * CHANNEL_MAX);
  },

  /** Reads "#RRGGBB". Throws when no digits follow the "#". */
  hexString2ColorRGBA(text: string): ChartColorRgba {
    return text.includes('#') ? INT_TO_RGB(parseHexColor(text)) : new ChartColorRgba();
  },

  /** Reads "#RRGGBB" or "RRGGBB". Without digits the first form throws and the second gives NaN. */
  hexString2HexNumber(text: string): Rgb24 {
    return text.includes('#') ? parseHexColor(text) : Number.parseInt(text, 16);
  },

  adjustBrightnessColorRGBA(red: number, green: number, blue: number, amount: number): ChartColorRgba {
    const { r, g, b } = brighten({ r: red, g: green, b: blue }, Math.round(amount));
    return new ChartColorRgba(r, g, b);
  },
};
