// Part of the hosted client's page itself, so that the question goes out first, and is answered while the client loads.

/** Names the site's user by setting the page's globals. For a visitor it sets none. */
const SESSION_SCRIPT = '/chrome/session.js';
/** A client without an answer by then starts as if there were no network, and takes the answer when it comes. */
const PATIENCE_MS = 5000;
const RETRY_MS = 15_000;

/** Whom the site named last, and whom the answer that is just being read names. */
let user: string | undefined;
let named: string | undefined;
let retry: number | undefined;
let stopWaiting: () => void;

function takeAnswer(): void {
  const former = user;
  user = named;
  named = undefined;
  if (former && user !== former) location.replace(location.pathname);
  if (window.globalSessionUnknown) {
    window.globalSessionUnknown = false;
    document.dispatchEvent(new Event('sessionKnown'));
  }
}

function run(address: string): Promise<unknown> {
  const script = document.createElement('script');
  script.src = address;
  document.head.append(script);
  script.remove();
  return new Promise((resolve, reject) => Object.assign(script, { onload: resolve, onerror: reject }));
}

/**
 * Whether the site has answered. One for plain files has no sessions, and answers with a 4xx or with some page, and others
 * lead whoever is not signed in elsewhere: all these name nobody. A server in trouble doesn't know.
 */
async function readAnswer(address: string): Promise<boolean> {
  const answer = await fetch(address, { redirect: 'manual' });
  // One that is not read to its end would hold its connection.
  await answer.text();
  const { ok, status, headers } = answer;
  if (ok && !headers.get('Content-Type')?.includes('text/html')) await run(address);
  return status < 500;
}

/**
 * Whoever signs out of the site takes their documents along. So the page asks again who is signed in whenever it comes
 * back or gets a connection, and starts anew when that is no longer the user whom it shows.
 */
async function ask(): Promise<void> {
  clearTimeout(retry);
  // When Back leads to the page, Safari would repeat its last answer, which no server lets it store.
  const hasAnswered = await readAnswer(`${SESSION_SCRIPT}?${Date.now()}`).catch(() => false);
  if (hasAnswered) takeAnswer();
  stopWaiting();
  // Without a connection, the next one is the time to ask.
  if (window.globalSessionUnknown && navigator.onLine) retry = window.setTimeout(ask, RETRY_MS);
}

// Until an answer has been read to its end, the page goes on naming the user of the one before.
Object.defineProperty(window, 'globalUserUID', {
  get: () => user,
  set: (uid?: string) => {
    named = uid;
  },
});
window.globalSessionUnknown = true;
window.globalSessionAsked = new Promise((resolve) => {
  stopWaiting = resolve;
  setTimeout(resolve, PATIENCE_MS);
});
document.addEventListener('resume', ask);
addEventListener('online', ask);
ask();
