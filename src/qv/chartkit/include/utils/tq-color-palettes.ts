/*
 * Builds the ready-made colour tables once, when the module loads. Most entries go through
 * `series`, which spreads two or three colours over the eight places of a series palette. The
 * compare and data bars list all eight themselves, because their positive and negative colours
 * differ.
 */
import type { Rgb24 } from 'qv/chartkit/data/color-forms';
import { TQSeriesPalette } from 'qv/chartkit/data/tq-series-palette';

/**
 * The neutral pair is the same in each palette that `series` makes, and in the data bar's.
 */
const NEUTRAL_LIGHT = 0xdcdcdc;
const NEUTRAL_DARK = 0x323232;

/**
 * `label` falls back to `base`, so it is passed only where labels need another shade: the first
 * understated series is 0x3159ab with labels in 0x4a83d8.
 */
function series(base: Rgb24, dark: Rgb24, label = base): TQSeriesPalette {
  // The order must match the fields of `TQSeriesPalette`. Positive and negative both get `base`
  // and `dark`, so the sign of a value does not change its colour here.
  return new TQSeriesPalette([base, label, base, dark, base, dark, NEUTRAL_LIGHT, NEUTRAL_DARK]);
}

/** The built-in series palettes. They are shared: copy one before changing it. */
export const TQColorPalettes = {
  COLOR_PALETTE_NEUTRAL: [
    series(0x70728d, 0x49495e),
    series(0xd9d6a0, 0x7c7959),
    series(0xface00, 0x7a6400),
    series(0xf15200, 0x632100),
    series(0x93cc38, 0x236300),
    series(0x6faec0, 0x136976),
    series(0x847195, 0x4b3763),
    series(0x6a6a6a, 0x353535),
    series(0x77613c, 0x503c1d),
    series(0xc78526, 0x794a06),
  ],
  COLOR_PALETTE_BERRY_BRIGHT: [
    series(0x006be3, 0x003493),
    series(0xe000fc, 0x45004c),
    series(0xffe000, 0xff0000),
    series(0xacfd00, 0x2f4d00),
    series(0x36b6bb, 0x1e1863),
    series(0xfffa76, 0xd9d100),
    series(0xff3a5f, 0x6a050f),
    series(0x5c22be, 0x251576),
    series(0x00bf48, 0x005e02),
    series(0xf7a34b, 0x842f01),
  ],
  COLOR_PALETTE_UNDERSTATED: [
    series(0x3159ab, 0x182330, 0x4a83d8),
    series(0x72a04c, 0x2f3e23),
    series(0x79548f, 0x2e2036),
    series(0xb70101, 0x2d0007, 0xcc0000),
    series(0xbbb636, 0x635b18),
    series(0x68ad90, 0x2f5047),
    series(0x767676, 0x2a2a2a),
    series(0x5d4c33, 0x302917),
    series(0xb86c91, 0x4c203b),
    series(0xbc6e21, 0x613d04),
  ],
  COLOR_PALETTE_ORLANI: [
    series(0xff9100, 0xc04100),
    series(0xff0036, 0x880020),
    series(0x00d435, 0x004812),
    series(0x00b1d4, 0x0068e6),
    series(0xdfd80f, 0x857700),
    series(0x8b4ab5, 0x441b6e),
    series(0xde4574, 0x77184e),
    series(0x6bb80f, 0x33500e),
    series(0x273dc3, 0x00187f),
    series(0x676767, 0x313131),
  ],
  COLOR_PALETTE_COMPARE_BAR: [
    new TQSeriesPalette<Rgb24>([0xffffff, 0xffffff, 0x009614, 0x17db2b, 0xff0f0f, 0xd70202, 0xff5207, 0x454545]),
  ],
  COLOR_PALETTE_DATA_BAR: [
    new TQSeriesPalette<Rgb24>([
      0xffffff,
      0xffffff,
      0xff5207,
      0xff5207,
      0x98020c,
      0x98020c,
      NEUTRAL_LIGHT,
      NEUTRAL_DARK,
    ]),
  ],
};
