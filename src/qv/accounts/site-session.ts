import { deviceStorage } from 'platform/device-storage';
import { $ } from 'platform/page';

/** Names the user whose session the site has yet to end. */
const LEAVER_KEY = 'OrlaniLeaver';

/**
 * Ends the session by which a site that hosts the client would sign the user in at the next start. A site that cannot be
 * reached is asked again when there is a connection, and at every start until it has answered.
 */
export function endSiteSession(userUID: string): void {
  deviceStorage.setItem(LEAVER_KEY, userUID);
  const forget = () => deviceStorage.removeItem(LEAVER_KEY);
  const request = $.ajax({ url: `/chrome/session.js?${new URLSearchParams({ user_uid: userUID })}`, type: 'DELETE' });
  request.then(forget, ({ status }: JQuery.jqXHR) => {
    // A site that knows no such request need not be asked again.
    if (status >= 400 && status < 500) forget();
    else addEventListener('online', () => endSiteSession(userUID), { once: true });
  });
}

/** The user who has deleted their account since the site last heard from the client. */
export function getLeaver(): string | null {
  return deviceStorage.getItem(LEAVER_KEY);
}
