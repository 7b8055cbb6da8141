/** The text colour of a comparison block by skin. */
export const ComparisonBlockStyles = { DARK: { color: 0xffffff }, LIGHT: { color: 0x000000 }, PADDING: 10 };
