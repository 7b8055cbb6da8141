// What both API versions list for a caller: portals, a folder's entries, and recalled documents.
import { accountOf, authorize, checkPortal, portalsOf } from '../access';
import type { Folder, PublishedDocument } from '../catalog';
import type { Account } from '../directory';
import { type Call, json, type Reply, refuse } from '../http';
import type { Grant, Site } from '../site';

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

/** The portals of the account that the call names. */
export function callerPortals(call: Call, site: Site): object[] {
  return portalRecords(site, accountOf(call, authorize(call, site).user));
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
  if (parent && !site.catalog.folders.has(`${portal}/${parent}`)) refuse(404, 'not_found', 'No such folder.');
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
