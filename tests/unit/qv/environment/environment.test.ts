/*
 * Resizes the real browser page to see when the form factor changes, and fakes the navigator to
 * see how a device is classified. The form factor is a shared instance that remembers its last
 * value, so the order of the sizes matters. Each device row builds a new configuration once the
 * navigator getters are replaced.
 */
import { FormFactor } from 'qv/data/device/form-factor';
import { DeviceConfiguration } from 'qv/environment/device-configuration';
import type { PropertyChangeEvent } from 'qv/events/property-change-event';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';

test('the form factor changes once, when the shorter side falls below 415 pixels', async () => {
  const changes: PropertyChangeEvent[] = [];
  FormFactor.getInstance().on('propertyChange', (_, change: PropertyChangeEvent) => changes.push(change));
  for (const [width, height] of [
    [415, 800],
    [414, 800],
    [800, 414],
  ]) {
    await page.viewport(width, height);
    // The page sees its new size some time after the call, and the form factor must not be
    // computed from the old one.
    await expect.poll(() => [innerWidth, innerHeight]).toEqual([width, height]);
    FormFactor.setCurrent();
  }
  // 415 by 800 is still a tablet, 414 by 800 is a phone, and 800 by 414 has the same shorter side,
  // so it raises no second event.
  expect(changes).toEqual([{ oldValue: 'tablet', value: 'phone' }]);
});

test.each([
  ['Linux; Android 14; Mobile', 'Linux', 'mobile', 'android'],
  ['Linux; Android 14', 'Linux', 'tablet', 'android'],
  ['CPU OS 17_1 like Mac OS X', 'iPhone', 'mobile', 'ios'],
  ['X11; Linux', 'Linux', 'desktop', 'desktop'],
])('"%s" on %s is a %s running %s', (agent, platform, type, system) => {
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue(agent);
  vi.spyOn(navigator, 'appVersion', 'get').mockReturnValue(agent);
  vi.spyOn(navigator, 'platform', 'get').mockReturnValue(platform);
  const device = new DeviceConfiguration();
  expect([device.get_deviceType(), device.get_devicePlatform()]).toEqual([type, system]);
});
