/** The text colour of a single-value block by skin. */
export const SingleValueBlockStyles = { DARK: { color: 0xffffff }, LIGHT: { color: 0x4d4d4d }, PADDING: 10 };
