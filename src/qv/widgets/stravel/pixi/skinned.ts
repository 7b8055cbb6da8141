import { ThemeManager } from 'qv/veveravod/client/theme-manager';

export function isDarkSkin(): boolean {
  return ThemeManager.getInstance().theme?.skin === ThemeManager.DARK_THEME;
}

/** A style set whose members answer, at every read, from the record of the current skin. */
export function skinned<Styles extends object>(light: Styles, dark: Styles): Readonly<Styles> {
  const styles = { ...light };
  for (const name in light) Object.defineProperty(styles, name, { get: () => (isDarkSkin() ? dark : light)[name] });
  return styles;
}
