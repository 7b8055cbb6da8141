/** Names the site's user by setting the page's globals. For a visitor it sets none. */
const SESSION_SCRIPT = '/chrome/session.js';

/**
 * Whoever signs out of the site takes their documents along. So a page that comes back asks again who is signed in, and
 * starts anew when that is no longer the user whom it shows. Offline it hears nothing, and changes nothing.
 */
export function followSiteSession(): void {
  let user = window.globalUserUID;
  document.addEventListener('resume', () => {
    window.globalUserUID = undefined;
    const script = document.createElement('script');
    // When Back leads to the page, Safari would repeat its last answer, which no server lets it store.
    script.src = `${SESSION_SCRIPT}?${Date.now()}`;
    script.onload = () => {
      if (user && window.globalUserUID !== user) location.replace(location.pathname);
      user = window.globalUserUID;
    };
    document.head.append(script);
    script.remove();
  });
}
