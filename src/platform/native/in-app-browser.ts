export type BrowserPageEventType = 'loadstart' | 'loadstop' | 'loaderror' | 'exit';

export interface BrowserPageEvent {
  type: BrowserPageEventType;
  /** Absent when the browser may not tell where the page is. */
  url?: string;
}

/** A page that the in-app browser shows. Its events never come before `open` has returned. */
export interface BrowserPage {
  /** "loadstart" is also raised for addresses in the app's own schemes, which are not loaded. */
  addEventListener(type: BrowserPageEventType, listener: (event: BrowserPageEvent) => void): void;
  removeEventListener(type: BrowserPageEventType, listener: (event: BrowserPageEvent) => void): void;
  /** Raises "exit". Harmless twice. */
  close(): void;
  insertCSS(style: { code: string }): void;
}

export interface InAppBrowser {
  /**
   * Shows a page over the app ("_blank"), or in the device's own browser ("_system"), from which no events come.
   * `options` is a list such as "location=no,toolbar=no", which hide the address and the whole bar.
   */
  open(url: string, target: '_blank' | '_system', options?: string): BrowserPage;
}
