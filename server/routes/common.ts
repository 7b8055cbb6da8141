import { setTimeout as sleep } from 'node:timers/promises';
import { accountOf, authorize, checkPortal, identify, portalsOf, refuseDevice } from '../access';
import type { Folder, PublishedDocument } from '../catalog';
import type { Account } from '../directory';
import { type Call, json, type Reply, refuse } from '../http';
import { deviceKey, type Grant, type Route, type Site, V1 } from '../site';
import { logo, themeArchive } from '../theme';

const SLOW_PIECES = 20;
const PAUSE_MS = 100;

export const THEME_UID = 'harbor';
export const THEME_PATH = '/api/themes/harbor.zip';
export const LOGO_PATH = '/api/themes/harbor.png';

/** Whether the account's theme is on offer. */
export function hasTheme(site: Site, account: Account): boolean {
  return account.themed === true && site.switches.theme !== 'none';
}

/** The account's portals, each with the folders that devices follow there. */
export function portalRecords(site: Site, account: Account): object[] {
  return portalsOf(site, account).map(({ uid, title }) => ({
    uid,
    title,
    enabled: true,
    sync_folders: [...site.catalog.folders.values()]
      .filter((folder) => folder.portal === uid && folder.followed)
      .map((folder) => ({ uid: folder.uid, title: folder.title })),
  }));
}

/** The caller of the user resource. It still answers a locked or blocked device, which learns the verdict there. */
export function profileOf(call: Call, site: Site) {
  const grant = identify(call, site);
  const verdict = site.switches.device;
  if (verdict === 'wipe') refuseDevice(call, site, grant.user);
  const title = site.deviceTitles.get(deviceKey(grant));
  return { user: grant.user, device: { title, lockdown: verdict === 'locked', blocked: verdict === 'blocked' } };
}

/** What the caller may see in a folder, narrowed by the call's `types` and `show_recalled`. */
export function listing(
  call: Call,
  site: Site,
  grant: Grant,
  parent?: string,
): { folders: Folder[]; documents: PublishedDocument[] } {
  const portal = call.fields.get('portalUid') ?? '';
  checkPortal(call, site, grant, portal);
  if (parent && site.catalog.folders.get(parent)?.portal !== portal) refuse(404, 'not_found', 'No such folder.');
  const types = [...call.fields.getAll('types[]'), ...(call.fields.get('types')?.split(',') ?? [])];
  const showRecalled = call.fields.get('show_recalled') === 'true';
  const { folders, documents } = site.catalog.list(portal, parent);
  const isWanted = ({ extension, recalled }: PublishedDocument) =>
    (types.length === 0 || types.includes(extension)) && (showRecalled || !recalled);
  return { folders, documents: documents.filter(isWanted) };
}

/** The entries of a recall check that name a recalled version in the given member. */
export function recalledAmong(site: Site, reports: unknown, member: string): Reply {
  if (!Array.isArray(reports)) refuse(400, 'invalid_request', 'A list of reports is expected.');
  return json({ reports: reports.filter((report) => site.catalog.isRecalled(report?.[member])) });
}

/** Whether this call is one of those to be accepted as a job. */
export function takeJob({ switches }: Site): boolean {
  if (switches.jobs <= 0) return false;
  switches.jobs--;
  return true;
}

/** A document's file, or 304 when the caller's copy (dated in milliseconds) is as new. */
export function fileReply(site: Site, { bytes, modifiedAt }: PublishedDocument, copyDate: number): Reply {
  if (copyDate >= modifiedAt) return { status: 304 };
  return {
    status: 200,
    headers: { 'Content-Type': 'application/octet-stream', 'Content-Length': String(bytes.length) },
    body: site.switches.downloads === 'normal' ? bytes : trickle(site, bytes),
  };
}

async function* trickle({ switches }: Site, bytes: Uint8Array): AsyncIterable<Uint8Array> {
  const pieces = switches.downloads === 'slow' ? SLOW_PIECES : 2;
  const size = Math.ceil(bytes.length / pieces);
  for (let start = 0; start < bytes.length; start += size) {
    yield bytes.subarray(start, start + size);
    do await sleep(PAUSE_MS, undefined, { ref: false });
    while (switches.downloads === 'held');
    if (switches.downloads === 'cut') throw new Error('The download is cut');
  }
}

function registerDevice(call: Call, site: Site): Reply {
  const title = call.fields.get('title') || 'Device';
  site.deviceTitles.set(deviceKey(authorize(call, site)), title);
  return json({ device: { title } });
}

function confirmWipe(call: Call, site: Site): Reply {
  const grant = identify(call, site);
  site.deviceTitles.delete(deviceKey(grant));
  if (site.switches.device === 'blocked') refuseDevice(call, site, grant.user);
  if (site.switches.device === 'wipe') site.switches.device = 'allowed';
  return json({});
}

function downloadTheme(call: Call, site: Site): Reply {
  const { user } = authorize(call, site);
  if (!user.accounts.some((account) => hasTheme(site, account))) refuse(404, 'not_found', 'No such theme.');
  const body = themeArchive(site.switches.theme === 'corrupt');
  return { status: 200, headers: { 'Content-Type': 'application/zip' }, body };
}

/** The portals of the account that the call names. */
export function callerPortals(call: Call, site: Site): object[] {
  return portalRecords(site, accountOf(call, authorize(call, site).user));
}

/** The resources that are the same in both API versions. */
export const COMMON_ROUTES: Route[] = [
  ...['/api/2/device', `${V1}/api/1/device`].flatMap((path) => [
    { methods: ['POST'], path, answer: registerDevice },
    { methods: ['DELETE'], path, answer: confirmWipe },
  ]),
  { methods: ['GET'], path: THEME_PATH, answer: downloadTheme },
  {
    methods: ['GET'],
    path: LOGO_PATH,
    answer: () => ({ status: 200, headers: { 'Content-Type': 'image/png' }, body: logo() }),
  },
];
