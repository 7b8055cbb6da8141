/*
 * Fetches portals, folder listings, details of a resource and files from a version-2 server, whose
 * answers are JSON. Settings come from the API's bridge, and the API's guard runs the requests.
 * Listings are vetted by entriesOf and details by a shape, before readContent makes library items
 * of them with uniform dates and a portal. Where a resource may have its own token rule, the
 * methods look it up and hand it to the guard.
 */
import dayjs from 'dayjs';
import { isPlainObject } from 'es-toolkit';
import type { FileEntry } from 'platform/native/file-system';
import { HttpMethod } from 'qv/api/http-method';
import { PRESENT, requireShape } from 'qv/api/reply-shape';
import {
  type DownloadOrder,
  fileDownload,
  type ListingQuery,
  PORTAL_LIST,
  type PortalRecord,
  type PortalScope,
  type ResourceInfo,
  type StorageRequests,
} from 'qv/api/storage-requests';
import type { APIV2 } from 'qv/api/v2/api-v2';
import type { ResourceType } from 'qv/api/v2/resource-type';
import { ResourcesV2 } from 'qv/api/v2/resources';
import type { Operation } from 'qv/execution/operation';
import { Content } from 'qv/storage/content';
import type { PortalRole } from 'qv/storage/portal-roles';
import * as v from 'valibot';

/** An empty folder may leave its `contents` out. */
interface Listing {
  contents?: (Content & { source_identifier?: string })[] | null;
  error?: unknown;
}

const PORTALS = v.looseObject({ portals: PORTAL_LIST });
/**
 * Details without a uid are refused, as the item made from them could not be told apart from
 * others.
 */
const DETAILS = v.looseObject({ document: v.looseObject({ uid: PRESENT }) });

/** The storage requests of a version-2 server. */
export class StorageAPIV2 implements StorageRequests {
  constructor(private readonly api: APIV2) {}

  getPortals(scope: PortalScope, role: PortalRole): Operation<PortalRecord[]> {
    return this.api.request(
      'getPortalsV2',
      scope,
      () => this.api.bridge(scope.user, ResourcesV2.PORTALS, HttpMethod.GET, { accountUid: scope.account.uid, role }),
      (reply: { portals: PortalRecord[] }) => requireShape(PORTALS, reply).portals,
    );
  }

  getContents(scope: PortalScope, query: ListingQuery): Operation<Content[]> {
    // The types must follow the spread query, whose array they replace with one text: "a" and "b"
    // are sent as "a,b".
    const fields = { portalUid: scope.portal, accountUid: scope.account.uid, ...query, types: query.types?.join(',') };
    return this.api.request(
      'getContentsV2',
      scope,
      () => this.api.bridge(scope.user, ResourcesV2.CONTENTS, HttpMethod.GET, fields),
      (reply: Listing) => entriesOf(reply).map((entry) => readContent(entry, scope)),
    );
  }

  getResourceInfo(scope: PortalScope, resource_type: ResourceType, resource_uid: string): Operation<ResourceInfo> {
    return this.api.request(
      'getResourceInfoV2',
      { ...scope, tokenType: this.api.tokenType(ResourcesV2.RESOURCE_INFO) },
      () => this.api.bridge(scope.user, ResourcesV2.RESOURCE_INFO, HttpMethod.GET, { resource_type, resource_uid }),
      (reply: { document: ResourceInfo }) => readContent(requireShape(DETAILS, reply).document, scope),
    );
  }

  download(scope: PortalScope, { documentUID, path, lastModified, extraFields }: DownloadOrder): Operation<FileEntry> {
    // The time stays in milliseconds, because the bridge makes the If-Modified-Since header from
    // it. The extra fields come first, so they cannot replace the document's address.
    const fields = { ...extraFields, accountUid: scope.account.uid, orlaniUid: documentUID, lastModified };
    const download = fileDownload('downloadV2', path, () =>
      this.api.bridge(scope.user, ResourcesV2.DOWNLOAD, HttpMethod.POST, fields),
    );
    return this.api.guard(download, { ...scope, tokenType: this.api.tokenType(ResourcesV2.DOWNLOAD) });
  }
}

/** An answer that is no listing must not pass for an empty folder, whose documents a sync would remove. */
function entriesOf(reply: Listing): Content[] {
  // An empty object and one whose contents are null both give an empty list. An object with other
  // keys but no contents is refused, as is one that reports an error.
  const isListing = isPlainObject(reply) && !reply.error && ('contents' in reply || Object.keys(reply).length === 0);
  const entries = isListing && (reply.contents ?? []);
  // For an answer that is no listing, entries is false and fails the array test. A single entry
  // without a uid or source identifier refuses the whole listing, so that no document goes missing
  // unnoticed.
  if (Array.isArray(entries) && entries.every((entry) => entry?.uid || entry?.source_identifier)) return entries;
  throw new Error('The answer is not a folder listing');
}

/** The server's entry with its dates in seconds since 1970, as the library compares them. One without a zone is in UTC. */
function readContent<Entry extends Content>(entry: Entry, { portal }: PortalScope): Entry {
  // "1970-01-02T00:00:00Z" gives 86400, and a number is read as milliseconds. An empty date or 0
  // gives undefined.
  const seconds = (date?: string | number) => (date ? dayjs(date, { utc: true }).unix() : undefined);
  // Later arguments win: the entry overrides the defaults of a new item, and the converted dates
  // override the entry's own. The entry's portal is kept when the scope names none.
  return Object.assign(new Content(), entry, {
    dateCreated: seconds(entry.dateCreated),
    dateModified: seconds(entry.dateModified),
    portalID: portal ?? entry.portalID,
  });
}
