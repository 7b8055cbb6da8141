import { GoogleVeveravodWebShim } from 'qv/logging/ga-web-shim';
import { expect, test, vi } from 'vitest';

test('reports reach a page that has a command function, and no other', () => {
  GoogleVeveravodWebShim.screen('Dropped');
  GoogleVeveravodWebShim.destroy();
  const command = vi.fn();
  window.ga = command;
  GoogleVeveravodWebShim.event('a', 'b');
  GoogleVeveravodWebShim.event('a', 'b', undefined, 3);
  GoogleVeveravodWebShim.screen('Tour');
  expect(command.mock.calls.filter(([name]) => name === 'send')).toEqual([
    ['send', 'event', 'a', 'b'],
    ['send', 'event', 'a', 'b', '', '3'],
    ['send', 'screenview', { screenName: 'Tour' }],
  ]);
});
