/** The names under which the fixed screens are tracked. */
export const ScreenNames = {
  FAVORITES: 'Favorites',
  LIST: 'Library - List',
  CONNECT: 'Connect',
  TOUR: 'Tour',
  SETTINGS: 'Settings',
} as const;
