import type { Portal, PublishedDocument } from './catalog';
import type { Account, User } from './directory';
import { type Call, cookie, json, Refusal, redirect, refuse } from './http';
import type { Grant, Site } from './site';

export const SESSION_COOKIE = 'orlani_session';
export const GATE_COOKIE = 'orlani_gate';

const REALM = 'Orlani';

/** The header that stores a cookie for this server alone. */
export function setCookie(site: Site, name: string, value: string): Record<string, string> {
  return { 'Set-Cookie': `${name}=${value}; Path=${site.base || '/'}; HttpOnly; SameSite=Lax` };
}

/** Lets a call through the gate or refuses it in the gate's way. Returns headers for the answer. */
export function passGate(call: Call, site: Site): Record<string, string> {
  const { gate } = site.switches;
  if (gate === 'none' || site.gatePasses.check(cookie(call, GATE_COOKIE))) return {};

  if (gate === 'form') {
    const [path] = call.url.split('?');
    throw new Refusal(redirect(`${site.base}/sign-in?${new URLSearchParams({ next: path })}`));
  }
  if (gate === 'workflow') {
    const uid = site.workflows.issue(true);
    const workflow = { location: `${call.origin}${site.base}/workflow/${uid}`, auth_workflow_uid: uid, realm: REALM };
    throw new Refusal(json(workflow, 401, { 'WWW-Authenticate': `OrlaniNativeBrowserAuth realm="${REALM}"` }));
  }
  const user = basicUser(call, site);
  if (!user) throw new Refusal({ status: 401, headers: { 'WWW-Authenticate': `Basic realm="${REALM}"` } });
  // Later requests may need their Authorization header for a Bearer token.
  return setCookie(site, GATE_COOKIE, site.gatePasses.issue(user));
}

function basicUser(call: Call, site: Site): User | undefined {
  const [name, ...password] = Buffer.from(credentials(call, 'basic') ?? '', 'base64')
    .toString()
    .split(':');
  return site.directory.verify(name, password.join(':'));
}

function credentials(call: Call, scheme: string): string | undefined {
  const [given, value] = (call.headers.authorization ?? '').split(' ');
  return given.toLowerCase() === scheme ? value : undefined;
}

function accessToken(call: Call): string | undefined {
  return call.fields.get('access_token') || call.fields.get('oauth_token') || credentials(call, 'bearer');
}

/**
 * What a token stands for. Its first use shows that the client has it, and only that retires the refresh token which it
 * replaces: a page may be left before it hears of its new tokens.
 */
export function acceptToken(site: Site, tokens: Site['accessTokens'], token?: string | null): Grant | undefined {
  const grant = tokens.check(token);
  site.refreshTokens.redeem(grant?.predecessor);
  return grant;
}

/** The holder of the call's token, whatever the verdict on the device. */
export function identify(call: Call, site: Site): Grant {
  const grant = acceptToken(site, site.accessTokens, accessToken(call));
  return grant ?? refuse(401, 'invalid_token', 'The access token is not valid.');
}

/** The holder of the call's token, on a device that is allowed. */
export function authorize(call: Call, site: Site): Grant {
  const grant = identify(call, site);
  if (site.switches.device !== 'allowed') refuseDevice(call, site, grant.user);
  return grant;
}

/** Like `authorize`, for resources that also serve callers without a token. */
export function authorizeIfSignedIn(call: Call, site: Site): Grant | undefined {
  return accessToken(call) ? authorize(call, site) : undefined;
}

/** Ends the call with the verdict on the device. */
export function refuseDevice(call: Call, site: Site, user: User): never {
  const account = user.accounts.find(({ uid }) => uid === call.fields.get('accountUid'));
  const code = `device_${site.switches.device}`;
  return refuse(403, code, 'This device may not be used.', { user_uid: user.uid, account_uid: account?.uid });
}

/** The account that the call names. Version 1 knows one account per user, and calls it by the user's uid. */
export function accountOf(call: Call, user: User): Account {
  const uid = call.fields.get('accountUid');
  if (!uid || uid === user.uid) return user.accounts[0];
  return user.accounts.find((account) => account.uid === uid) ?? refuse(403, 'invalid_account', 'Unknown account.');
}

/** The portals that an account may use. */
export function portalsOf(site: Site, account: Account): Portal[] {
  return [...site.catalog.portals.values()].filter(({ uid }) => uid !== account.barredFrom);
}

/** Refuses the call unless the portal is public or open to the caller's account. */
export function checkPortal(call: Call, site: Site, grant: Grant | undefined, uid: string): void {
  if (site.catalog.portals.get(uid)?.isPublic) return;
  if (grant && portalsOf(site, accountOf(call, grant.user)).some((portal) => portal.uid === uid)) return;
  refuse(403, 'access_denied', 'You do not have access to this Orlani content.');
}

/** The document with that uid, if the caller may have it. Strangers cannot tell a missing one from a private one. */
export function documentFor(call: Call, site: Site, uid: string | null): PublishedDocument {
  const grant = authorizeIfSignedIn(call, site);
  const document = site.catalog.documents.get(uid ?? '');
  if (grant && !document) refuse(404, 'not_found', 'This document does not exist.');
  if (!document) refuse(403, 'access_denied', 'You do not have access to this Orlani content.');
  checkPortal(call, site, grant, document.portal);
  if (document.recalled) refuse(403, 'report_recalled', 'This document has been recalled.');
  return document;
}
