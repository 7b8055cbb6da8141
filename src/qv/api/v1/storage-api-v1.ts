/*
 * Turns portal, listing and download orders into version-1 requests and reads the answers. Each
 * request's settings come from the API's bridge, called inside a function so that they are built
 * afresh, and the API's guard runs the request, obtaining a token and answering errors. Portal
 * answers are checked against a shared shape. A folder answer goes through entriesOf, which throws
 * unless it is a listing, and then entry by entry through readContent, which makes library items
 * of it.
 */
import type { FileEntry } from 'platform/native/file-system';
import { HttpMethod } from 'qv/api/http-method';
import { namedOperation } from 'qv/api/promises';
import { requireShape } from 'qv/api/reply-shape';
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
import type { APIV1 } from 'qv/api/v1/api-v1';
import { ResourcesV1 } from 'qv/api/v1/resources';
import { TokenType } from 'qv/api/v2/token-type';
import { ViewType } from 'qv/data/view-type';
import type { Operation } from 'qv/execution/operation';
import { rejected } from 'qv/execution/settled';
import { Content } from 'qv/storage/content';
import type { PortalRole } from 'qv/storage/portal-roles';
import { ObjectUtil } from 'qv/utils/object-util';
import { XmlUtil } from 'qv/utils/xml-util';

/** The storage requests of a version-1 server, which lists folders in XML. */
export class StorageAPIV1 implements StorageRequests {
  constructor(private readonly api: APIV1) {}

  getPortals(scope: PortalScope, role: PortalRole): Operation<PortalRecord[]> {
    return this.api.request(
      'getPortalsV1',
      scope,
      () => this.api.bridge(scope.user, ResourcesV1.PORTALS, HttpMethod.GET, { accountUid: scope.account.uid, role }),
      (reply: PortalRecord[]) => requireShape(PORTAL_LIST, reply),
    );
  }

  getContents(scope: PortalScope, query: ListingQuery): Operation<Content[]> {
    const fields = { portalUid: scope.portal, accountUid: scope.account.uid, ...query };
    return this.api.request(
      'getContentsV1',
      scope,
      () => this.api.bridge(scope.user, ResourcesV1.CONTENTS, HttpMethod.POST, fields),
      (listing: XMLDocument | string) => entriesOf(listing).map((tag) => readContent(tag, scope)),
    );
  }

  /**
   * Takes no arguments and is rejected without asking the server, so a caller has to cope with the
   * failure.
   */
  getResourceInfo(): Operation<ResourceInfo> {
    return namedOperation<ResourceInfo>('getResourceInfoV1', () => rejected());
  }

  download(scope: PortalScope, { documentUID, path, lastModified, extraFields }: DownloadOrder): Operation<FileEntry> {
    // Milliseconds become seconds here: 1700000000000 is sent as 1700000000. Without a time, or
    // with 0, neither refresh field is sent.
    const refresh = lastModified ? { refresh: true, last_refresh_date: lastModified / 1000 } : {};
    const address = { accountUid: scope.account.uid, portalUid: scope.portal, orlaniUid: documentUID };
    const download = fileDownload('downloadV1', path, () => {
      // The order of the spreads matters: an extra field cannot replace the document's address or
      // the refresh fields.
      const fields = { ...extraFields, ...address, ...refresh };
      const settings = this.api.bridge(scope.user, ResourcesV1.DOWNLOAD, HttpMethod.POST, fields);
      // For a portal that the description lists as public, the token is taken out again, even when
      // the user has one.
      if (this.api.apiDescription.public_portals.some(({ uid }) => uid === scope.portal)) {
        delete settings.data.access_token;
      }
      return settings;
    });
    // With the optional rule a public user goes without a token, while anybody else still obtains
    // one first.
    return this.api.guard(download, { ...scope, tokenType: TokenType.OPTIONAL });
  }
}

/**
 * An answer that is no listing must not pass for an empty folder, whose documents a sync would remove. So one without
 * entries has to name its list of contents, and hold no text.
 */
function entriesOf(reply: XMLDocument | string): Element[] {
  const elements = XmlUtil.find(reply, '*');
  const entries = elements.filter(({ tagName }) => tagName === 'Content');
  // One entry without an Id of its own refuses the whole answer. Without entries, an empty
  // Contents element passes and gives an empty list, while an Error element, or a Contents element
  // that holds a message, is refused.
  const isListing =
    entries.length > 0
      ? entries.every((entry) => entry.querySelector(':scope > Id'))
      : elements.some(({ tagName }) => /content/i.test(tagName)) && !elements[0].textContent.trim();
  if (!isListing) throw new Error('The answer is not a folder listing');
  return entries;
}

function readContent(tag: Element, { portal }: PortalScope): Content {
  // Looks at direct children alone, so a field of the same name deeper in the entry is not
  // mistaken for its own. An absent field gives null.
  const child = (name: string) => tag.querySelector(`:scope > ${name}`)?.textContent ?? null;
  // An absent size stays null, since parsing null would give NaN.
  const size = child('FileSize');
  const entry = {
    uid: child('Id'),
    id: child('Id'),
    displayName: child('DisplayName'),
    dateCreated: child('DateCreated'),
    dateModified: child('DateModified'),
    fileType: child('FileType'),
    fileSize: size === null ? null : Number.parseFloat(size),
    isFolder: child('IsFolder') === 'true',
    portalID: portal,
    view_type: ViewType.fromZPXViewType(child('DefaultWidget')),
    versionUid: child('UUID'),
    summary: child('Summary'),
    account: null,
    extension: 'zpx',
  };
  return ObjectUtil.deserialize(entry, Content);
}
