import { whenSignalled } from 'host/app-events';
import { raiseShellEvent } from 'platform/native/events';

/** The channel on which `open.html` sends links to the running app. */
const LINKS = 'orlani-links';
const START_LINK = /^#link=(.*)/;

async function deliver(link: unknown): Promise<void> {
  if (typeof link !== 'string' || !link) return;
  await whenSignalled('eventReady');
  raiseShellEvent('INTENT', link);
}

/**
 * A page cannot register a URL scheme, so links come by way of the landing page `open.html`: over a channel while the
 * app is running, and in the start page's fragment when it was not.
 */
export function receiveLinks(): void {
  if (START_LINK.test(location.hash)) {
    deliver(new URLSearchParams(location.hash.slice(1)).get('link'));
    history.replaceState(history.state, '', location.pathname + location.search);
  }
  new BroadcastChannel(LINKS).onmessage = ({ data }) => deliver(data);
}
