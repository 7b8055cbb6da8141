import { deviceStorage } from 'platform/device-storage';
import type { User } from 'qv/accounts/user';

/** Names the user whose session the site has yet to end. */
const LEAVER_KEY = 'OrlaniLeaver';
const RETRY_MS = 60_000;
/** What a proxy says when it cannot reach the site. */
const UNREACHABLE = [502, 503, 504];

/**
 * Ends the session by which a site that hosts the client would sign the user in at the next start. A site that cannot be
 * reached is asked again every minute, and at every start, until it has answered. Any answer will do, as one that knows no
 * such request would never give another.
 */
export async function endSiteSession(userUID: string): Promise<void> {
  deviceStorage.setItem(LEAVER_KEY, userUID);
  const askAgain = () => getLeaver() === userUID && endSiteSession(userUID);
  const address = `/chrome/session.js?${new URLSearchParams({ user_uid: userUID })}`;
  // A redirect to another site's sign-in is an answer too, but following it would look like none.
  const answer = await fetch(address, { method: 'DELETE', redirect: 'manual' }).catch(() => undefined);
  if (!answer || UNREACHABLE.includes(answer.status)) setTimeout(askAgain, RETRY_MS);
  else deviceStorage.removeItem(LEAVER_KEY);
}

/** The user who has deleted their account since the site last heard from the client. */
export function getLeaver(): string | null {
  return deviceStorage.getItem(LEAVER_KEY);
}

/** Leaves the site's session alone from now on, if it is that of a user who is back. */
export function keepSiteSession({ uid, serverURL }: User): void {
  if (uid === getLeaver() && serverURL.startsWith(location.origin)) deviceStorage.removeItem(LEAVER_KEY);
}
