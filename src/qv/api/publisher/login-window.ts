import { getLogger } from 'platform/logging';
import { isWebAddress } from 'qv/utils/addresses';

const logger = getLogger('qv.api.LoginWindow');

/** A sign-in page calls back with a value and its own window. */
type LoginCallback = (value: unknown, loginWindow?: Pick<Window, 'close'>) => void;

/**
 * Opens a server's sign-in page in a new window, and installs the page-wide functions by which that page reports back.
 * The first call of any of them closes the window and removes them all.
 */
export function openLoginWindow(address: string, callbacks: Record<string, () => void>): void {
  if (!isWebAddress(address)) {
    logger.warn('A sign-in page that is no web address was not opened');
    return;
  }
  for (const [name, report] of Object.entries(callbacks)) {
    const callback: LoginCallback = (_value, loginWindow) => {
      loginWindow?.close();
      for (const installed of Object.keys(callbacks)) Reflect.deleteProperty(window, installed);
      report();
    };
    // Defined, not assigned: the server chooses the name, and assigning to "location" would leave the page.
    Reflect.defineProperty(window, name, { value: callback, configurable: true });
  }
  window.open(address);
}
