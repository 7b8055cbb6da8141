/** Names the site's user by setting the page's globals. For a visitor it sets none. */
const SESSION_SCRIPT = '/chrome/session.js';
/** The delays between the questions of a page that hears nothing. A server for plain files never answers. */
const [FIRST_RETRY_MS, LAST_RETRY_MS] = [5000, 3_600_000];

/**
 * Whoever signs out of the site takes their documents along. So a page that comes back asks again who is signed in, and
 * starts anew when that is no longer the user whom it shows. Offline it hears nothing, and changes nothing. A page that
 * could not ask as it started goes on asking, and raises "sessionKnown" once it has heard.
 */
export function followSiteSession(): void {
  let user = window.globalUserUID;
  let retry: number | undefined;
  let delay = FIRST_RETRY_MS;
  const askLater = () => {
    clearTimeout(retry);
    if (!window.globalSessionUnknown || !navigator.onLine) return;
    retry = window.setTimeout(ask, delay);
    delay = Math.min(2 * delay, LAST_RETRY_MS);
  };
  const ask = () => {
    window.globalUserUID = undefined;
    const script = document.createElement('script');
    // When Back leads to the page, Safari would repeat its last answer, which no server lets it store.
    script.src = `${SESSION_SCRIPT}?${Date.now()}`;
    script.onload = () => {
      if (user && window.globalUserUID !== user) location.replace(location.pathname);
      user = window.globalUserUID;
      if (!window.globalSessionUnknown) return;
      window.globalSessionUnknown = false;
      document.dispatchEvent(new Event('sessionKnown'));
    };
    script.onerror = askLater;
    document.head.append(script);
    script.remove();
  };
  document.addEventListener('resume', ask);
  addEventListener('online', () => window.globalSessionUnknown && ask());
  askLater();
}
