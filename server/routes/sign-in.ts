import { acceptToken, GATE_COOKIE, identify, SESSION_COOKIE, setCookie } from '../access';
import { sameSecret, type User } from '../directory';
import { type Call, cookie, json, parseAddress, Refusal, type Reply, redirect, refuse } from '../http';
import { handOverPage, landingAddress, messagePage, signInPage } from '../pages';
import { type Grant, type Route, type Site, V1 } from '../site';
import { wordsFor } from '../words';

const REDIRECT_URI = 'orlani://authorize/callback';
const HOSTED_CLIENT = '/chrome/client';
const COOKIE_GRANT = 'urn:orlani:oauth:grant-type:cookie';

/** The user who has just filled in the form; until somebody has, the call is answered with the form. */
function signedInUser(call: Call, site: Site, lead: string): User {
  const posted = call.method === 'POST';
  const name = call.fields.get('username') ?? call.fields.get('user_uid') ?? '';
  const user = posted ? site.directory.verify(name, call.fields.get('password') ?? '') : undefined;
  if (!user) throw new Refusal(signInPage(call, lead, name, posted));
  return user;
}

function checkRedirectURI(call: Call): void {
  if (call.fields.get('redirect_uri') === REDIRECT_URI) return;
  throw new Refusal(messagePage(call, 'refused', 'unknownApp', 400));
}

/** Adds the account of the call's invitation to the user. Returns whether the invitation was good. */
export function acceptInvitation(call: Call, site: Site, user: User): boolean {
  const account = site.invitations.redeem(call.fields.get('invitation_uid'));
  if (account && !user.accounts.includes(account)) user.accounts.push(account);
  return account !== undefined;
}

function authorizeApp(call: Call, site: Site): Reply {
  checkRedirectURI(call);
  if (call.fields.get('client_id') !== site.client.id)
    return handOverPage(call, `${REDIRECT_URI}?error=invalid_client`);
  const user = signedInUser(call, site, wordsFor(call).forApp);
  acceptInvitation(call, site, user);
  return handOverPage(call, `${REDIRECT_URI}?code=${site.codes.issue(user)}`);
}

/**
 * The hosted client leaves it to the site to remember who has signed in. The app at `/` does that itself, and asks for a
 * passcode, which a session of the site would be a way around.
 */
function sessionFor(call: Call, site: Site, { user }: Grant): Record<string, string> {
  const isHosted = call.headers.referer?.split('?')[0].endsWith(HOSTED_CLIENT) ?? false;
  return isHosted ? setCookie(site, SESSION_COOKIE, site.browserSessions.issue(user)) : {};
}

function grantOf(call: Call, site: Site): Grant | undefined {
  const { fields } = call;
  const onDevice = (user?: User) => user && { user, deviceUID: fields.get('device_uid') ?? '' };
  switch (fields.get('grant_type')) {
    case 'authorization_code':
      return onDevice(site.codes.redeem(fields.get('code')));
    case 'refresh_token': {
      const predecessor = fields.get('refresh_token') ?? '';
      const grant = acceptToken(site, site.refreshTokens, predecessor);
      return grant && { ...grant, predecessor };
    }
    case COOKIE_GRANT:
      return site.switches.cookieGrant ? onDevice(site.browserSessions.check(cookie(call, SESSION_COOKIE))) : undefined;
    default:
      return refuse(400, 'unsupported_grant_type', 'Unknown grant type.');
  }
}

function issueTokens(call: Call, site: Site): Reply {
  const { fields } = call;
  const needsSecret = fields.get('grant_type') !== COOKIE_GRANT;
  const knowsSecret = sameSecret(fields.get('client_secret') ?? '', site.client.secret);
  if (fields.get('client_id') !== site.client.id || (needsSecret && !knowsSecret)) {
    refuse(401, 'invalid_client', 'Unknown client.');
  }
  // A device that is already signed in keeps its tokens, or it could never learn that its lock has been lifted.
  if (site.switches.device === 'locked' && fields.get('grant_type') !== 'refresh_token') {
    refuse(400, 'invalid_grant', 'device is locked', { error_reason: 'disabled', reason: 'disabled' });
  }
  const grant = grantOf(call, site) ?? refuse(400, 'invalid_grant', 'The grant is not valid.');
  const tokens = {
    access_token: site.accessTokens.issue(grant),
    refresh_token: site.refreshTokens.issue(grant),
    token_type: 'bearer',
    expires_in: site.accessTokens.lifetimeMs / 1000,
  };
  return json(tokens, 200, fields.get('grant_type') === 'authorization_code' ? sessionFor(call, site, grant) : {});
}

/** The form gate, which is also how a browser gets the session that the cookie grant needs. */
function signInToSite(call: Call, site: Site): Reply {
  const next = parseAddress(call.fields.get('next') ?? '/', call.origin);
  const user = signedInUser(call, site, wordsFor(call).forSite);
  const pass =
    site.switches.gate === 'none'
      ? setCookie(site, SESSION_COOKIE, site.browserSessions.issue(user))
      : setCookie(site, GATE_COOKIE, site.gatePasses.issue(user));
  return redirect(next.origin === call.origin ? next.href : '/', pass);
}

function runWorkflow(call: Call, site: Site): Reply {
  const uid = call.fields.get('workflow') ?? '';
  if (!site.workflows.check(uid)) return messagePage(call, 'expired', 'tryAgain', 404);
  const user = signedInUser(call, site, wordsFor(call).forWorkflow);
  site.workflows.redeem(uid);
  const link = `orlani://${call.headers.host}?type=auth_workflow&auth_workflow_uid=${uid}`;
  return redirect(landingAddress(link), setCookie(site, GATE_COOKIE, site.gatePasses.issue(user)));
}

function attachPortal(call: Call, site: Site): Reply {
  checkRedirectURI(call);
  const { user } = identify(call, site);
  const portal = site.catalog.portals.get(call.fields.get('portal') ?? '');
  if (!portal) return messagePage(call, 'refused', 'unknownPortal', 404);
  signedInUser(call, site, wordsFor(call).forPortal.split('%s').join(portal.title));
  site.portalSessions.add(`${user.uid}/${portal.uid}`);
  return handOverPage(call, `${REDIRECT_URI}?code=attached&auth_type=portal_attachment`);
}

/** The pages on which people sign in, and the token resource. Both API versions share them. */
export const SIGN_IN_ROUTES: Route[] = [
  { methods: ['GET', 'POST'], path: '/oauth/authorize', answer: authorizeApp },
  { methods: ['POST'], path: '/oauth/token', answer: issueTokens },
  { methods: ['GET', 'POST'], path: '/sign-in', ungated: true, answer: signInToSite },
  { methods: ['GET', 'POST'], path: '/workflow/:workflow', ungated: true, answer: runWorkflow },
  { methods: ['GET', 'POST'], path: `${V1}/api/1/portals/:portal/attach`, answer: attachPortal },
  ...['', V1].map((prefix) => ({
    methods: ['GET'],
    path: `${prefix}/sso/session`,
    answer: (call: Call) => messagePage(call, 'signedIn', 'mayClose'),
  })),
];
