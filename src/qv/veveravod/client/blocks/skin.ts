import { ThemeManager } from 'qv/veveravod/client/theme-manager';

/** The one of two colour sets that suits the current skin. Blocks ask once, when they are made. */
export function forSkin<Colors>({ LIGHT, DARK }: { LIGHT: Colors; DARK: Colors }): Colors {
  return ThemeManager.getInstance().theme?.skin === ThemeManager.DARK_THEME ? DARK : LIGHT;
}

/** The theme's colour for a value, as "#RRGGBB". */
export function dataColorOf(value: unknown): string {
  const palette = ThemeManager.getInstance().theme?.palette;
  return (Number(value) < 0 ? palette?.negativeDataColor : palette?.dataColor) ?? '';
}
