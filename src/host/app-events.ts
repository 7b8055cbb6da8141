import type { Service } from 'host/bridge';

/** "eventReady": the app listens to the device. "dismissSplash": its first screen is up. */
export type AppSignal = 'eventReady' | 'dismissSplash';

/** The start page's element that covers the app while it starts. */
const SPLASH_ID = 'splash';

const received = new Set<unknown>();
const signals = new EventTarget();

/** Resolves once the app has given the signal, which it may have done already. */
export function whenSignalled(signal: AppSignal): Promise<void> {
  if (received.has(signal)) return Promise.resolve();
  return new Promise((resolve) => signals.addEventListener(signal, () => resolve(), { once: true }));
}

/** The service `OrlaniEvent`. The browser's console stands for the native log. */
export const orlaniEvent: Service = {
  trigger(signal) {
    if (signal === 'dismissSplash') document.getElementById(SPLASH_ID)?.remove();
    received.add(signal);
    signals.dispatchEvent(new Event(String(signal)));
  },
  jsexception: (message, frames) => console.error('Script error:', message, frames),
  startLog: () => console.group('Orlani log'),
  endLog: () => console.groupEnd(),
  log(message, level) {
    const methods = ['debug', 'info', 'warn', 'error', 'error'] as const;
    console[methods[Number(level)] ?? 'log'](message);
  },
};
