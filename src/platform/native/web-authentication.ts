/** The system's sign-in window and cookie store. Windows shells only. */
export interface WebAuthenticationBroker {
  /** The address that belongs to this app, at which the broker stops when it is given no other. */
  readonly callbackURI: string;
  /**
   * Shows a page until it reaches the end address, and resolves with the address reached: the empty text when the user
   * gave up. Throws for a page that is not https.
   */
  authenticate(url: string, options: { endURI?: string; corporateNetwork?: boolean }): Promise<string>;
  setCookie(cookie: { name: string; value: string; domain: string; path: string }): void;
}
