/*
 * Opens the sign-in page in the in-app browser and settles the outcome from that page's events.
 * When a code is wanted, the redirect is read as soon as it starts to load; otherwise a finished
 * load of the watched address is enough. Settling the outcome, either way, closes the page.
 */
import { native } from 'platform/native';
import type { BrowserPage } from 'platform/native/in-app-browser';
import { APIError } from 'qv/api/api-error';
import { Cancel } from 'qv/api/cancel';
import type { SignIn } from 'qv/api/login/sign-in';
import { Alert } from 'qv/ui/alert';
import { queryOf, resolveAddress, withoutQuery } from 'qv/utils/addresses';
import { getString } from 'qv/utils/localization-string-handler';

/** Hides the error page that a web view shows for an address in the app's own scheme. */
const BLANK_PAGE = 'html, body { background: #131313; } body * { display: none; }';

/** Runs a sign-in in the device's in-app browser, or hands it to the system browser. */
export function signInInApp(signIn: SignIn): void {
  const { url, target, wantsCode, outcome, logger } = signIn;
  const page = native.inAppBrowser?.open(url, target);
  if (!page) outcome.reject(new Error('This device has no browser to sign in with'));
  // For `_system` no listeners are attached, so the outcome is still pending on return.
  if (!page || target === '_system') return;

  if (wantsCode) {
    page.addEventListener('loadstart', ({ url: address = '' }) => {
      logger.trace(`Login window loadstart: ${withoutQuery(address)}`);
      // The state check keeps a later redirect from being read again, which could show the alert
      // twice.
      if (outcome.state() === 'pending' && isWatched(address, signIn)) readRedirect(address, page, signIn);
    });
  } else {
    page.addEventListener('loadstop', ({ url: address = '' }) => {
      logger.trace(`Login window loadstop: ${withoutQuery(address)}`);
      if (isWatched(address, signIn)) outcome.resolve(undefined);
    });
  }
  page.addEventListener('loaderror', (event) => logger.warn(`Login window loaderror: ${withoutQuery(event.url)}`));
  page.addEventListener('exit', () => {
    logger.debug('Login window exit');
    // Closing the page after a result can also lead here, and must not be logged as a cancelled
    // login.
    if (outcome.state() !== 'pending') return;
    logger.debug('Login cancelled');
    outcome.reject(new Cancel());
  });
  outcome.always(() => page.close());
}

/** By literal prefix, so that a provider's own callback, or an address that merely mentions ours, does not count. */
function isWatched(address: string, { watchedAddress }: SignIn): boolean {
  // An empty prefix would match every address, so without a watched address nothing counts.
  if (!watchedAddress) return false;
  return address.startsWith(resolveAddress(watchedAddress)?.href ?? watchedAddress);
}

/**
 * An error wins over a code. With neither, the outcome stays pending and the next watched load is
 * read.
 */
function readRedirect(address: string, page: BrowserPage, { outcome, logger }: SignIn): void {
  const query = queryOf(address);
  const error = query.get('error');
  const code = query.get('code');
  if (error) {
    logger.warn(`Login authorize error: ${error}`);
    if (error === APIError.INVALID_CLIENT) askForNewerServer();
    outcome.reject();
  } else if (code) {
    logger.trace('Login callback hit');
    // Has to precede `resolve`, which runs the `always` handler and so closes the page.
    page.insertCSS({ code: BLANK_PAGE });
    outcome.resolve(code);
  }
}

function askForNewerServer(): void {
  Alert.show({
    title: getString('veveravod_client.Update Required'),
    message: getString(
      'veveravod_client.A newer version of the Orlani server is required Please contact your Orlani server administrator',
    ),
    otherButtons: [getString('Dismiss')],
  });
}
