import { setProperties } from 'platform/set-properties';
import { URL } from 'qv/api/url';
import { AppServiceResource } from 'qv/client/appService/app-service-resource';
import { AppServiceResourceType } from 'qv/client/appService/app-service-resource-type';
import { resolveAddress } from 'qv/utils/addresses';
import { QueryStringUtil } from 'qv/utils/query-string-util';
import { isSafeLink } from 'qv/utils/safe-link';

/** Appended to a link that is followed inside a document, whether or not the link has a query. */
const LINKED_MARK = /&linkedDocument=true.*/s;
const SOURCE_PATH = /^(?<prefix>.*?)\/sourcemanager(?:\/(?<portal>[^/]*)(?:\/(?<document>[^/]*))?.*)?$/is;
/** Two dots between slashes, where a dot or a slash may be escaped any number of times. */
const PARENT_SEGMENT = /(^|[/\\]|%(25)*(2f|5c))(\.|%(25)*2e){2}($|[/\\?#]|%(25)*(2f|5c))/i;

type Query = Record<string, string | undefined>;
type Fields = Omit<AppServiceResource, 'url'>;

/**
 * Takes a link apart. Throws when its query does not decode, when it names no server, or when a uid could lead a request
 * out of its path.
 */
export function parseLink(link: string): AppServiceResource {
  const query: Query = QueryStringUtil.urlToObject(link, true);
  const fields = 'type' in query ? readQuery(link, query) : readPath(link);
  const { portalID, documentID, accountID, userID, invitationID } = fields;
  // Browsers drop tabs and line breaks from an address before they resolve it.
  const uids = [portalID, documentID, accountID, userID, invitationID].map((uid) => uid?.replace(/\s/g, '') ?? '');
  if (uids.some((uid) => PARENT_SEGMENT.test(uid))) throw new URIError('A uid holds a ".." segment');

  const callback = decodeURIComponent(query.callback ?? '');
  return setProperties(new AppServiceResource(), fields, {
    url: link,
    linkedDocument: 'linkedDocument' in query,
    callback: callback && isSafeLink(callback) ? callback : null,
  });
}

/** Version 1: scheme://host[/prefix]/SourceManager/portal/document. Its uids stay as they are written. */
function readPath(link: string): Fields {
  const { protocol, host, pathname } = new URL(link.replace(LINKED_MARK, ''));
  const { prefix = pathname, portal, document } = SOURCE_PATH.exec(pathname)?.groups ?? {};
  const serverURL = serverAddress(protocol?.includes('-http') ? 'http' : 'https', host, prefix || '/');
  return { version: 1, type: pathType(portal, document), serverURL, portalID: portal, documentID: document };
}

/** Without a host of its own, an address would take the first step of its path for one. */
function serverAddress(scheme: 'http' | 'https', host: string | undefined, path = ''): string {
  const address = `${scheme}://${host}${path}`;
  if (!host || !resolveAddress(address)) throw new URIError('The link names no server');
  return address;
}

function pathType(portal?: string, document?: string): string {
  if (document !== undefined) return AppServiceResourceType.VEVERAVOD_DOCUMENT;
  return portal === undefined ? AppServiceResourceType.SERVER : AppServiceResourceType.PORTAL;
}

/** Version 2: everything but the host is in the query. */
function readQuery(link: string, query: Query): Fields {
  const developerServer = location.hostname === 'localhost' ? query.serverURL : undefined;
  const scheme = query.protocol?.toLowerCase() === 'http' ? 'http' : 'https';
  return {
    version: 2,
    type: query.type,
    serverURL: developerServer || serverAddress(scheme, new URL(link).host),
    portalID: query.portal,
    documentID: query.document,
    documentTitle: query.title === undefined ? undefined : decodeURI(query.title),
    accountID: query.account,
    userID: query.user,
    invitationID: query.invitation,
    auth_workflow_uid: query.auth_workflow_uid,
    realm: query.realm,
  };
}
