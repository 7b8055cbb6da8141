// Part of the hosted client's page itself, so that the question goes out first, and is answered while the client loads.
import { deviceStorage } from 'platform/device-storage';

/** Names the site's user by setting the page's globals. For a visitor it sets none. */
const SESSION_SCRIPT = '/chrome/session.js';
/**
 * A client without an answer by then starts as if there were no network, and takes the answer when it comes. That would be
 * too late for a link, which opens its document as the site's user.
 */
const PATIENCE_MS = location.search ? 30_000 : 5000;
const RETRY_MS = 15_000;
/** What a proxy says in the site's place. */
const REFUSALS_ON_THE_WAY = [407, 408, 429];
/** Stored once the site has named a user, or the account of one. */
const HAS_SESSIONS_KEY = 'OrlaniSiteHasSessions';

let retry: number | undefined;
let stopWaiting: () => void;

/**
 * The session's script; undefined if the site is in trouble, or out of reach. Some sites lead whoever is not signed in
 * elsewhere, or refuse them with a 401: that names nobody. Another 4xx or some page may come from a site for plain files,
 * which has no sessions: null. Once the site has named a user, these name nobody too.
 */
async function fetchAnswer(): Promise<string | null | undefined> {
  // When Back leads to the page, Safari would repeat its last answer, which no server lets it store.
  const address = `${SESSION_SCRIPT}?${Date.now()}`;
  // A redirect to another site's sign-in fails when it is followed, but is an answer too.
  const answer = await fetch(address).catch(() => fetch(address, { redirect: 'manual' }));
  // One that is not read to its end would hold its connection.
  const text = await answer.text();
  const { ok, redirected, status } = answer;
  if (status >= 500 || REFUSALS_ON_THE_WAY.includes(status)) return undefined;
  if (ok && !answer.headers.get('Content-Type')?.includes('text/html')) return text;
  const asksToSignIn = ok ? redirected : status === 401 || answer.type === 'opaqueredirect';
  return asksToSignIn || deviceStorage.getItem(HAS_SESSIONS_KEY) ? '' : null;
}

function takeAnswer(text: string | null): void {
  const former = window.globalUserUID;
  window.globalUserUID = undefined;
  window.globalSessionUnknown = false;
  const script = document.createElement('script');
  script.textContent = text;
  document.head.append(script);
  script.remove();
  if (window.globalUserUID || window.globalAccountUID) deviceStorage.setItem(HAS_SESSIONS_KEY, 'true');
  if (former && window.globalUserUID !== former) location.replace(location.pathname);
  // For a client that has started without an answer. Where there are no sessions, nobody can have left since.
  else if (text !== null) document.dispatchEvent(new Event('sessionKnown'));
}

/**
 * Whoever signs out of the site takes their documents along. So the page asks again who is signed in whenever it comes
 * back or gets a connection, and starts anew when that is no longer the user whom it shows.
 */
async function ask(): Promise<void> {
  clearTimeout(retry);
  const answer = await fetchAnswer().catch(() => undefined);
  if (answer !== undefined) takeAnswer(answer);
  stopWaiting();
  // Without a connection, the next one is the time to ask.
  if (window.globalSessionUnknown && navigator.onLine) retry = window.setTimeout(ask, RETRY_MS);
}

window.globalSessionUnknown = true;
window.globalSessionAsked = new Promise((resolve) => {
  stopWaiting = resolve;
  setTimeout(resolve, PATIENCE_MS);
});
document.addEventListener('resume', ask);
addEventListener('online', ask);
ask();
