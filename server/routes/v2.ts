/*
 * Answers version 2 of the API, in JSON apart from files and share pages. `RESOURCES` is the
 * single table behind both the public description and the routes, so an address changed there
 * changes in both. Entries with an answer become routes wrapped in `withAlert`, which adds a
 * waiting notice to a reply after the function has made it. The functions check permissions
 * themselves and leave lookups to helpers shared with version 1, giving the results this version's
 * field names.
 */
import { authorize, documentFor, SESSION_COOKIE } from '../access';
import type { Folder, PublishedDocument } from '../catalog';
import type { Account } from '../directory';
import { type Call, cookie, json, parseObject, type Reply, refuse } from '../http';
import { sharePage } from '../pages';
import type { Route, Site } from '../site';
import { profileOf } from './device';
import { fileReply, takeJob } from './downloads';
import { callerPortals, listing, portalRecords, recalledAmong } from './listings';
import { movable } from './moved';
import { withParameters } from './parameters';
import { acceptInvitation } from './sign-in';
import { hasTheme, THEME_PATH, THEME_UID } from './theme';

/**
 * Each platform becomes one entry in an account's `apps`.
 */
const PLATFORMS = ['android', 'chrome', 'browser'];

/**
 * These access records are only published in the description. The routes do not read them, so a
 * change here does not alter what an answer demands of its caller.
 */
const TOKEN = { type: 'token', token_type: 'required' };
const OPTIONAL_TOKEN = { type: 'token', token_type: 'optional' };

/** What the description lists. A resource is served here when it has an `answer`, else by a shared route. */
const RESOURCES: Record<string, { access: object; methods: string[]; path: string; answer?: Route['answer'] }> = {
  authorization: { access: { type: 'http' }, methods: ['GET'], path: '/oauth/authorize' },
  token: { access: { type: 'client' }, methods: ['POST'], path: '/oauth/token' },
  device: { access: TOKEN, methods: ['POST', 'DELETE'], path: '/api/2/device' },
  user: { access: TOKEN, methods: ['GET'], path: '/api/2/user', answer: describeUser },
  portals: { access: TOKEN, methods: ['GET'], path: '/api/2/portals', answer: listPortals },
  contents: {
    access: TOKEN,
    methods: ['GET'],
    path: '/api/2/portals/:portalUid/contents',
    answer: movable(listFolder),
  },
  resource_info: { access: OPTIONAL_TOKEN, methods: ['GET'], path: '/api/2/resource_info', answer: describeDocument },
  orlani_download: {
    access: OPTIONAL_TOKEN,
    methods: ['POST', 'GET'],
    path: '/api/2/documents/:orlaniUid/download',
    answer: movable(download),
  },
  orlani_status: { access: TOKEN, methods: ['POST'], path: '/api/2/publish_status', answer: publishStatus },
  veveravod_share: { access: { type: 'http' }, methods: ['GET'], path: '/share/:veveravod_uid', answer: share },
  invitation_acceptance: { access: TOKEN, methods: ['POST'], path: '/api/2/invitations', answer: accept },
  client_events: { access: TOKEN, methods: ['POST'], path: '/api/2/client_events', answer: recordEvents },
};

function describe(): Reply {
  const resources = Object.entries(RESOURCES).map(([name, { access, methods, path }]) => {
    // Each match holds the whole text and then the bare name, of which the name is kept:
    // "/api/2/portals/:portalUid/contents" gives ["portalUid"].
    const required = [...path.matchAll(/:(\w+)/g)].map(([, parameter]) => parameter);
    // "$&" puts back the whole match, colon included, so ":portalUid" becomes "{{:portalUid}}" in
    // the published address.
    const request = { url: path.replace(/:\w+/g, '{{$&}}'), params: { required } };
    return [name, { ...access, requests: Object.fromEntries(methods.map((method) => [method, request])) }];
  });
  return json({ apis: { 2: { resources: Object.fromEntries(resources) } } });
}

function organizationRecord({ uid, title }: Account): object {
  return { uid, title, contact_email: `help@${uid}.example` };
}

/**
 * Unlike version 1, this lists all of the user's accounts, each with its own portals and theme. A
 * device counts as blocked in an account when it is blocked everywhere or when that account is the
 * one named by `blockedAccount`.
 */
function describeUser(call: Call, site: Site): Reply {
  const { user, device } = profileOf(call, site);
  // With the default domain the first key is "analytics.android.orlani.example". The list does not
  // depend on the account, so it is built once for all of them.
  const apps = PLATFORMS.map((platform) => [`analytics.${platform}.${site.productDomain}`, { email: true }]);
  return json({
    uid: user.uid,
    name: `${user.givenName} ${user.familyName}`,
    primary_email: user.email,
    device,
    accounts: user.accounts.map((account) => ({
      uid: account.uid,
      organization: organizationRecord(account),
      device: { blocked: device.blocked || account.uid === site.switches.blockedAccount },
      portals: { items: portalRecords(site, account) },
      passcode: site.switches.passcode ?? undefined,
      apps: Object.fromEntries(apps),
      ...(hasTheme(site, account) ? { theme_uid: THEME_UID, theme_download_uri: THEME_PATH } : {}),
    })),
  });
}

function listPortals(call: Call, site: Site): Reply {
  return json({ portals: callerPortals(call, site) });
}

function folderRecord({ uid, title }: Folder): object {
  return { uid, id: uid, displayName: title, fileType: 'FOLDER', isFolder: true };
}

/**
 * The `Date` objects turn into ISO texts in JSON, where version 1 sends numbers of seconds. `uid`
 * and `id` carry the same value.
 */
function documentRecord(document: PublishedDocument): object {
  return {
    uid: document.uid,
    id: document.uid,
    portalID: document.portal,
    displayName: document.title,
    fileType: 'VEVERAVOD',
    isFolder: false,
    fileSize: document.bytes.length,
    summary: document.summary ?? '',
    view_type: document.viewType,
    extension: document.extension,
    dateCreated: new Date(document.createdAt),
    dateModified: new Date(document.modifiedAt),
    versionUid: document.versions[0],
  };
}

function listFolder(call: Call, site: Site): Reply {
  // An empty `parent_id` counts as a missing one and asks for the top level, hence `||` rather
  // than `??`.
  const { folders, documents } = listing(call, site, authorize(call, site), call.fields.get('parent_id') || undefined);
  // The listing comes first, so a caller who may not see the folder is turned away before a job is
  // taken.
  if (takeJob(site)) return json({}, 202);
  return json({ contents: [...folders.map(folderRecord), ...documents.map(documentRecord)] });
}

function describeDocument(call: Call, site: Site): Reply {
  const document = documentFor(call, site, call.fields.get('resource_uid'));
  // The document is attributed to the directory's first account, whoever asks.
  const [owner] = site.directory.accounts;
  const account = { uid: owner.uid, organization: organizationRecord(owner) };
  return json({ document: { ...documentRecord(document), account } });
}

function download(call: Call, site: Site): Reply {
  const document = documentFor(call, site, call.fields.get('orlaniUid'));
  // The lookup above has already succeeded, so a job is not spent on a document that cannot be
  // had. The status address is the call's own without its query, so parameters sent there must be
  // sent again.
  if (takeJob(site)) return json({ job: { retry_after: 1, status_uri: call.url.split('?')[0] } }, 202);
  // Without the header this is NaN, which compares false with every date.
  return fileReply(site, withParameters(call, document), Date.parse(call.headers['if-modified-since'] ?? ''));
}

function publishStatus(call: Call, site: Site): Reply {
  authorize(call, site);
  // The form field `reports` is itself a text to be parsed, and the list lies in the parsed object
  // under `reports` once more.
  return recalledAmong(site, parseObject(call.fields.get('reports') ?? '').reports, 'version_uid');
}

function share(call: Call): Reply {
  // `URLSearchParams` encodes the uid, so "a&b" arrives as "document=a%26b" and does not start
  // another parameter.
  const query = new URLSearchParams({
    type: 'document',
    protocol: 'http',
    document: call.fields.get('veveravod_uid') ?? '',
  });
  return sharePage(call, `orlani://${call.headers.host}?${query}`);
}

function accept(call: Call, site: Site): Reply {
  const { user } = authorize(call, site);
  return acceptInvitation(call, site, user) ? json({}) : refuse(404, 'not_found', 'This invitation is not valid.');
}

function recordEvents(call: Call, site: Site): Reply {
  // A hosted page sends its log on the strength of its session, without a token.
  const isHostedPage = !call.fields.has('access_token') && site.browserSessions.check(cookie(call, SESSION_COOKIE));
  // A token in the fields is judged as such even if a session cookie comes along.
  if (!isHostedPage) authorize(call, site);
  // One event and a list of events are both accepted: `flat` turns [e] and [[e, f]] into plain
  // lists, and a missing value adds nothing.
  for (const event of [call.json.events ?? []].flat()) site.events.push(event);
  return json({});
}

/** Attaches the pending alert, if there is one, to a successful answer. */
function withAlert(answer: Route['answer']): Route['answer'] {
  // The notice is looked up after the answer is ready, so one set while the answer was being made
  // still goes out with it.
  return async (call, site) => {
    const reply = await answer(call, site);
    const { alert } = site.switches;
    // A job's 202 or an answer left to a later route keeps the notice waiting for the next 200.
    if (!alert || reply?.status !== 200) return reply;
    // Nothing is awaited between reading the notice and clearing it, so two calls at once cannot
    // both deliver it.
    site.switches.alert = null;
    // Copied, so that a reply object kept elsewhere does not gain the notice.
    const headers = { ...reply.headers };
    if (alert.title) headers['X-Orlani-Alert-Title'] = alert.title;
    if (alert.message) headers['X-Orlani-Alert-Message'] = alert.message;
    return { ...reply, headers };
  };
}

/** API version 2. */
export const V2_ROUTES: Route[] = [
  { methods: ['GET'], path: '/api', answer: describe },
  ...Object.values(RESOURCES).flatMap(({ methods, path, answer }) =>
    answer ? [{ methods, path, answer: withAlert(answer) }] : [],
  ),
];
