/*
 * Checks which source decides the orientation when several disagree. The device record and the
 * window's globals are set before each call, and the globals are restored afterwards.
 */
import { native } from 'platform/native';
import { Orientation } from 'qv/layout/orientation';
import { afterEach, expect, test, vi } from 'vitest';

afterEach(() => void vi.unstubAllGlobals());

// A known screen size outranks the angle, and an angle of -90 or 180 outranks the window's width.
// At angle 0 the width decides.
test.each([
  { screen: { screenWidth: 800, screenHeight: 1280 }, angle: 90, innerWidth: 2000, current: 'portrait' },
  { screen: {}, angle: -90, innerWidth: 100, current: 'landscape' },
  { screen: {}, angle: 180, innerWidth: 2000, current: 'portrait' },
  { screen: {}, angle: 0, innerWidth: 2000, current: 'landscape' },
])(
  'screen $screen, angle $angle and a window $innerWidth wide is $current',
  ({ screen, angle, innerWidth, current }) => {
    native.device = { available: true, platform: 'Android', version: '1', model: 'test', uuid: 'test', ...screen };
    vi.stubGlobal('orientation', angle).stubGlobal('innerWidth', innerWidth);
    expect(Orientation.getCurrent()).toBe(current);
  },
);
