/** The text colour of a text block by skin. */
export const TextBlockStyles = { DARK: { color: 0xffffff }, LIGHT: { color: 0x000000 }, PADDING: 10 };
