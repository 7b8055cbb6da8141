import { ThemeManager } from 'qv/veveravod/client/theme-manager';

/** Without a theme, the skin is the light one. */
export function isDarkSkin(): boolean {
  return ThemeManager.getInstance().theme?.skin === ThemeManager.DARK_THEME;
}

/** The one of two looks that suits the current skin. What is drawn on a canvas has no style sheet to do this for it. */
export function forSkin<Look>({ LIGHT, DARK }: { LIGHT: Look; DARK: Look }): Look {
  return isDarkSkin() ? DARK : LIGHT;
}

/** A style set whose members answer, at every read, from the record of the current skin. */
export function skinned<Styles extends object>(light: Styles, dark: Styles): Readonly<Styles> {
  const styles = { ...light };
  for (const name in light) Object.defineProperty(styles, name, { get: () => (isDarkSkin() ? dark : light)[name] });
  return styles;
}

/** The theme's colour for a value, as "#RRGGBB". */
export function dataColorOf(value: unknown): string {
  const palette = ThemeManager.getInstance().theme?.palette;
  return (Number(value) < 0 ? palette?.negativeDataColor : palette?.dataColor) ?? '';
}
