import { getLogger } from 'platform/logging';
import { $ } from 'platform/page';
import { signInWithBroker } from 'qv/api/login/broker-sign-in';
import { signInInApp } from 'qv/api/login/in-app-sign-in';
import type { SignIn } from 'qv/api/login/sign-in';
import { signInInWindow } from 'qv/api/login/window-sign-in';
import { Environment } from 'qv/environment/environment';
import { rejected } from 'qv/execution/settled';
import { isWebAddress, withoutQuery } from 'qv/utils/addresses';

/** Puts one sign-in page in front of the user, in the way that the host allows. */
export class APILoginHelper {
  /** `corporateNetwork` matters to the Windows broker only. */
  constructor(private readonly corporateNetwork = false) {}

  /**
   * Opens the page and waits for it to reach the watched address. Resolves with the authorization code when one is
   * wanted, with the final address on Windows, or with nothing. Fails with `Cancel` when the user leaves the page.
   * Nothing is heard of a page in the system browser ("_system").
   */
  open(
    url: string,
    watchedAddress?: string | null,
    wantsCode = false,
    callbackName?: string | null,
    target: SignIn['target'] = '_blank',
  ): JQuery.Promise<string | undefined> {
    // The address is the server's choice, and a window would run a script link as the app.
    if (!isWebAddress(url)) return rejected(new Error('A sign-in page must be an http or https address'));
    const logger = getLogger('qv.api.APILoginHelper');
    logger.info(
      `Initiate login at: ${withoutQuery(url)} to callback: ${withoutQuery(watchedAddress)} returnCode? ${wantsCode}`,
    );
    const outcome = $.Deferred<string | undefined>();
    const signIn: SignIn = { url, watchedAddress, wantsCode, callbackName, target, outcome, logger };

    if (Environment.isWindows() && target === '_blank') signInWithBroker(signIn, this.corporateNetwork);
    else if (Environment.isChrome()) signInInWindow(signIn);
    else signInInApp(signIn);
    return outcome.promise();
  }
}
