/** The tour's last frame. */
export const LAST_FRAME = 299;

/** The frame in which each of the six screens is complete. */
export const SCREEN_FRAMES = [0, 59, 119, 179, 239, LAST_FRAME];

/** Where a symbol's origin stands on the stage, and how large it is there. */
export type Place = readonly [x: number, y: number, scale: number];

/** Where the data sources gather and the view types come from: the middle of the app icon on the second page. */
export const HUB = { x: 768, y: 848 };
