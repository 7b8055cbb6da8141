/**
 * A colour as 0xRRGGBB. Plain numbers are accepted, but the optional tag stops a colour with alpha from being passed
 * by mistake.
 */
export type Rgb24 = number & { readonly colorForm?: 'rgb24' };

/** A colour as 0xRRGGBBAA, signed or unsigned. */
export type Rgba32 = number & { readonly colorForm?: 'rgba32' };

/** A colour as channels of 0 to 255. */
export interface RgbChannels {
  r: number;
  g: number;
  b: number;
}

/** A colour as channels of 0 to 255, with an alpha on the same scale. */
export interface RgbaChannels extends RgbChannels {
  a: number;
}
