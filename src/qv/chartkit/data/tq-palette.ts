import type { Rgb24 } from 'qv/chartkit/data/color-forms';
import type { TQSeriesPalette } from 'qv/chartkit/data/tq-series-palette';

/** The colours of a whole chart: one series palette per series, and the colours of its trend. */
export class TQPalette<Color = Rgb24> {
  trendColorGood: Color | undefined;
  trendColorBad: Color | undefined;
  trendColorNeutral: Color | undefined;
  seriesPaletteCount: number;
  seriesPalettes: TQSeriesPalette<Color>[];

  constructor(options: Partial<TQPalette<Color>> = {}) {
    this.trendColorGood = options.trendColorGood;
    this.trendColorBad = options.trendColorBad;
    this.trendColorNeutral = options.trendColorNeutral;
    this.seriesPalettes = options.seriesPalettes ?? [];
    this.seriesPaletteCount = options.seriesPaletteCount ?? this.seriesPalettes.length;
  }
}
