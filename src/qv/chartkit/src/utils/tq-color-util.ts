import { clamp } from 'es-toolkit';
import type { Rgb24, Rgba32, RgbaChannels, RgbChannels } from 'qv/chartkit/data/color-forms';
import { ColorRGB } from 'qv/charts/core/color-rgb';

/** The largest value of a colour channel. */
export const CHANNEL_MAX = 255;

class ColorRGBA implements RgbaChannels {
  constructor(
    public r: number,
    public g: number,
    public b: number,
    public a = CHANNEL_MAX,
  ) {}
}

class ColorHSLA {
  constructor(
    public h: number,
    public s: number,
    public l: number,
    public a: number,
  ) {}
}

/** The byte of a packed colour whose lowest bit is at `shift`. */
export function byteAt(color: number, shift: number): number {
  return (color >>> shift) & 0xff;
}

/** The colour with `delta` added to each channel, as far as the channel goes. */
export function brighten({ r, g, b }: RgbChannels, delta: number): ColorRGB {
  const shifted = (channel: number) => clamp(channel + delta, 0, CHANNEL_MAX);
  return new ColorRGB(shifted(r), shifted(g), shifted(b));
}

/** The number that the digits behind a leading "#" stand for. Throws when there are none. */
export function parseHexColor(text: string): number {
  const value = Number.parseInt(text.slice(1), 16);
  if (Number.isNaN(value)) throw new Error('ColorUtils.hexString2ColorRGB: hexString is invalid.');
  return value;
}

function HEX_TO_RGB(color: Rgb24): ColorRGB {
  return new ColorRGB(byteAt(color, 16), byteAt(color, 8), byteAt(color, 0));
}

function HEX_RGBA_TO_RGB(color: Rgba32): Rgb24 {
  return color >>> 8;
}

function colorRGBToRGBHex({ r, g, b }: RgbChannels): Rgb24 {
  return (r << 16) | (g << 8) | b;
}

function adjustBrightness2(color: Rgb24, delta: number): Rgb24 {
  return colorRGBToRGBHex(brighten(HEX_TO_RGB(color), delta));
}

/** Conversions between packed colours, colour records and texts. */
export const TQColorUtil = {
  ColorRGBA,
  ColorHSLA,
  HEX_TO_RGB,
  HEX_RGBA_TO_RGB,
  colorRGBToRGBHex,
  adjustBrightness2,
  adjustBrightness2RGB: adjustBrightness2,

  // Single channels, as fractions of 0 to 1.
  HEX_TO_RGBA_RED: (color: Rgba32): number => byteAt(color, 24) / CHANNEL_MAX,
  HEX_TO_RGBA_GREEN: (color: Rgba32): number => byteAt(color, 16) / CHANNEL_MAX,
  HEX_TO_RGBA_BLUE: (color: Rgba32): number => byteAt(color, 8) / CHANNEL_MAX,
  HEX_TO_RGBA_ALPHA: (color: Rgba32): number => byteAt(color, 0) / CHANNEL_MAX,

  hex2string(color: number): string {
    return `#${color.toString(16).padStart(6, '0')}`;
  },

  /** Adds `delta` to each channel and keeps the alpha. */
  adjustBrightness(color: Rgba32, delta: number): Rgba32 {
    return (adjustBrightness2(HEX_RGBA_TO_RGB(color), delta) << 8) | byteAt(color, 0);
  },

  colorRGBAToRGBAHex(color: RgbaChannels): Rgba32 {
    return ((colorRGBToRGBHex(color) << 8) | color.a) >>> 0;
  },

  /** Reads "#RRGGBB", or a text without "#" as a decimal number. */
  hexString2ColorRGB(text: string): ColorRGB {
    return HEX_TO_RGB(text.includes('#') ? parseHexColor(text) : Number.parseInt(text, 10));
  },
};
