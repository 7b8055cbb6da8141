import type { Logger } from 'platform/logging';

/** One visit to a sign-in page. */
export interface SignIn {
  url: string;
  /** The redirect URI, or the address whose loading shows that the user is through. */
  watchedAddress?: string | null;
  wantsCode: boolean;
  /** The global function that the page calls when it is done. Browser host only. */
  callbackName?: string | null;
  target: '_blank' | '_system';
  /** Settled once; whatever the page does afterwards changes nothing. */
  outcome: JQuery.Deferred<string | undefined>;
  logger: Logger;
}
