import { URL } from 'qv/api/url';
import { Environment } from 'qv/environment/environment';
import { isSafeLink } from 'qv/utils/safe-link';
import { Configuration } from 'qv/veveravod/client/configuration';
import { NativeClient } from 'qv/veveravod/client/native-client';

const DEFAULT_APP_SCHEME = 'orlani';
const HAS_SCHEME_AND_HOST = /^[a-z][a-z\d+.-]*:\/\//i;
function isAppLink({ protocol }: URL): boolean {
  const scheme = Configuration.getInstance().json?.URL_types?.URL_schemes ?? DEFAULT_APP_SCHEME;
  return protocol === scheme || protocol === `${scheme}-http`;
}

/** Opens the links that documents show. */
export const LinkUtil = {
  /** A link of the app's own scheme becomes an intent; any other opens outside the app, if it is safe. */
  open(link: string): void {
    const url = HAS_SCHEME_AND_HOST.test(link) ? new URL(link) : undefined;
    const address = url?.href ?? link;
    if (url && isAppLink(url)) {
      NativeClient.getInstance().trigger(NativeClient.EVENT_INTENT, `${address}&linkedDocument=true`);
    } else if (isSafeLink(address)) {
      window.open(address, Environment.isChrome() ? '_blank' : '_system', 'noopener');
    }
  },
};
