import { SESSION_COOKIE } from '../access';
import { type Call, cookie, type Reply } from '../http';
import type { Route, Site } from '../site';

/** A script that names the browser's signed-in user to the host page. For a visitor it names nobody. */
function describeSession(call: Call, site: Site): Reply {
  const user = site.browserSessions.check(cookie(call, SESSION_COOKIE));
  const globals = user && {
    globalServerURL: call.origin + site.base,
    globalUserUID: user.uid,
    globalAccountUID: user.accounts.at(0)?.uid,
  };
  return {
    status: 200,
    headers: { 'Content-Type': 'text/javascript; charset=utf-8', 'Cross-Origin-Resource-Policy': 'same-origin' },
    body: `Object.assign(window, ${JSON.stringify(globals ?? {})});`,
  };
}

/** Whoever deletes their account in the hosted client would otherwise find it again at the next start. */
function endSession(call: Call, site: Site): Reply {
  const ticket = cookie(call, SESSION_COOKIE);
  if (site.browserSessions.check(ticket)?.uid === call.fields.get('user_uid')) site.browserSessions.redeem(ticket);
  return { status: 204 };
}

/** What the page of the hosted client asks of its server. */
export const HOSTED_CLIENT_ROUTES: Route[] = [
  { methods: ['GET'], path: '/chrome/session.js', ungated: true, answer: describeSession },
  { methods: ['DELETE'], path: '/chrome/session.js', ungated: true, answer: endSession },
];
