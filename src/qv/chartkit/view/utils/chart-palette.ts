import type { Rgb24 } from 'qv/chartkit/data/color-forms';
import { TQPalette } from 'qv/chartkit/data/tq-palette';
import { TQSeriesPalette } from 'qv/chartkit/data/tq-series-palette';
import { TQColorPalettes } from 'qv/chartkit/include/utils/tq-color-palettes';
import type { ChartColorRgba } from 'qv/chartkit/view/utils/chart-color-rgba';
import { ColorUtils } from 'qv/chartkit/view/utils/chart-color-utils';

/** What the kit reads of a theme's series palette: colours of the form "#RRGGBB". */
export interface ThemeSeriesColors {
  readonly lineValue: string;
  readonly labelValue: string;
  readonly positiveMinValue: string;
  readonly positiveMaxValue: string;
  readonly negativeMinValue: string;
  readonly negativeMaxValue: string;
}

type ThemePalette = { readonly seriesPalettes?: readonly ThemeSeriesColors[] | null } | null | undefined;

/** The id of the product's own palette, which also stands in for every unknown id. */
export const DEFAULT_PALETTE_ID = 4;

const BUILT_IN_BY_ID = new Map([
  [1, TQColorPalettes.COLOR_PALETTE_NEUTRAL],
  [2, TQColorPalettes.COLOR_PALETTE_BERRY_BRIGHT],
  [3, TQColorPalettes.COLOR_PALETTE_UNDERSTATED],
]);
const THEME_NEUTRALS = ['#DCDCDC', '#323232'] as const;
const ALERT_NEUTRAL = 0x666666;

function fromTheme<Color>(themePalette: ThemePalette, parse: (text: string) => Color): ChartPalette<Color> {
  if (!themePalette) throw new TypeError('ChartPalette.getFromTheme: themePalette must be specified.');
  if (!themePalette.seriesPalettes?.length) {
    throw new TypeError('ChartPalette.getFromTheme: themePalette.seriesPalettes must be an array.');
  }
  const seriesPalettes = themePalette.seriesPalettes.map((series) =>
    new TQSeriesPalette([
      series.lineValue,
      series.labelValue,
      series.positiveMinValue,
      series.positiveMaxValue,
      series.negativeMinValue,
      series.negativeMaxValue,
      ...THEME_NEUTRALS,
    ]).map(parse),
  );
  return new ChartPalette({ seriesPalettes });
}

/** A `TQPalette` with its factories. Every call makes new records, which the caller is free to change. */
export class ChartPalette<Color = ChartColorRgba> extends TQPalette<Color> {
  /** A built-in palette as colour records. Themes and documents give the id as a number or as a text. */
  static getDefaultForId(id: number | string | null | undefined): ChartPalette {
    const table = BUILT_IN_BY_ID.get(Number(id)) ?? TQColorPalettes.COLOR_PALETTE_ORLANI;
    return new ChartPalette({ seriesPalettes: table.map((series) => series.map(ColorUtils.INT_TO_RGB)) });
  }

  /** A theme's palette as colour records, for the canvas charts. */
  static getFromTheme(themePalette: ThemePalette): ChartPalette {
    return fromTheme(themePalette, ColorUtils.hexString2ColorRGBA);
  }

  /** A theme's palette as numbers, for the scene-graph charts. */
  static getFromTheme2(themePalette: ThemePalette): ChartPalette<Rgb24> {
    return fromTheme(themePalette, ColorUtils.hexString2HexNumber);
  }

  /** The single series palette of data bars and compare bars. */
  static getAlertPaletteFromTheme(colors: { dataColor: string; negativeDataColor: string }): ChartPalette<Rgb24> {
    const data = ColorUtils.hexString2HexNumber(colors.dataColor);
    const negative = ColorUtils.hexString2HexNumber(colors.negativeDataColor);
    const series = new TQSeriesPalette<Rgb24>([
      data,
      data,
      data,
      data,
      negative,
      negative,
      ALERT_NEUTRAL,
      ALERT_NEUTRAL,
    ]);
    return new ChartPalette({ seriesPalettes: [series] });
  }
}
