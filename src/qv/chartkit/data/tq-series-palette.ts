import type { Rgb24 } from 'qv/chartkit/data/color-forms';

/** The colours of a series palette, in the order of its fields. */
export type SeriesColors<Color> = readonly [Color, Color, Color, Color, Color, Color, Color, Color];

/** The eight colours of one series, all in the same form. Each adjunct is the second colour of a gradient. */
export class TQSeriesPalette<Color = Rgb24> {
  declare color: Color;
  /** The colour of the series' labels. */
  declare colorAdjunct: Color;
  declare positiveColor: Color;
  declare positiveColorAdjunct: Color;
  declare negativeColor: Color;
  declare negativeColorAdjunct: Color;
  declare neutralColor: Color;
  declare neutralColorAdjunct: Color;

  /** Without colours the fields stay unset, for the caller to fill. */
  constructor(colors?: SeriesColors<Color>) {
    if (!colors) return;
    [
      this.color,
      this.colorAdjunct,
      this.positiveColor,
      this.positiveColorAdjunct,
      this.negativeColor,
      this.negativeColorAdjunct,
      this.neutralColor,
      this.neutralColorAdjunct,
    ] = colors;
  }

  /** A new palette with every colour converted. */
  map<Other>(convert: (color: Color) => Other): TQSeriesPalette<Other> {
    return new TQSeriesPalette([
      convert(this.color),
      convert(this.colorAdjunct),
      convert(this.positiveColor),
      convert(this.positiveColorAdjunct),
      convert(this.negativeColor),
      convert(this.negativeColorAdjunct),
      convert(this.neutralColor),
      convert(this.neutralColorAdjunct),
    ]);
  }
}
