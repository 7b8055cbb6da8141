import { setProperties } from 'platform/set-properties';
import { ChartPalette } from 'qv/styles/chart-palette';
import { SeriesPalette } from 'qv/styles/series-palette';
import { register } from 'qv/utils/register';

/** A theme's interface colours, each as "#RRGGBB". */
export interface ThemePalette {
  dataColor: string;
  toolbarColor: string;
  negativeDataColor: string;
}

/** The contents of a `theme.json`. */
export interface ThemeFile {
  version: string;
  skin: string;
  palette: ThemePalette;
  chartPaletteDefault: string;
  chartPaletteUpgradeMap?: Record<string, string>;
  chartPalettes: { id: string; name: Record<string, string>; seriesPalettes: SeriesPalette[] }[];
}

const COLOR = /^#[\da-f]{6}$/i;
const INTERFACE_COLORS = ['dataColor', 'toolbarColor', 'negativeDataColor'] as const;
const SERIES_COLORS = [
  'positiveMinValue',
  'positiveMaxValue',
  'negativeMinValue',
  'negativeMaxValue',
  'lineValue',
  'labelValue',
] as const;

function checkColors<Name extends string>(colors: Record<Name, unknown>, names: readonly Name[]): void {
  const isColor = (value: unknown) => typeof value === 'string' && COLOR.test(value);
  const wrong = names.find((name) => !isColor(colors[name]));
  if (wrong) throw new TypeError(`The theme's ${wrong} is no colour`);
}

/** An organization's look: a skin, interface colours and chart palettes. */
export class Theme {
  declare version: string;
  /** "black" is the dark skin; anything else is the light one. */
  declare skin: string;
  /** The theme's own skin, while a developer's choice overrides it. */
  declare originalSkin?: string;
  declare palette: ThemePalette;
  chartPalettes: Record<string, ChartPalette | undefined> = {};
  declare chartPaletteDefault: string;
  /** From the id of a palette that is gone to the id of its successor. */
  declare chartPaletteUpgradeMap?: Record<string, string>;
  /** Where a downloaded theme came from. The default theme has neither. */
  declare serverURL?: string;
  declare uid?: string;

  /** Throws when the file lacks a colour that somebody may draw with, since that would keep documents from opening. */
  readExternal(file: ThemeFile): void {
    const { version, skin, palette, chartPaletteDefault, chartPaletteUpgradeMap } = file;
    checkColors(palette, INTERFACE_COLORS);
    Object.assign(this, { version, skin, palette, chartPaletteDefault, chartPaletteUpgradeMap });
    this.chartPalettes = Object.fromEntries(
      file.chartPalettes.map(({ id, name, seriesPalettes }) => {
        if (seriesPalettes.length === 0) throw new TypeError(`The chart palette "${id}" is empty`);
        for (const colors of seriesPalettes) checkColors(colors, SERIES_COLORS);
        const series = seriesPalettes.map((colors) => setProperties(new SeriesPalette(), colors));
        return [id, setProperties(new ChartPalette(), { id, names: name ?? {}, seriesPalettes: series })];
      }),
    );
    if (!Object.hasOwn(this.chartPalettes, chartPaletteDefault)) throw new TypeError('The default palette is missing');
  }

  /** The palette of that id, else its successor, else the theme's default. */
  getChartPaletteById(id: string | number | null = '1'): ChartPalette | null {
    const candidates = [id, this.chartPaletteUpgradeMap?.[String(id)], this.chartPaletteDefault];
    const palettes = candidates.map((candidate) => this.chartPalettes[String(candidate)]);
    return palettes.find((palette) => palette instanceof ChartPalette) ?? null;
  }

  getNumChartPalettes(): number {
    return Object.keys(this.chartPalettes).length;
  }
}

register('qv.styles.Theme', Theme);
