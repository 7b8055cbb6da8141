import { ChartColorRgba } from 'qv/chartkit/view/utils/chart-color-rgba';

const FULL = 0xff;

const red = (color: number) => (color >> 16) & FULL;
const green = (color: number) => (color >> 8) & FULL;
const blue = (color: number) => color & FULL;
const toRecord = (color: number) => new ChartColorRgba(red(color), green(color), blue(color), FULL);
const rgb = (r: number, g: number, b: number) => (r << 16) | (g << 8) | b;

/** Converts between colour numbers (0xRRGGBB, 0xRRGGBBAA), "#RRGGBB" texts and the chart kit's colour record. */
export const ColorUtil = {
  HEX_TO_RGB_RED: (color: number): number => red(color) / FULL,
  HEX_TO_RGB_GREEN: (color: number): number => green(color) / FULL,
  HEX_TO_RGB_BLUE: (color: number): number => blue(color) / FULL,

  /** Mixes each channel linearly: `from` at 0, `to` at 1. */
  interpolateColors(from: number, to: number, fraction: number): number {
    const mix = (channel: typeof red) => Math.round(channel(from) + (channel(to) - channel(from)) * fraction);
    return rgb(mix(red), mix(green), mix(blue));
  },

  /** A text that is no colour gives black. */
  hexString2HexNumber(text: string): number {
    return Number.parseInt(/^#?([\da-f]{6})/i.exec(text)?.[1] ?? '0', 16);
  },

  hexString2ColorRGBA: (text: string): ChartColorRgba => toRecord(ColorUtil.hexString2HexNumber(text)),

  rgbToColorRGBA: toRecord,

  colorRGBAToRGBAHex({ r, g, b, a }: Pick<ChartColorRgba, 'r' | 'g' | 'b' | 'a'>): number {
    return ((rgb(r, g, b) << 8) | a) >>> 0;
  },

  /** The colour, opaque. */
  rgbToRGBA(color: number): number {
    return ((color << 8) | FULL) >>> 0;
  },
};
