/*
 * Sends the user to a sign-in page through the host's broker and turns the address it ends on into
 * the outcome. With a watched address the result is a code or that final address. Without one, the
 * broker's own callback URI is the end point, and the result is cookies set in the broker.
 */
import { requirePlugin } from 'platform/native';
import type { WebAuthenticationBroker } from 'platform/native/web-authentication';
import { Cancel } from 'qv/api/cancel';
import type { SignIn } from 'qv/api/login/sign-in';
import { queryOf, resolveAddress } from 'qv/utils/addresses';

/** Runs a sign-in through the web authentication broker of a Windows host. */
export function signInWithBroker(signIn: SignIn, corporateNetwork: boolean): void {
  const { url, watchedAddress, wantsCode, outcome, logger } = signIn;
  let broker: WebAuthenticationBroker;
  let finalAddress: Promise<string>;
  // Catches only what is thrown before there is a promise; later failures reach the second handler
  // of `then`.
  try {
    broker = requirePlugin('webAuthentication');
    if (!watchedAddress) finalAddress = broker.authenticate(`${url}?callback=${broker.callbackURI}`, {});
    else finalAddress = broker.authenticate(url, corporateNetwork ? { corporateNetwork } : { endURI: watchedAddress });
  } catch (error) {
    logger.warn('Windows authentication failed attempting to login via HTTP.  HTTPS is required', error);
    outcome.reject(error);
    return;
  }

  const complete = (address: string) => {
    const query = queryOf(address);
    // Logs only the names in the query, since the values can be a code or session cookies.
    logger.debug(`Windows ${watchedAddress ? '' : 'SSO '}authentication completed with... ${[...query.keys()]}`);
    if (!address) {
      outcome.reject(new Cancel());
    } else if (watchedAddress) {
      // A wanted code that is missing from the query also yields the whole address.
      outcome.resolve((wantsCode && query.get('code')) || address);
    } else {
      // The broker keeps its cookies to itself, so the server repeats the session's in the query.
      const domain = resolveAddress(url)?.hostname ?? '';
      for (const [name, value] of query) broker.setCookie({ name, value, domain, path: '/' });
      outcome.resolve(undefined);
    }
  };
  finalAddress.then(complete, (error) => {
    logger.debug('Windows SSO authentication failed', error);
    outcome.reject(error);
  });
}
