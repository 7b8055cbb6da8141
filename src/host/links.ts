import { whenSignalled } from 'host/app-events';
import { raiseShellEvent } from 'platform/native/events';

/** Names both the channel on which `open.html` sends links, and the lock by which it sees that the app is running. */
const LINKS = 'orlani-links';
const START_LINK = /^#link=(.*)/;

/** Of several tabs, the one that was used last takes the links. */
let claims = 0;

function claimLinks(): void {
  claims++;
  navigator.locks?.request(LINKS, { steal: true }, () => new Promise(() => {})).catch(() => claims--);
}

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
  new BroadcastChannel(LINKS).onmessage = ({ data }) => {
    if (claims > 0) deliver(data);
  };
  claimLinks();
  addEventListener('focus', claimLinks);
}
