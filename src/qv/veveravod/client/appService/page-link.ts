import { URL } from 'qv/api/url';
import { Environment } from 'qv/environment/environment';
import { QueryStringUtil } from 'qv/utils/query-string-util';

/** Nothing, a step in place or upwards, or what ends a segment. */
const NOT_A_SEGMENT = /^\.{0,2}$|[/\\?#]/;

/** A server may decode a path more than once, so every level of escapes is looked through. */
function isOneSegment(text: string): boolean {
  if (NOT_A_SEGMENT.test(text.replace(/\s/g, ''))) return false;
  const decoded = text.replace(/%([\da-f]{2})/gi, (_escape, hex) => String.fromCharCode(Number.parseInt(hex, 16)));
  return decoded === text || isOneSegment(decoded);
}

/**
 * The link that a host page's address stands for, if any. Its query has a link's type; on an enterprise server it names
 * a portal and a document, which go into the path of a signed-in request and so must be one segment each.
 */
export function pageLink({ href, search }: Pick<Location, 'href' | 'search'>): string | undefined {
  if (!search) return undefined;
  const { type, portal_uid = '', analytic_uid = '' } = QueryStringUtil.urlToObject(search);
  if (!Environment.isHostedOnES) return type ? href : undefined;
  if (!Environment.serverURL || ![portal_uid, analytic_uid].every(isOneSegment)) return undefined;
  const server = new URL(Environment.serverURL);
  server.protocol = server.protocol === 'http' ? 'orlani-http' : 'orlani';
  return `${server.href}/SourceManager/${portal_uid}/${analytic_uid}`;
}
