import { native } from 'platform/native';

export type OrientationName = 'portrait' | 'portraitUpsideDown' | 'landscape' | 'landscapeLeft' | 'landscapeRight';

const QUARTER_TURN = 90;

/** The ways in which a device can be held. */
export const Orientation = {
  PORTRAIT: 'portrait',
  PORTRAIT_UPSIDE_DOWN: 'portraitUpsideDown',
  LANDSCAPE: 'landscape',
  LANDSCAPE_LEFT: 'landscapeLeft',
  LANDSCAPE_RIGHT: 'landscapeRight',

  /** In degrees. */
  ORIENTATION_ANGLES: { portrait: 0, landscapeRight: 90, portraitUpsideDown: 180, landscapeLeft: -90 },

  /** Trusts the device's screen first, since an on-screen keyboard can make an upright window wider than high. */
  getCurrent(): 'portrait' | 'landscape' {
    return isLandscape() ? 'landscape' : 'portrait';
  },
} as const;

function isLandscape(): boolean {
  const { screenWidth, screenHeight } = native.device ?? {};
  if (screenWidth && screenHeight) return screenWidth > screenHeight;
  if (window.orientation) return Math.abs(window.orientation) === QUARTER_TURN;
  return window.innerWidth > window.innerHeight;
}
