/*
 * Answers version 1 of the API, with JSON for the description, the user and the portals, and XML
 * for folder contents and task ids. `V1_ROUTES` ties the addresses to the functions, which leave
 * permissions and lookups to shared helpers and shape the results for this version. The busiest
 * path is `source`: it first settles finished or pending tasks, then checks the portal session,
 * builds a listing or a download, and may hold that reply back behind a job or a new task id.
 */
import { authorize, authorizeIfSignedIn, documentFor } from '../access';
import type { Folder, PublishedDocument } from '../catalog';
import { type Call, escapeMarkup, json, type Reply, refuse, xml } from '../http';
import { sharePage } from '../pages';
import { type Route, type Site, V1 } from '../site';
import { profileOf } from './device';
import { fileReply, takeJob } from './downloads';
import { callerPortals, listing, portalRecords, recalledAmong } from './listings';
import { movable } from './moved';
import { withParameters } from './parameters';
import { hasTheme, LOGO_PATH, THEME_PATH, THEME_UID } from './theme';

const SERVER_VERSION = 5.2;

function describe(_call: Call, { base, catalog, switches }: Site): Reply {
  // Every API address starts from the site's base, so the links stay right when several servers
  // share an origin.
  const api = `${base}${V1}/api/1`;
  const description = {
    resources: {
      token: `${base}/oauth/token`,
      user: `${api}/user`,
      device: `${api}/device`,
      portals: `${api}/portals`,
      portal: `${api}/portals/:portal_uid`,
      analytic: `${base}${V1}/analytics/:analytic_uid`,
    },
    auth_uri: `${base}/oauth/authorize`,
    auth_methods: switches.bearer ? ['bearer'] : [],
    public_portals: [...catalog.portals.values()].filter(({ isPublic }) => isPublic).map(({ uid }) => ({ uid })),
  };
  return json({ orlani_version: SERVER_VERSION, apis: { 1: description } });
}

function describeUser(call: Call, site: Site): Reply {
  const { user, device } = profileOf(call, site);
  // This version knows one organization per user, so only the first account is described. The user
  // must have at least one.
  const [account] = user.accounts;
  const branding = {
    logos: { large: site.base + LOGO_PATH },
    theme_uid: THEME_UID,
    theme: { files: { 'theme.zip': site.base + THEME_PATH } },
  };
  return json({
    uid: user.uid,
    given_name: user.givenName,
    family_name: user.familyName,
    primary_email: user.email,
    organization: {
      uid: account.uid,
      title: account.title,
      passcode: site.switches.passcode ?? undefined,
      ...(hasTheme(site, account) ? branding : {}),
    },
    portals: { items: portalRecords(site, account) },
    device,
  });
}

/**
 * Only the values are escaped. The keys become element names as they stand, so they must be valid
 * XML names.
 */
function contentElement(children: Record<string, string | number | boolean>): string {
  const elements = Object.entries(children).map(([name, value]) => `<${name}>${escapeMarkup(`${value}`)}</${name}>`);
  return `<Content>${elements.join('')}</Content>`;
}

function folderElement({ uid, title }: Folder): string {
  return contentElement({ Id: uid, DisplayName: title, FileType: 'FOLDER', IsFolder: true });
}

/**
 * The dates are held in milliseconds and sent in seconds, so 1,700,000,000,000 goes out as
 * 1700000000. The `UUID` is the first entry of `versions`.
 */
function documentElement(document: PublishedDocument): string {
  return contentElement({
    Id: document.uid,
    DisplayName: document.title,
    FileType: 'VEVERAVOD',
    IsFolder: false,
    FileSize: document.bytes.length,
    Summary: document.summary ?? '',
    DefaultWidget: document.viewType,
    DateCreated: document.createdAt / 1000,
    DateModified: document.modifiedAt / 1000,
    UUID: document.versions[0],
  });
}

function listFolder(call: Call, site: Site, uid?: string): Reply {
  const { folders, documents } = listing(call, site, authorize(call, site), uid);
  return xml(`<Contents>${[...folders.map(folderElement), ...documents.map(documentElement)].join('')}</Contents>`);
}

function download(call: Call, site: Site, uid: string): Reply {
  // The client sends seconds, while `fileReply` is given milliseconds.
  const copyDate = 1000 * Number(call.fields.get('last_refresh_date'));
  return fileReply(site, withParameters(call, documentFor(call, site, uid)), copyDate);
}

function checkPortalSession(call: Call, site: Site): void {
  const grant = authorizeIfSignedIn(call, site);
  // A caller without a grant passes here, as does everybody while the switch is off. Permission is
  // settled afterwards, by `authorize` for a folder and `documentFor` for a document.
  if (!grant || !site.switches.portalSessions) return;
  if (site.portalSessions.has(`${grant.user.uid}/${call.fields.get('portalUid')}`)) return;
  refuse(401, 'invalid_portal_session', 'Sign in to this portal.');
}

/** How long a task takes. */
const TASK_MS = 500;

const nameTask = (id = '') => xml(`<Response><TaskId>${id}</TaskId></Response>`);

/** One address serves folders, documents and finished tasks; the uid tells which is meant. */
function source(call: Call, site: Site): Reply {
  const uid = call.fields.get('entry') ?? undefined;
  // A task id is unguessable, and given only to a caller who was allowed its answer. Who asks too soon gets it again.
  const task = site.tasks.check(uid);
  // This must come before `redeem`, which uses the ticket up. Asked 300 ms after issue, a task
  // names itself again; asked after 600 ms, it hands over its reply once, and a further request
  // treats the id as an ordinary uid.
  if (task && Date.now() < task.readyAt) return nameTask(uid);
  const finished = site.tasks.redeem(uid);
  if (finished) return finished.reply;

  // A finished task has returned by now, so its stored reply does not depend on a portal session.
  checkPortalSession(call, site);
  // Folders are keyed by portal and uid together. No uid means the portal's top level, and a uid
  // that is no folder is taken for a document.
  const isFolder = uid === undefined || site.catalog.folders.has(`${call.fields.get('portalUid')}/${uid}`);
  const reply = isFolder ? listFolder(call, site, uid) : download(call, site, uid);
  // The reply is already built, so a call that fails in `listFolder` or `download` never reaches
  // `takeJob`. The client is sent back to the same address, where a later call builds the reply
  // afresh.
  if (takeJob(site)) return { status: 202, headers: { Location: call.url, 'Retry-After': '1' } };
  if (site.switches.taskIds) return nameTask(site.tasks.issue({ reply, readyAt: Date.now() + TASK_MS }));
  return reply;
}

function publishStatus(call: Call, site: Site): Reply {
  // Called only for its check; the grant itself is not needed.
  authorize(call, site);
  return recalledAmong(site, call.json.reports, 'report_uuid');
}

function share(call: Call, site: Site): Reply {
  // Each part is encoded by itself, so a slash within a uid cannot split the path: "p1" and "a/b"
  // give "p1/a%2Fb".
  const path = ['portal_uid', 'document'].map((name) => encodeURIComponent(call.fields.get(name) ?? '')).join('/');
  return sharePage(call, `orlani-http://${call.headers.host}${site.base}${V1}/SourceManager/${path}`);
}

/** API version 1. */
export const V1_ROUTES: Route[] = [
  { methods: ['GET'], path: `${V1}/api`, answer: describe },
  { methods: ['GET'], path: `${V1}/api/1/user`, answer: describeUser },
  { methods: ['GET'], path: `${V1}/api/1/portals`, answer: (call, site) => json(callerPortals(call, site)) },
  { methods: ['POST'], path: `${V1}/SourceManager/:portalUid/`, answer: movable(source) },
  { methods: ['GET', 'POST'], path: `${V1}/SourceManager/:portalUid/:entry`, answer: movable(source) },
  { methods: ['POST'], path: `${V1}/reports/publish_status`, answer: publishStatus },
  { methods: ['GET'], path: `${V1}/analytics/:document`, answer: share },
];
