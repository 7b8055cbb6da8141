// What the tour page and its host say to each other.
import type { PageTurn } from 'tour/paging';

export type ClosingAction = 'getStarted' | 'samples';

const SCROLL_PREFIX = 'scroll/';

const isIOS = () => /iPhone|iPad/.test(navigator.platform);

export function reportReady(): void {
  report('tourReady', 'splash-loaded');
}

export function reportPage(page: number): void {
  report(SCROLL_PREFIX + page);
}

/** Closing the tour is up to the host. */
export function reportAction(action: ClosingAction): void {
  parent.postMessage(action, '*');
}

/** The turn that a message asks for, if it is such a request and really comes from the parent window. */
export function requestedTurn({ isTrusted, source, data }: MessageEvent): PageTurn | undefined {
  if (!isTrusted || source !== parent || typeof data !== 'string') return undefined;
  const request = data.replace(SCROLL_PREFIX, '');
  return request === 'next' || request === 'previous' ? request : undefined;
}

/** An iOS shell that shows the page by itself intercepts navigations. Around a frame is the app, which hears messages. */
function report(message: string, path = message): void {
  if (isIOS() && parent === window) location.assign(`orlani-api://${path}`);
  else parent.postMessage(message, '*');
}
